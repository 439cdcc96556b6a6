/*
 * Shows the additional features of a platform device or a doorbell as toggles and selects, and
 * sends one change at a time. The reported state comes from the settings or the doorbell's data
 * points; values changed here are kept in a separate map and take precedence over it. A change is
 * written to that map first, then sent, and the old value is written back if it isn't applied. A
 * refresh replaces the reported settings and empties the map, unless a change was running or has
 * been made in the meantime.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { warningOutline } from 'ionicons/icons';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { matchConfigReceived, settingSender } from '../core/devices/setting-sender';
import { LoaderService } from '../core/dialogs/loader.service';
import { Say } from '../core/dialogs/say.service';
import { TyDevice, TyService } from '../core/cameras/ty.service';
import { UserDevice } from '../core/model/device';
import { SupportedFeatures } from '../core/model/device-config';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { FeatureSupport } from '../core/rest/devices.calls';
import { ModalHeader } from '../ui/modal-header';
import { Select } from '../ui/select';
import {
  deviceFeatures,
  doorbellFeatures,
  featureNames,
  FeatureState,
  FeatureValue,
} from './additional-features';

/** Changes a device's additional features. A control reverts when its change is not applied. */
@Component({
  selector: 'page-addtional-settings',
  imports: [
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonSpinner,
    IonToggle,
    ModalHeader,
    Select,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'AddtionalSettingsPage.title' | translate" />
    <ion-content class="narrow">
      @for (feature of features(); track feature.key) {
        @if ($first) {
          <p class="quiet">{{ 'AddtionalSettingsPage.below' | translate }}</p>
        }
        @if (feature.canChange) {
          <ion-list>
            @if (feature.options) {
              <ui-select
                [label]="feature.label"
                [choices]="feature.options"
                [disabled]="change.busy()"
                [value]="feature.value"
                (chosen)="change(feature, $event)"
              />
            } @else {
              <ion-item>
                <ion-toggle
                  [checked]="feature.value === true"
                  [disabled]="change.busy()"
                  (ionChange)="onToggle(feature, $event)"
                  >{{ feature.label }}</ion-toggle
                >
              </ion-item>
            }
          </ion-list>
        }
        <p class="quiet description">{{ feature.description }}</p>
      } @empty {
        <section>
          <ion-icon aria-hidden="true" [icon]="warningOutline" />
          <h2>{{ 'AddtionalSettingsPage.none' | translate }}</h2>
        </section>
      }
      @if (change.busy()) {
        <ion-spinner name="dots" [attr.aria-label]="'common.loading' | translate" />
      }
    </ion-content>
  `,
  styles: `
    ion-list {
      margin-bottom: var(--space-2);
    }
    .description {
      margin: 0 var(--space-4) var(--space-6);
      font: var(--type-small);
      white-space: pre-line;
    }
    ion-spinner {
      display: block;
      margin: 0 auto;
    }
    section {
      padding: var(--space-6) 0;
      text-align: center;
    }
    ion-icon {
      font-size: 48px;
      color: var(--text-quiet);
    }
    h2 {
      font: var(--type-page);
    }
  `,
})
export class AddtionalSettingsPage {
  readonly device = input.required<UserDevice>();
  /** Id of the device's home. */
  readonly home = input.required<string>();
  /** For devices of this platform. */
  readonly settings = input<SupportedFeatures>();
  /** For doorbells of the camera platform; the page that opened the modal shares this object. */
  readonly bell = input<TyDevice>();
  protected readonly warningOutline = warningOutline;
  private readonly ds = inject(DataService);
  private readonly loader = inject(LoaderService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly say = inject(Say);
  private readonly sendSetting = settingSender();
  private readonly ty = inject(TyService);

  /**
   * A writable copy: it follows the input, but refresh can replace it with newer settings.
   */
  private readonly currentSettings = linkedSignal(() => this.settings());
  /** Values changed in this modal, by feature key. */
  private readonly changes = signal<Record<string, FeatureValue | undefined>>({});
  protected readonly features = computed(() => {
    const bell = this.bell();
    const features = bell ? doorbellFeatures(bell.dps) : deviceFeatures(this.currentSettings());
    // Tests for the key and not for a value, because a reverted change may store undefined, which
    // must still win over the reported state.
    return features.map((feature) => ({
      ...feature,
      label: this.say.translate(`AddtionalSettingsPage.${feature.key}`),
      description: this.say.translate(`AddtionalSettingsPage.${feature.key}Text`),
      options: feature.options?.map(({ label, value }) => ({
        label: this.say.translate(label),
        value,
      })),
      ...(feature.key in this.changes() && { value: this.changes()[feature.key] }),
    }));
  });

  constructor() {
    onRefreshDue(() => this.refresh());
  }

  /** Another phone may have changed the settings. */
  private refresh() {
    // Doorbell values come from data points, which this request doesn't return. During a change,
    // the answer could still hold the old value.
    if (this.bell() || this.change.busy()) return;
    // showValue replaces the map with a new object on each call, so comparing references is enough
    // to detect a change made while the request was under way.
    const changesBefore = this.changes();
    const onAnswer = ({ features }: FeatureSupport) => {
      if (!features || this.changes() !== changesBefore) return;
      // Local values must go together with the old settings; left in place, they would keep
      // covering what the cloud now reports.
      this.currentSettings.set(features);
      this.changes.set({});
    };
    // On failure the page simply keeps the values it shows.
    const ignore = () => undefined;
    this.ds.background.getUserDeviceAdditionalSettings(
      this.device()._id,
      featureNames,
      onAnswer,
      ignore,
    );
  }

  protected onToggle(feature: FeatureState, { target }: Event) {
    // The toggle has already flipped itself when this event arrives. In the busy case the bound
    // value hasn't changed, so Angular wouldn't write it again and the toggle has to be set back
    // by hand.
    const toggle = target as HTMLIonToggleElement;
    // Two toggles were tapped at once, and the first change is still being sent.
    if (this.change.busy()) toggle.checked = feature.value === true;
    else void this.change(feature, toggle.checked);
  }

  /** Busy until the device has confirmed the change or the user was told that it failed. */
  protected readonly change = exclusiveAction(
    async (feature: FeatureState, value: FeatureValue) => {
      // Shown before sending, which the later revert depends on: for a toggle tapped from on to
      // off, the bound value goes true, false, true. Without the middle step it would stay true,
      // and Angular would leave the toggle off.
      this.showValue(feature, value);
      const bell = this.bell();
      const isApplied = await (bell
        ? this.sendToDoorbell(bell, feature, value)
        : this.sendToDevice(feature, value));
      // The feature was passed in before the change, so its value is the one shown until then,
      // including earlier changes made in this modal.
      if (!isApplied) this.showValue(feature, feature.value);
    },
  );

  private showValue = ({ key }: { key: string }, value: FeatureValue | undefined) =>
    this.changes.update((changes) => ({ ...changes, [key]: value }));

  private async sendToDevice(feature: FeatureState, value: FeatureValue): Promise<boolean> {
    // Some features go by another name in requests: use_dimmer_1 is sent as dimmer_disable,
    // rgb_conf under its own key.
    const { key, actualName = key, needsNoConfirmation } = feature;
    // The request addresses the device by its _id, while the sender is given the wd_id.
    const { _id, wd_id } = this.device();
    // Toggles are sent as words and options as they are: true becomes 'enable', the option 3 stays
    // 3.
    const action = typeof value === 'boolean' ? (value ? 'enable' : 'disable') : value;
    // Also serves a confirmation that arrives after the timeout. By then the control has been
    // reverted, so the value has to be shown again.
    const onConfirmed = () => {
      this.showValue(feature, value);
      this.say.longToast('AddtionalSettingsPage.saved');
    };
    // Resolves only for features that need no confirmation. For the others it stays pending, which
    // leaves the race at the end to the confirmation.
    const accepted = Promise.withResolvers<true>();
    const confirmed = this.sendSetting({
      device: wd_id,
      confirmation: matchConfigReceived,
      timeoutMs: 20_000,
      send: (ok, err) =>
        this.ds.saveUserDeviceAdditionalSettings(
          actualName,
          action,
          this.home(),
          _id,
          (answer) => {
            ok(answer);
            if (needsNoConfirmation) accepted.resolve(true);
          },
          err,
        ),
      onLateConfirmation: onConfirmed,
    }).then((outcome) => {
      // Of the outcomes, only 'confirmed' counts as applied; a timeout or refusal gives false and
      // makes the caller revert.
      const { end } = outcome;
      if (end === 'confirmed') onConfirmed();
      // A feature that counts as applied on acceptance may lack a confirmation, so its timeout
      // isn't reported as a failure.
      if (end === 'timedOut' && !needsNoConfirmation)
        this.say.longToast('AddtionalSettingsPage.notSaved');
      if (end === 'refused') this.refreshIfGone(outcome.failure);
      return end === 'confirmed';
    });
    // The first to settle decides. For rgb_switch_override that can be the cloud's acceptance,
    // after which the controls are free again while the sender still waits; rgb_conf stays busy
    // until it is confirmed, refused or timed out.
    return Promise.race([accepted.promise, confirmed]);
  }

  /**
   * The default for dp_code only satisfies the type, as doorbellFeatures leaves out features
   * without a data point. A failed request resolves to false instead of rejecting, so that the
   * caller reverts the control.
   */
  private sendToDoorbell(
    bell: TyDevice,
    { dp_code = 0 }: FeatureState,
    value: FeatureValue,
  ): Promise<boolean> {
    // The value goes out in the form its option has, for example { 147: 40 } as a number but {
    // 152: '0' } as text.
    const dps = { [dp_code]: value };
    return this.loader.during(this.ty.setDeviceDps({ devId: bell.devId, dps })).then(
      () => {
        // Keeps the shared object current for its other users. Changing a property doesn't notify
        // the bell signal, so in this modal the new value stays visible through the map of
        // changes.
        bell.dps = { ...bell.dps, ...dps };
        return true;
      },
      () => false,
    );
  }
}
