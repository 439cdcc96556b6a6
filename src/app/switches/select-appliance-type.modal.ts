/*
 * Shows a searchable grid of appliance types and hands the tapped one back to whatever opened the
 * modal. The cloud's answer is turned into plain names in `types`, narrowed by `query` in
 * `matchingTypes`, and drawn as buttons. The user reads and searches translated names, but the
 * value returned is the name as the cloud has it.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { sorter } from '../core/utils/values';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { applianceName } from '../ui/appliance-name';
import { Field } from '../ui/field';
import { applianceIconClass } from '../ui/appliance-icons';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';

/** Returns the chosen type. */
@Component({
  selector: 'page-select-appliance-type',
  imports: [DataStatusRow, Field, IonContent, IonList, ModalHeader, TranslatePipe],
  template: `
    <ui-modal-header [title]="'SelectApplianceTypePage.title' | translate" />
    <ion-content class="narrow">
      <ui-field
        enterKeyHint="done"
        [icon]="searchIcon"
        [label]="'SelectApplianceTypePage.search' | translate"
        (valueChange)="filterItems($event)"
      />
      <div class="types">
        @for (type of matchingTypes(); track type) {
          <button [attr.aria-pressed]="type === app_type()" (click)="close(type)">
            <span><i [class]="applianceIconClass(type)"></i></span>
            {{ nameOf(type) }}
          </button>
        }
      </div>
      <ion-list
        ><ui-data-status-row [data]="types" [itemCount]="matchingTypes().length"
      /></ion-list>
    </ion-content>
  `,
  styles: `
    .types {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(6em, 1fr));
      gap: var(--space-4) var(--space-2);
      margin-top: var(--space-3);
      font: var(--type-small);
    }
    button {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 6px;
      padding: 0;
      background: none;
      font: inherit;
      color: var(--text-quiet);
      overflow-wrap: anywhere;
    }
    span {
      display: grid;
      place-items: center;
      width: 60px;
      height: 60px;
      border-radius: 50%;
      background: var(--surface-key);
      font-size: 26px;
      color: var(--text);
    }
    button:active span {
      background: var(--surface-pressed);
    }
    [aria-pressed='true'] {
      font-weight: 700;
      color: var(--text);

      span {
        background: var(--action);
        color: var(--action-text);
      }
    }
  `,
})
export class SelectApplianceTypePage {
  /** The current type. */
  readonly app_type = input<string>();
  protected readonly applianceIconClass = applianceIconClass;
  private readonly say = inject(Say);
  /**
   * Serves both the button labels and the search, so what is compared with the typed text is
   * exactly what the user reads.
   */
  protected nameOf = (type: string) => this.say.translate(applianceName(type));
  protected readonly searchIcon = searchOutline;
  private readonly ds = inject(DataService);
  /**
   * Entries without an `appname` drop out, as `flatMap` flattens the empty array to nothing:
   * `Fan`, an entry with no name and `Lamp` become two types. The sort is on the cloud's name, not
   * on the translated one.
   */
  protected readonly types = cloudData<string[]>((ok, err) =>
    this.ds.getGeneralAppliances(
      (types) => ok(sorter(types, 'appname').flatMap(({ appname }) => appname || [])),
      err,
      false,
    ),
  );
  private readonly query = signal('');
  /**
   * Recomputed when the list or the query changes. Until there is an answer the list counts as
   * empty. An empty query is part of every name, so it keeps all types; `la` keeps a type shown as
   * `Lamp` and drops `Fan`.
   */
  protected readonly matchingTypes = computed(() =>
    (this.types.value() ?? []).filter((type) =>
      this.nameOf(type).toLowerCase().includes(this.query()),
    ),
  );

  constructor() {
    this.types.load();
  }

  /** Spaces alone do not change the list. */
  protected filterItems(text: string) {
    // An empty text has to pass, or clearing the field would leave the old filter in place. The
    // text is stored in lower case because `matchingTypes` lowers just the names.
    if (!text || text.trim()) this.query.set(text.toLowerCase());
  }

  protected readonly close = modalCloser();
}
