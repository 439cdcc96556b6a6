/*
 * Reads the lock's log once when the page opens and shows it in a list that grows while the user
 * scrolls. The raw answer goes through parseLockLog into the entries signal, and scrollRows hands
 * the template the part of it to render. The connection's state decides what the frame shows, so
 * ngOnInit ends by moving it to the form or the failed phase, unless the connection gave no
 * result.
 */
import { Component, inject, OnInit, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { listOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { TimePipe } from '../../core/language/localized-time';
import { BLEService } from '../../core/locks/ble.service';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { Row } from '../../ui/row';
import { LockFrame } from '../frame/lock-frame';
import { parseLockLog, LockLogEntry } from './lock-log';
import { lockConnection } from '../frame/lock-connection';

/** The lock's log, newest first. */
@Component({
  selector: 'page-operations-lock',
  imports: [IonList, IonListHeader, ListEnd, LockFrame, Row, TimePipe, TranslatePipe],
  template: `
    <locks-frame [title]="'LockFrame.title' | translate" [icon]="icon" [state]="connection.state()">
      <ion-list>
        <ion-list-header>{{ 'OperationsLockPage.title' | translate }}</ion-list-header>
        <ui-row lines="none" [description]="'OperationsLockPage.text' | translate" />
        @for (entry of renderedRows.rows(); track $index) {
          <ui-row [label]="entry.text | translate" [value]="entry.timeMs | time: 'dateAndTime'" />
        }
      </ion-list>
      @if (renderedRows.hasMore()) {
        <ui-list-end (approached)="renderedRows.renderMore()" />
      }
    </locks-frame>
  `,
})
export class OperationsLockPage implements OnInit {
  private readonly ble = inject(BLEService);
  private readonly say = inject(Say);
  protected readonly connection = lockConnection('ETTLO', { quiet: false });
  protected readonly icon = listOutline;
  private readonly entries = signal<LockLogEntry[]>([]);
  /**
   * Takes the signal itself, not its value, because the entries are still empty when this field is
   * created.
   */
  protected readonly renderedRows = scrollRows(this.entries);

  async ngOnInit() {
    // Without a result the state is left as the connection set it.
    const result = await this.connection.runWithProgress(this.ble.tongTongLockOperations);
    if (!result) return;
    const entries = parseLockLog(result.answer);
    // The parser returns a string instead of a list when there is nothing to show; that string
    // becomes the failure's code.
    if (typeof entries === 'string') {
      const message = this.say.translate('OperationsLockPage.none');
      const failure = { head: this.say.translate('common.error'), message, code: entries };
      this.connection.state.set({ phase: 'failed', failure, buttonLabel: 'LockFrame.goBack' });
      return;
    }
    // Set before the phase changes, so the form does not appear with an empty list.
    this.entries.set(entries);
    this.connection.state.set({ phase: 'form' });
  }
}
