/*
 * Shows the catalogue of device types, narrowed by category or search, and starts the setup that
 * fits the chosen one. The types are loaded from the cloud on creation; shownTypes derives the
 * visible tiles from them, the category and the search text. Choosing a tile sets chosen, which
 * enables the next button, and goToCreateDevice then hands the shared setup step to the camera,
 * lock, reset or identification flow.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { CamerasModals } from '../cameras/cameras.modals';
import { AppConstants } from '../core/brand/app-constants';
import { ENVIRONMENT } from '../core/brand/environment';
import { deviceTypeName } from '../core/devices/device-type-name';
import { notAvailableToast } from '../core/dialogs/not-available-toast';
import { Say } from '../core/dialogs/say.service';
import { splitMarkedText } from '../core/language/text-pieces';
import { language } from '../core/language/localized-time';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocksModals } from '../locks/locks.modals';
import { CameraVendorSdk } from '../platform/camera-vendor-sdk/camera-vendor-sdk';
import { Phone } from '../platform/phone/phone';
import { SmartConfig } from '../platform/smart-config/smart-config';
import { ChoiceTile } from '../ui/choice-tile';
import { Field } from '../ui/field';
import { DataStatusRow } from '../ui/data-status-row';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { interruptedSetups } from './interrupted-setups';
import { cameraType, toCatalogue, matchesSearch, findNextStep } from './device-types';
import { deviceCategories } from './device-categories';
import { ChosenType } from './new-device';

/**
 * The empty code list means no filter. The category signal and the categories list hold this same
 * object, so the template can find the pressed button by identity.
 */
const allCategories: [name: string, codes: string[]] = ['DeviceCatalogPage.all', []];
/** Endings of ordinal numbers, by the language's plural rules. */
const ordinalTexts: Record<string, string> = {
  one: 'DeviceCatalogPage.first',
  two: 'DeviceCatalogPage.second',
  few: 'DeviceCatalogPage.third',
  other: 'DeviceCatalogPage.nth',
};

/** All device types that can be added. */
@Component({
  selector: 'page-device-catalog',
  imports: [ChoiceTile, Field, IonCheckbox, IonList, DataStatusRow, SetupFrame, TranslatePipe],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'DeviceCatalogPage.title' | translate"
      [cancel]="isNarrow && close"
      [nextLabel]="'common.next' | translate"
      [canContinue]="!!chosen()"
      (next)="goToCreateDevice()"
    >
      <div class="catalogue">
        <ui-field
          enterKeyHint="done"
          [icon]="searchOutline"
          [label]="'DeviceCatalogPage.search' | translate"
          (valueChange)="handleSearch($event)"
        />
        <div class="columns">
          @if (!searchText()) {
            <nav>
              @for (entry of categories; track entry[0]) {
                <button
                  type="button"
                  [attr.aria-pressed]="entry === category()"
                  (click)="filterCategory(entry)"
                >
                  {{ entry[0] | translate }}
                </button>
              }
            </nav>
          }
          <div class="types" [class.three]="searchText()">
            @for (type of shownTypes(); track type) {
              @let isChosen = type === chosen();
              <button [uiChoiceTile]="isChosen" (click)="chosen.set(type)">
                <span class="picture">
                  @for (ending of ['.png', '_HIGH.png']; track ending) {
                    <img
                      alt=""
                      width="88"
                      height="68"
                      [src]="getPictureUrl(type) + ending"
                      [class.hidden]="isChosen !== (ending === '_HIGH.png')"
                      (error)="showFallbackPicture($event)"
                    />
                  }
                </span>
                {{ getName(type) }}
              </button>
              @if (isChosen && type.dimmers.length) {
                <div class="dimmers">
                  @for (dimmer of type.dimmers; track dimmer) {
                    <ion-checkbox
                      labelPlacement="end"
                      justify="start"
                      [checked]="dimmer.use_dimmer"
                      (ionChange)="dimmer.use_dimmer = $event.detail.checked"
                    >
                      @for (piece of getDimmerLabel(dimmer.index + 1); track $index) {
                        @if (piece.tag) {
                          <sup>{{ piece.text }}</sup>
                        } @else {
                          <span>{{ piece.text }}</span>
                        }
                      }
                    </ion-checkbox>
                  }
                </div>
              }
            }
            @if (types.status() !== 'loaded' || !shownTypes().length) {
              <ion-list
                ><ui-data-status-row [data]="types" [itemCount]="shownTypes().length"
              /></ion-list>
            }
          </div>
        </div>
      </div>
    </ui-setup-frame>
  `,
  styleUrl: './device-catalog.scss',
})
export class DeviceCatalogPage {
  /**
   * Has to be initialised before offerInterruptedSetups, which receives it while the fields are
   * set up.
   */
  protected readonly step = new SetupStep();
  protected readonly searchOutline = searchOutline;
  protected readonly categories = [allCategories, ...deviceCategories];
  /**
   * Read once when the page is created, so a later change of the window width neither adds nor
   * removes the cancel button.
   */
  protected readonly isNarrow = matchMedia('(max-width: 650px)').matches;
  protected readonly category = signal(allCategories);
  protected readonly searchText = signal('');
  /**
   * Holds the very object from the list, because the tiles compare it by identity. Dimmer
   * checkboxes write use_dimmer directly into that object, so the choice travels on with it to the
   * next page.
   */
  protected readonly chosen = signal<ChosenType | undefined>(undefined);
  /**
   * The callback uses ds, which is initialised further down. This works because loading starts in
   * the constructor, when all fields exist.
   */
  protected readonly types = cloudData<ChosenType[]>((ok, err) =>
    this.ds.getAllDevTypes((types) => ok(toCatalogue(types)), err, false),
  );
  /**
   * A search text takes precedence over the category. The camera type is added only for a search,
   * so browsing shows just what the loaded catalogue contains.
   */
  protected readonly shownTypes = computed(() => {
    // Until the types have arrived the list is empty, and the template shows the status row
    // instead.
    const types = this.types.value() ?? [];
    const [, codes] = this.category();
    const searchText = this.searchText();
    // Many packages show the English name.
    const matches = (type: ChosenType) =>
      matchesSearch(this.getName(type), searchText) || matchesSearch(type.alias_name, searchText);
    if (searchText) return [...types, cameraType].filter(matches);
    // For the curtain category the codes are CURTAIN_DRIVER and TOUCH_CURT. Types with these
    // identifiers remain, in the order of the catalogue and not of the codes.
    return codes.length ? types.filter(({ identifier }) => codes.includes(identifier)) : types;
  });
  private readonly ds = inject(DataService);
  private readonly broadcast = inject(SmartConfig);
  private readonly offerInterruptedSetups = interruptedSetups(this.step);
  private readonly cameraSdk = inject(CameraVendorSdk);
  private readonly cameras = inject(CamerasModals);
  private readonly locks = inject(LocksModals);
  private readonly phone = inject(Phone);
  private readonly say = inject(Say);
  private readonly notAvailable = notAvailableToast();
  /**
   * Partner brands have a picture folder of their own. The identifier or picture group and the
   * file ending are appended later.
   */
  private readonly pictureBaseUrl =
    AppConstants.product_images_base + (inject(ENVIRONMENT).partner ? 'partner/' : 'wubo/');

  constructor() {
    this.types.load();
  }

  protected readonly close = () => this.step.back(0);

  /**
   * Builds the label in pieces, so that the template can raise the tagged ending. In English, the
   * dimmer with index 0 arrives as number 1, gets the rule "one" and thus the text for first;
   * number 4 gets "other" and the text for nth.
   */
  protected getDimmerLabel(number: number) {
    const ordinal = new Intl.PluralRules(language(), { type: 'ordinal' }).select(number);
    // Some languages have further plural rules, such as "many", which have no entry and fall back
    // to the general ending.
    const ending = this.say.translate(ordinalTexts[ordinal] ?? 'DeviceCatalogPage.nth');
    return splitMarkedText(this.say.translate('DeviceCatalogPage.use', { number, ending }));
  }

  protected getName = ({ alias_name }: ChosenType) =>
    this.say.translate(deviceTypeName(alias_name));

  /**
   * Several types can share a picture through img_group. Without an entry or a group, the
   * identifier serves as the file name.
   */
  protected getPictureUrl = ({ identifier }: ChosenType) =>
    this.pictureBaseUrl + (AppConstants.device_types[identifier]?.img_group ?? identifier);

  protected showFallbackPicture({ target }: Event) {
    const picture = target as HTMLImageElement;
    const fallback = 'assets/img/device.svg';
    // Without this check, a missing fallback picture would raise the error event again and again.
    // The browser turns src into an absolute address, so only its end can be compared.
    if (!picture.src.endsWith(fallback)) picture.src = fallback;
  }

  protected filterCategory(category: typeof allCategories) {
    this.category.set(category);
    // The chosen type may not belong to the new category, and the next button would then continue
    // with a tile that is no longer visible.
    this.chosen.set(undefined);
  }

  /** Searches all types, and shows all of them after the search is cleared. */
  protected handleSearch(text: string) {
    // Input of only spaces becomes empty and counts as no search, so the category buttons stay
    // visible.
    this.searchText.set(text.trim());
    this.category.set(allCategories);
  }

  /**
   * Decides by type and by whether broadcasting is available on this phone which flow comes next.
   * Each flow gets the same step object, so it continues this setup instead of starting another.
   */
  protected async goToCreateDevice() {
    const type = this.chosen();
    if (!type) return;
    const { step } = this;
    switch (findNextStep(type, this.broadcast.isAvailable)) {
      case 'camera':
        return this.cameras.addCamera(step);
      case 'lock':
        return this.locks.addLock(step);
      case 'gateway':
        return this.locks.addGateway(step);
      case 'pair':
        // Browsers can pair cameras, although the SDK is not available there.
        if (this.cameraSdk.isAvailable || this.phone.kind === 'browser')
          return this.openResetStep(type);
        // Reached only outside browsers when the camera SDK is unavailable.
        return this.say.alert('common.opps', 'NoPlugin.cameras');
      case 'reset':
        // Devices of this type left over from an earlier setup may be offered first; the callback
        // leads to the regular reset step.
        return this.offerInterruptedSetups(type, () => this.openResetStep(type));
      case 'identify': {
        // Imported on demand, so the page's code is loaded only when this path is taken.
        const { CreatesboardPage } = await import('./createsboard.modal');
        return void step.openNext(CreatesboardPage, { type_details: type });
      }
      default:
        return this.notAvailable();
    }
  }

  /**
   * Shared by camera pairing and the reset path. The whole type object is passed on, including the
   * dimmer choices made here.
   */
  private async openResetStep(type_details: ChosenType) {
    const { PreConfigPage } = await import('./pre-config.modal');
    void this.step.openNext(PreConfigPage, { type_details });
  }
}
