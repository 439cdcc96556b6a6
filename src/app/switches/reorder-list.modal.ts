/*
 * Shows rooms or switches in their saved order and lets the user rearrange them by dragging or
 * with the arrow keys. `ngOnInit` sorts the given items into `allItems`, and `list` derives from
 * it the items that still exist. Both ways of moving end in `applyOrder`, which renumbers the
 * items in place. `saveList` sends those numbers, and `saving` blocks further moves until the
 * request ends. If the cloud reports something as not found, the records are reloaded, which can
 * shorten `list`.
 */
import {
  afterNextRender,
  Component,
  computed,
  inject,
  Injector,
  input,
  OnInit,
  signal,
} from '@angular/core';
import type { ReorderEndCustomEvent } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { ToastService } from '../core/dialogs/toast.service';
import { EventsService } from '../core/events.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { RoomSummary, SwitchAppliance } from '../core/model/device';
import { HomeRecords } from '../core/homes/home-records';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { ModalHeader } from '../ui/modal-header';
import { renderInBatches } from '../ui/render-in-batches';

/**
 * Covers both kinds of row, so the fields of the other kind are absent. Code that reads an id or
 * index has to go by `type` first.
 */
type ReorderItem = Partial<RoomSummary & SwitchAppliance>;

/** Lets the user change the order of rooms, or of a room's switches. */
@Component({
  selector: 'page-swtiches-reorder-list',
  imports: [
    IonButton,
    IonContent,
    IonItem,
    IonReorder,
    IonReorderGroup,
    ModalHeader,
    TranslatePipe,
  ],
  template: `
    <!-- Closing without saving also returns the new order. -->
    <ui-modal-header [title]="title()" [result]="list()">
      <ion-button class="text" [disabled]="saving.busy()" (click)="saveList()">
        {{ 'common.save' | translate }}
      </ion-button>
    </ui-modal-header>
    <ion-content class="narrow">
      <ion-reorder-group [disabled]="saving.busy()" (ionReorderEnd)="reorderList($event)">
        @for (item of renderedItems(); track item) {
          <ion-item>
            @if (colours()) {
              <i [style.background]="colours()![item.display_color ?? -1] ?? '#000'"></i>
            }
            {{ nameOf()(item) }}
            <ion-reorder
              slot="end"
              role="button"
              tabindex="0"
              aria-keyshortcuts="ArrowUp ArrowDown"
              [attr.aria-label]="positionLabel(item)"
              [class.hint]="$first && !lastMoved()"
              (keydown.arrowUp)="move($event, item, -1)"
              (keydown.arrowDown)="move($event, item, 1)"
            />
          </ion-item>
        }
      </ion-reorder-group>
      <span class="unseen" role="status">{{ lastMoved() && positionLabel(lastMoved()!) }}</span>
    </ion-content>
  `,
  styles: `
    ion-reorder-group {
      display: block;
      overflow: hidden;
      border-radius: var(--radius-tile);
    }
    ion-item {
      overflow-wrap: anywhere;

      &:last-child {
        --inner-border-width: 0;
      }
    }
    i {
      flex: none;
      align-self: stretch;
      width: 4px;
      margin-inline-end: var(--space-3);
      border-radius: 2px;
    }
    .unseen {
      position: absolute;
      width: 1px;
      overflow: hidden;
      clip-path: inset(50%);
      white-space: nowrap;
    }
    .hint {
      animation: hint 2.5s ease;
    }
    @keyframes hint {
      25%,
      75% {
        color: var(--gold);
        opacity: 1;
      }
    }
  `,
})
export class SwtichesReorderListPage implements OnInit {
  readonly title = input('');
  /** Copies of the records; their indexes are overwritten. */
  readonly details = input<ReorderItem[]>([]);
  /** Undefined for switches. */
  readonly type = input<'room'>();

  /**
   * The input's value is itself a function, hence the double call `nameOf()(item)`: the first
   * reads the signal, the second names the item.
   */
  readonly nameOf = input<(item: ReorderItem) => string>(() => '');

  private readonly records = inject(HomeRecords);
  /**
   * `performance.now()` never runs backwards when the device's clock is changed. `exists` passes
   * this time on with each lookup.
   */
  private readonly openedAtMs = performance.now();
  /**
   * May still hold deleted items. Rendering, positions and saving therefore go through `list`.
   */
  private readonly allItems = signal<ReorderItem[]>([]);
  /** Without items that another phone has deleted, as the cloud would reject the order. */
  protected readonly list = computed(() => this.allItems().filter((item) => this.exists(item)));
  protected readonly renderedItems = renderInBatches(this.list, 12);
  /**
   * Undefined until the first move. Setting it ends the hint animation on the first handle and
   * fills the status text that screen readers announce.
   */
  protected readonly lastMoved = signal<ReorderItem | undefined>(undefined);
  protected readonly saving = exclusiveRequest();

  private readonly meta = inject(MetaService);
  /** Undefined if colours are not shown; unknown colours are black. */
  protected readonly colours = computed(() =>
    this.meta.getMetaDataFromLocal() ? this.meta.displayColors() : [],
  );

  private readonly close = modalCloser();
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly injector = inject(Injector);
  private readonly say = inject(Say);
  private readonly toast = inject(ToastService);
  /**
   * Holds the promise and not the toast, as the page may be left before the toast exists.
   */
  private hintToast?: ReturnType<ToastService['bottomToast_Long']>;

  ngOnInit() {
    const { indexKey } = this;
    const items = this.details();
    items.forEach((item, index) => (item[indexKey] ||= index));
    // `toSorted` returns a new array, so the caller's array keeps its order, although its items
    // are the same objects. Items with equal indexes keep the order in which they came.
    this.allItems.set(items.toSorted((a, b) => a[indexKey]! - b[indexKey]!));
  }

  ionViewDidEnter() {
    this.hintToast = this.toast.bottomToast_Long(
      this.say.translate('SwtichesReorderListPage.dragItems'),
    );
  }

  ionViewWillLeave() {
    // Without this, the hint could outlast the modal that it explains.
    void this.hintToast?.then((toast) => toast.dismiss());
  }

  protected reorderList({ detail }: ReorderEndCustomEvent) {
    // `from` refers to the order before the move, so the item has to be looked up before the new
    // order is applied.
    const item = this.list()[detail.from];
    // `complete` ends the drag and returns the reordered array. It rearranges the array it is
    // given, so it gets a copy and not the value of the signal.
    this.applyOrder(detail.complete(this.list().slice()) as ReorderItem[], item);
  }

  protected move(event: Event, item: ReorderItem, by: 1 | -1) {
    // Keeps the arrow keys from scrolling the content, even when a running save prevents the move.
    event.preventDefault();
    const others = this.list().filter((other) => other !== item);
    // The index applies to the list without the item. In A, B, C, moving B down inserts it at 2 of
    // A, C and gives A, C, B. A can't go above 0, and C moved down gets index 3, which `toSpliced`
    // limits to the end.
    const newIndex = Math.max(0, this.list().indexOf(item) + by);
    if (!this.saving.busy()) this.applyOrder(others.toSpliced(newIndex, 0, item), item);
    // A row that moves in the DOM loses the focus.
    const handle = event.currentTarget as HTMLElement;
    // The handle is captured beforehand because `currentTarget` is cleared once the event has been
    // dispatched. The injector is passed because an event handler runs outside an injection
    // context.
    afterNextRender(() => handle.focus(), { injector: this.injector });
  }

  /**
   * Counts from 1: the second of five rows reads as its name followed by '2 / 5'. The handles'
   * labels and the status text share it.
   */
  protected positionLabel = (item: ReorderItem) =>
    `${this.nameOf()(item)}, ${this.list().indexOf(item) + 1} / ${this.list().length}`;

  private applyOrder(list: ReorderItem[], movedItem: ReorderItem | undefined) {
    // Changes the item objects themselves, which signals don't notice. The update comes from
    // `allItems.set` below, so callers must pass a new array and not the current one.
    list.forEach((item, index) => (item[this.indexKey] = index));
    this.allItems.set(list);
    this.lastMoved.set(movedItem);
  }

  protected saveList() {
    const isRoom = this.type() === 'room';
    // Sends the stored indexes without renumbering them. If the middle one of three items has
    // disappeared, 0 and 2 are sent, which still gives the right order.
    const list = this.list().map((item) => ({
      indexAt: item[this.indexKey]!,
      apl_id: isRoom ? item.room_id! : stripCachePrefix(item._id!),
    }));
    const home_id = this.local.getCurrentHome() ?? '';
    // Rooms go out as an object with the type and home, switches as the bare array. The failure
    // handler gets the number of items sent, to compare it after the reload.
    this.saving.send(
      (ok, err) =>
        this.ds.postSaveReorderedList(isRoom ? { list, type: 'room', home_id } : list, ok, err),
      () => {
        this.say.topToast('SwtichesReorderListPage.listReordered');
        // The cached lists have the old order.
        this.events.publish('REFRESH_DEVICES', {});
        // Returns the same value as the header's close button, so the opener handles both alike.
        void this.close(this.list());
      },
      onNotFound(() => this.removeDeletedItems(list.length)),
    );
  }

  /** Reloads the records to find deleted items. The order of the others can then be saved. */
  private removeDeletedItems(sentCount: number) {
    // The comparison has to wait for the reload, as `list` can only drop items that the fresh
    // records lack. If 5 were sent and 4 remain, the user is told; if the count is unchanged,
    // nothing is shown.
    this.records.devices.load(() => {
      if (this.list().length < sentCount)
        this.say.gone(this.type() === 'room' ? 'Gone.room' : 'Gone.device');
    });
  }

  /** Records that were loaded before the modal was opened may lack the newest items. */
  private exists({ _id = '', room_id = '' }: ReorderItem) {
    const { records, openedAtMs } = this;
    if (this.type() === 'room') return !records.isGone('rooms', room_id, openedAtMs);
    // A switch without an id can't be looked up, so it counts as existing and stays in the list.
    return !_id || !records.isGone('switches', stripCachePrefix(_id), openedAtMs);
  }

  /**
   * The field that carries the position. It is a getter because `type` has no value yet while the
   * class is being constructed.
   */
  private get indexKey() {
    return this.type() === 'room' ? 'room_index' : 'switch_index';
  }
}
