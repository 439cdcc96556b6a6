/*
 * Shows an appliance's keys as checkboxes and passes each tick to the `KeySelection` it was given,
 * without knowing whether that edits a custom remote or stores a shortcut. The names come from a
 * fixed list or from the loaded codeset, and the search text narrows what is shown. After each
 * change the checkbox is set to what the selection reports.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import type { CheckboxCustomEvent } from '@ionic/angular';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { closeModalWhenGone, modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { HomeRecords } from '../../core/homes/home-records';
import { airConditionerType } from '../../core/infrared/appliance-types';
import { keysOf } from '../../core/infrared/key-signal';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { exclusiveActionPerId } from '../../core/pages/exclusive-request';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { Field } from '../../ui/field';
import { ModalHeader } from '../../ui/modal-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { keyFilter } from '../remote/key-filter';
import { KeySelection } from './key-selection';

/** Air conditioners offer two keys only; those of other appliances come with the codeset. */
const getFixedKeys = ({ type }: IrAppliance): string[] | undefined =>
  type === airConditionerType ? ['POWER ON', 'POWER OFF'] : undefined;

/** Selects keys of an appliance's remote. */
@Component({
  selector: 'page-select-keys',
  imports: [
    Field,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    ModalHeader,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header
      [title]="'SelectKeysPage.title' | translate"
      [closeLabel]="selection().closeLabel"
    />
    <ion-content class="narrow">
      <ui-field
        enterKeyHint="done"
        [icon]="searchOutline"
        [label]="'SelectKeysPage.search' | translate"
        [(value)]="searchText"
      />
      <ion-list>
        @for (key of visibleKeys(); track key.name) {
          <ion-item>
            <ion-checkbox
              [checked]="selection().isSelected(key.name)"
              [disabled]="toggleKey.busy().has(key.name)"
              (ionChange)="toggleKey(key.name, $event)"
            >
              {{ key.label | translate: key.values }}
            </ion-checkbox>
          </ion-item>
        }
        @if (!hasFixedKeys()) {
          <ui-data-status-row [data]="codesets" [itemCount]="visibleKeys().length" />
        }
      </ion-list>
    </ion-content>
  `,
})
export class SelectKeysPage implements OnInit {
  readonly remote = input.required<IrAppliance>();
  readonly selection = input.required<KeySelection>();
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly close = modalCloser();
  protected readonly searchOutline = searchOutline;
  protected readonly searchText = signal('');

  protected readonly codesets = cloudData<Codeset[] | null>((ok, err) =>
    this.ds.getRemoteFromDb(
      this.remote().remote_codeset,
      (codesets) => ok(codesets),
      (failure) => {
        // Reported first for every failure, so that `codesets` learns of it. Only a 404 also
        // closes the modal and shows the message, as there are no keys to choose from then.
        err(failure);
        if (failure?.status !== 404) return;
        void this.close();
        this.say.alert('common.sorry', failure.message);
      },
    ),
  );
  protected readonly hasFixedKeys = computed(() => !!getFixedKeys(this.remote()));
  /**
   * The complete list in the codeset's order, whatever the search shows. Only the first codeset
   * counts; before it has arrived there are no names.
   */
  private readonly keys = computed(
    () => getFixedKeys(this.remote()) ?? Object.keys(keysOf(this.codesets.value()?.[0])),
  );
  private readonly filterKeys = keyFilter();
  protected readonly visibleKeys = computed(() => this.filterKeys(this.keys(), this.searchText()));

  constructor() {
    const records = inject(HomeRecords);
    // `remote()` is read inside the callback because a required input has no value yet while the
    // constructor runs.
    closeModalWhenGone(() =>
      records.isGone('remotes', this.remote()._id) ? 'Gone.remote' : undefined,
    );
  }

  ngOnInit() {
    // Loads here and not in the constructor, since both the check and the request need the
    // `remote` input. Fixed keys need no request.
    if (!this.hasFixedKeys()) this.codesets.load();
  }

  protected readonly toggleKey = exclusiveActionPerId(
    async (key, { detail, target }: CheckboxCustomEvent) => {
      if (detail.checked === this.selection().isSelected(key)) return;
      // Passes `keys()`, not `visibleKeys()`: the custom remote's selection rebuilds the group
      // from this list. If POWER is selected and the search shows only MENU, passing the visible
      // keys would deselect POWER.
      await this.selection().setSelected(key, detail.checked, this.keys());
      // If storing a shortcut failed, `isSelected` is the same as before, so the `checked` binding
      // sees no change and would leave the user's tick standing. Setting the element directly puts
      // it back.
      target.checked = this.selection().isSelected(key);
    },
  );
}
