/*
 * Offers a retry while the cloud is away and tells the parent when the connection is back. A tap
 * pings the cloud, and whenOnline reports a return that happens by itself; both lead to the same
 * deferred event. The parent decides what to load again and when to remove the panel.
 */
import { afterNextRender, Component, inject, Injector, input, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { setModalLabel } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { whenOnline } from '../core/pages/refresh';
import { CloudConnection } from '../core/rest/cloud-connection';
import { ActionButton } from './action-button';

/**
 * Shown while the cloud cannot be reached, with a button to retry and projected ones beside it.
 * `reconnected` fires whenever the cloud is back, also without a tap.
 */
@Component({
  selector: 'ui-retry-panel',
  imports: [ActionButton, TranslatePipe],
  template: `
    <img
      class="drawing"
      src="assets/img/offline.svg"
      width="358"
      height="400"
      [alt]="'RetryPanel.away' | translate"
    />
    <div class="button-pair">
      <ui-action-button [label]="label()" [busy]="busy()" (click)="reconnect()" />
      <ng-content />
    </div>
    @if (note(); as note) {
      <p class="quiet">{{ note }}</p>
    }
  `,
  styles: `
    /* The picture takes the height that the buttons leave. */
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    img {
      flex: 1 1 0;
      min-height: 96px;
      object-fit: contain;
    }
    p {
      margin: 0 0 var(--space-4);
      text-align: center;
    }
  `,
})
export class RetryPanel {
  readonly label = input('');
  readonly note = input<string>();
  readonly reconnected = output();
  protected readonly busy = signal(false);
  private readonly cloud = inject(CloudConnection);
  private readonly injector = inject(Injector);
  /**
   * True from the request for an event until it is emitted. A successful ping and whenOnline may
   * both report the same return, and the parent should then hear of it once.
   */
  private isEmitting = false;
  private readonly say = inject(Say);

  constructor() {
    setModalLabel(() => this.say.translate('RetryPanel.away'));
    whenOnline(() => this.emitReconnected());
  }

  protected async reconnect() {
    // One ping at a time: further taps are ignored until the answer is there.
    if (this.busy()) return;
    this.busy.set(true);
    const status = await this.cloud.ping();
    this.busy.set(false);
    if (status === 'online') this.emitReconnected();
  }

  /** Deferred: pages that react to the connection themselves have removed this panel by then. */
  private emitReconnected() {
    if (this.isEmitting) return;
    this.isEmitting = true;
    const emit = () => {
      // Reset before emitting, so that a later loss and return of the connection is reported
      // again.
      this.isEmitting = false;
      this.reconnected.emit();
    };
    // The injector is passed because this runs after construction, outside an injection context.
    afterNextRender({ read: emit }, { injector: this.injector });
  }
}
