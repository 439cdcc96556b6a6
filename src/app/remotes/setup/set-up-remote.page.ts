/*
 * Loads the codesets for a brand and type of appliance and lets the user try them one at a time.
 * `position` selects the current codeset, from which the test keys, their rows and the set of
 * pressed keys follow as signals. A key press sends the infrared code and is noted; saving
 * requires that all test keys were pressed. The result is written into the array that came with
 * the page's parameters, and then the page closes.
 */
import { Component, computed, DestroyRef, inject, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBack, chevronForward } from 'ionicons/icons';
import { AppConstants } from '../../core/brand/app-constants';
import { ENVIRONMENT } from '../../core/brand/environment';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { Say } from '../../core/dialogs/say.service';
import { toggleInSet } from '../../core/utils/values';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWhenRecordGone } from '../../core/homes/shown-record';
import { setTopBoxType, applianceTypeName } from '../../core/infrared/appliance-types';
import { keyText } from '../../core/infrared/key-text';
import { IrSender } from '../../core/infrared/ir-sender';
import { Codeset } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { whenPageEntered } from '../../core/pages/on-page-enter';
import { cloudData } from '../../core/pages/cloud-data';
import { pageParams } from '../../core/pages/page-params';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { keyAppearances } from '../../ui/remote/key-appearances';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { RemoteKey } from '../../ui/remote/remote-key';
import { arrangeInRows, RemoteLayout } from '../../ui/remote/remote-layout';
import { Brand } from './brand';
import { CodesetChoice, guideOnly, noCodesets } from './codeset-choice';
import { TestKey, listTestKeys } from './test-keys';

/**
 * Merges this page's parameters into the shared interface, which lets `pageParams` and the code
 * here use them with their types. The page changes the `codeset` array in place, so whoever opens
 * the page must keep that same array to read the result.
 */
declare module '../../core/pages/page-params-types' {
  interface PageParams {
    SetUpRemotePage: {
      brand: Brand;
      type: string;
      /** The blaster's device id, and the id of its record. */
      device: string;
      ud: string;
      /** Receives the result. */
      codeset: CodesetChoice;
    };
  }
}

/** Finds an appliance's codeset: the user tries one after the other until all keys work. */
@Component({
  selector: 'page-set-up-remote',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonList,
    PageHeader,
    DataStatusRow,
    RemoteLayout,
    TranslatePipe,
  ],
  template: `
    @let type = typeName(params()?.type) | translate;
    <ui-page-header [title]="'SetUpRemotePage.title' | translate: { type }" />
    <ion-content class="narrow">
      @if (codeset(); as codeset) {
        <h2>
          {{ 'SetUpRemotePage.heading' | translate: { type, brand: params()?.brand?.name } }}
          @if (codeset.model_name) {
            <small>( {{ codeset.model_name }} )</small>
          }
        </h2>
        @for (current of [codeset]; track current) {
          <ui-remote-layout [rows]="rows()" />
        }
        @let count = codesets.value()?.length ?? 0;
        @if (count > 1) {
          <div class="steps">
            <ion-button
              color="light"
              [attr.aria-label]="'SetUpRemotePage.previous' | translate"
              [disabled]="position() === 1"
              (click)="position.set(position() - 1)"
            >
              <ion-icon
                slot="icon-only"
                aria-hidden="true"
                [flipRtl]="true"
                [icon]="icons.chevronBack"
              />
            </ion-button>
            <span role="status"
              ><b>{{ position() }}</b> / {{ count }}</span
            >
            <ion-button
              color="light"
              [attr.aria-label]="'SetUpRemotePage.next' | translate"
              [disabled]="isLast() && isPartner"
              (click)="nextRemote()"
            >
              <ion-icon
                slot="icon-only"
                aria-hidden="true"
                [flipRtl]="true"
                [icon]="icons.chevronForward"
              />
            </ion-button>
          </div>
        }
        @if (isLast() && !isPartner) {
          <p class="quiet">
            {{ 'SetUpRemotePage.cantFind' | translate }}
            <button type="button" class="link" (click)="askToContribute()">
              {{ 'SetUpRemotePage.contribute' | translate }}
            </button>
          </p>
        }
      } @else if (!codesets.value()) {
        <ion-list><ui-data-status-row [data]="codesets" /></ion-list>
      }
    </ion-content>
    @if (codeset()) {
      <ion-footer>
        <ui-action-button [label]="'SetUpRemotePage.save' | translate" (click)="setRemote()" />
      </ion-footer>
    }
  `,
  styleUrl: './set-up-remote.scss',
})
export class SetUpRemotePage {
  protected readonly params = pageParams('SetUpRemotePage');
  protected readonly icons = { chevronBack, chevronForward };
  protected readonly typeName = applianceTypeName;
  protected readonly isPartner = inject(ENVIRONMENT).partner;
  private readonly confirm = confirmDialog();
  private readonly ds = inject(DataService);
  private readonly irSender = inject(IrSender);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly whenEntered = whenPageEntered();
  private readonly destroyRef = inject(DestroyRef);

  /**
   * Nothing is requested until `load` is called. The loader takes the parameters for granted, so
   * it must not run without them.
   */
  protected readonly codesets = cloudData<Codeset[]>((ok, err) => {
    const { type, brand } = this.params()!;
    const onLoaded = (codesets: Codeset[]) => {
      // Only the first one says whether they are for air conditioners.
      const is_ac = !!codesets[0]?.is_ac;
      // `listTestKeys` looks at the flag of the codeset it is given, so the first one's flag is
      // copied to the rest. If only the first of three says `is_ac`, the other two would otherwise
      // be tested as ordinary remotes.
      ok(codesets.map((codeset) => ({ ...codeset, is_ac })));
      if (!codesets.length) void this.leaveWithoutCodesets();
    };
    // Set-top boxes are looked up by the brand's id, with null in place of its name; other
    // appliances by the name alone.
    if (type === setTopBoxType) this.ds.getTestCodeSets(type, onLoaded, err, null, brand.id);
    else this.ds.getTestCodeSets(type, onLoaded, err, brand.name);
  });
  /** The number of the codeset on the page, from 1. */
  protected readonly position = signal(1);
  /**
   * Position 1 is index 0. Undefined while nothing is loaded or the list is empty, and then the
   * template shows neither keys nor the save button.
   */
  protected readonly codeset = computed(() => this.codesets.value()?.[this.position() - 1]);
  /**
   * Without codesets this compares 1 with 0 and is false, so the offer to contribute does not
   * appear while the list is loading.
   */
  protected readonly isLast = computed(
    () => this.position() === (this.codesets.value()?.length ?? 0),
  );
  /** Names of the keys that were pressed for the current codeset. */
  private readonly pressedKeys = linkedSignal<number, ReadonlySet<string>>({
    source: this.position,
    // Each change of position starts with an empty set, even on return to a codeset that was
    // tested before. Presses made for one codeset therefore never count for another.
    computation: () => new Set(),
  });
  private readonly testKeys = computed(() => {
    const codeset = this.codeset();
    return codeset ? listTestKeys(codeset) : [];
  });
  /**
   * Built anew when the codeset or the pressed keys change. Texts from `keyText` are spread after
   * the appearance and win where both have the same property; a key without a known appearance
   * gets the general remote glyph.
   */
  protected readonly rows = computed(() =>
    arrangeInRows(
      3,
      this.testKeys().map((key): RemoteKey => ({
        ...(keyAppearances[key.name] ?? { glyph: 'var(--glyph-remote)' }),
        ...keyText(key.name),
        showLabel: true,
        isHighlighted: this.pressedKeys().has(key.name),
        // Keeps the whole test key, not just its name, because for an air conditioner `press` is a
        // complete state.
        press: () => this.triggerIr(key),
      })),
    ),
  );

  constructor() {
    homeRecords(['devices'], 60_000);
    leaveWhenRecordGone(
      'SetUpRemotePage',
      () => 'devices',
      () => this.params()?.ud,
    );
    // Without parameters nothing is loaded and `codeset` stays undefined. The methods below that
    // assert the parameters rely on this, as the buttons that call them appear only with a
    // codeset.
    if (this.params()) this.codesets.load();
  }

  /**
   * On the last codeset the button offers to contribute instead of moving on, so `position` does
   * not run past the list. For partners the template disables the button there.
   */
  protected nextRemote() {
    if (this.isLast()) void this.askToContribute();
    else this.position.update((position) => position + 1);
  }

  /**
   * The key is noted before the code is sent, and the outcome is not awaited: what counts is that
   * the user pressed it, not that sending succeeded.
   */
  private triggerIr({ name, press }: TestKey) {
    const codeset = this.codeset()!;
    this.pressedKeys.update((names) => toggleInSet(names, name, true));
    // The remote is put together for each press from the blaster's ids and the current codeset, as
    // the codeset on trial has not been chosen yet.
    const { device, ud: userdevice } = this.params()!;
    const ir_app = AppConstants.toggle_mask_temp_ir_app_id;
    const remote = { ir_app, device, userdevice, codesetId: codeset._id, codeset };
    void this.irSender.press(remote, press);
  }

  protected setRemote() {
    // With the keys POWER ON and POWER OFF and only the first pressed, the alert appears and the
    // page stays open with nothing written.
    if (!this.testKeys().every(({ name }) => this.pressedKeys().has(name)))
      return this.say.alert('SetUpRemotePage.pressAll', 'SetUpRemotePage.pressAllText');
    const { _id, name = '' } = this.codeset()!;
    // Overwrites the first three items in place, since a new array would not reach the page that
    // passed this one. The second codeset, if it has no name, gives its id, an empty text and 2.
    // This comes before leaving so that the result is there when the page closes.
    this.params()!.codeset.splice(0, 3, _id, name, this.position());
    void this.navCtrl.leave('SetUpRemotePage');
  }

  /** Closes the page if there are no codesets for the brand. */
  private async leaveWithoutCodesets() {
    // Pages cannot be closed before their opening animation has ended.
    await this.whenEntered;
    // The user may have gone back during the wait. Then no result is written, and no alert or
    // second closing follows.
    if (this.destroyRef.destroyed) return;
    const { type, codeset } = this.params()!;
    const isSetTopBox = type === setTopBoxType;
    // Only the first item is set here, to a marker in the place where `setRemote` puts a codeset's
    // id. Set-top boxes get a marker of their own, matched by a different alert text.
    codeset[0] = isSetTopBox ? guideOnly : noCodesets;
    this.say.alert(
      'common.sorry',
      isSetTopBox ? 'SetUpRemotePage.noneButGuide' : 'SetUpRemotePage.noRemotes',
    );
    await this.navCtrl.leave('SetUpRemotePage');
  }

  /**
   * Reached from the link below the codesets and from the next button on the last one. If the user
   * declines, the page stays as it was.
   */
  protected async askToContribute() {
    const isConfirmed = await this.confirm({
      head: 'SetUpRemotePage.contribute',
      text: 'SetUpRemotePage.contributeText',
      cancel: 'SetUpRemotePage.noThanks',
      ok: 'SetUpRemotePage.contribute',
    });
    if (!isConfirmed) return;
    const { type, brand } = this.params()!;
    // The name of the type is translated before it goes into the title, while the brand's name is
    // used as it is.
    const values = { type: this.say.translate(applianceTypeName(type)), brand: brand.name };
    const issueTitle = this.say.translate('SetUpRemotePage.issue', values);
    await this.navCtrl.push('CreateTicketPage', { issueType: 'software', issueTitle });
  }
}
