/*
 * Puts helper functions of this folder on one injectable class. Plain functions are copied onto
 * the prototype of a base class, and each entry of `links` becomes a method that builds a URL and
 * hands it to `goToAnyUrl`. HelpService extends that base and adds what needs injected services,
 * such as translation, the phone's platform or the stored mask state. Links are opened in
 * `goToAnyUrl` alone, which checks the protocol first.
 */
import { inject, Service } from '@angular/core';
import { ExternalLinks } from '../../platform/external-links/external-links';
import { Phone } from '../../platform/phone/phone';
import { AppConstants } from '../brand/app-constants';
import { Say } from '../dialogs/say.service';
import { formatMessageTime } from '../language/localized-time';
import { IrSignal } from '../model/infrared';
import { HttpErrorObject } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import * as channels from './channels';
import * as ciphers from './ciphers';
import * as colours from './colours';
import * as devices from './devices';
import * as infrared from './infrared-signals';
import { isStreamingApp, links, streamingApps } from './links';
import {
  brandExamples,
  constructActionString,
  errMessageHelper,
  motionToast,
  ShownAction,
} from './sentences';
import * as time from './time';
import { getTransition } from './transitions';
import * as values from './values';

const functions = {
  ...time,
  ...values,
  ...colours,
  ...devices,
  ...channels,
  ...ciphers,
  get_protocol: infrared.get_protocol,
  getTypeTwoString: infrared.getTypeTwoString,
  getTransition,
  chatTimeStr: formatMessageTime,
};

/**
 * With the colon, as `URL.protocol` returns it.
 */
const allowedProtocols = new Set(['https:', 'http:', 'mailto:', 'tel:']);

/**
 * Link methods keep the parameters of their builders but return false instead of the URL.
 */
type Members = typeof functions & {
  [Name in keyof typeof links]: (...all: Parameters<(typeof links)[Name]>) => false;
};

/**
 * The cast only promises the members; the assignments below have to supply them before the service
 * is used.
 */
const HelpFunctions = class {} as new () => Members;
Object.assign(HelpFunctions.prototype, functions);
for (const [name, linkOf] of Object.entries(links)) {
  Object.assign(HelpFunctions.prototype, {
    // Needs the service as `this`, so it cannot be passed on detached like the arrow functions
    // below.
    [name](this: HelpService, text: string) {
      return this.goToAnyUrl(linkOf(text));
    },
  });
}

/** Helper functions shared by many screens. Most are defined in the other files of this folder. */
@Service()
export class HelpService extends HelpFunctions {
  private readonly externalLinks = inject(ExternalLinks);
  private readonly phone = inject(Phone);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  /** Describes an automation's action as HTML. Not used by the application itself. */
  constructActionString = <Action extends ShownAction>(action: Action, useSwAction?: boolean) =>
    constructActionString(action, this.say.translate, useSwAction);

  /** Describes the last report of a motion sensor. Not used by the application itself. */
  motionToast = (state: string, since?: number | Date) =>
    motionToast(state, since, this.say.translate);

  errMessageHelper = (error?: HttpErrorObject) => errMessageHelper(error, this.say.translate);

  getBrandExamples(type: string): string {
    const text = brandExamples[type];
    return text ? this.say.translate(text) : '';
  }

  getPlatform(): 'android' | 'ios' | undefined {
    return this.phone.kind === 'browser' ? undefined : this.phone.kind;
  }

  showTabbar(show: boolean) {
    // Without a tab bar on the page both calls do nothing.
    const bar = document.querySelector('.tabbar')?.classList;
    bar?.toggle('show-tabbar', show);
    bar?.toggle('hide-tabbar', !show);
  }

  constructPayloadForSwitchToChannelLogs<Channel, Programme>(
    provider: string,
    channel: Channel,
    programme: Programme,
  ) {
    // Null stays in JSON, where undefined would be dropped.
    return { platform: this.getPlatform() ?? null, provider, channel, programme };
  }

  /**
   * Changes the signal it is given and, if that has an appliance and a mask, flips the stored
   * state once per code.
   */
  maskToggleOffline = <Signal extends IrSignal>(signal: Signal): Signal =>
    infrared.alternateMask(signal, this.local);

  getIrOfflineObject = (signal: IrSignal, kind: infrared.IrKind) =>
    infrared.irLanBody(signal, kind, this.local);

  goToStore(): false {
    const platform = this.getPlatform();
    return this.goToAnyUrl(platform ? AppConstants.store_links[platform] : '');
  }

  /**
   * Opens a programme in a streaming application. `link` contains its id between the first two
   * colons.
   */
  goToStreamingApps(app: string | undefined, link: string) {
    // With 'src:abc123:en' the id is abc123; an app that is not listed opens nothing.
    if (app && isStreamingApp(app)) this[streamingApps[app].open](link.split(':')[1] ?? '');
  }

  goToDynamicLink = (url: string) => this.goToAnyUrl(url);

  /** Opens only known protocols, as links from outside could start any application. */
  goToAnyUrl(url: string): false {
    // The check comes first, as `new URL` throws on text it cannot parse.
    if (URL.canParse(url) && allowedProtocols.has(new URL(url).protocol))
      this.externalLinks.open(url);
    // A template listener that returns false makes Angular cancel the default action of the event.
    return false;
  }
}
