import { afterNextRender, Component, inject, Injector, input, output, signal } from '@angular/core';
import { whenOnline } from '../core/pages/when-online';
import { CloudConnection } from '../core/rest/cloud-connection';
import { ActionButton } from './action-button';

/**
 * Says that the cloud is away and looks for it on a tap. `reached` tells a page that shows this still
 * when the cloud is back, however it was found. What stands in the control comes beside the button.
 */
@Component({
  selector: 'ui-retry-panel',
  imports: [ActionButton],
  template: `
    <img class="drawing" src="assets/img/offline.svg" width="358" height="400" alt="" />
    <div class="buttons">
      <ui-action-button [label]="label()" [busy]="busy()" (click)="lookForCloud()" />
      <ng-content />
    </div>
    @if (note(); as note) {
      <p class="quiet">{{ note }}</p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 100%;
    }
    img {
      flex: 1 1 auto;
      min-height: 0;
      object-fit: contain;
    }
    .buttons {
      display: grid;
      grid-auto-columns: minmax(0, 1fr);
      grid-auto-flow: column;
      gap: var(--gap-tiles);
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
  readonly reached = output();
  protected readonly busy = signal(false);
  private readonly cloud = inject(CloudConnection);
  private readonly injector = inject(Injector);
  private telling = false;

  constructor() {
    whenOnline(() => this.tell());
  }

  protected async lookForCloud() {
    if (this.busy()) return;
    this.busy.set(true);
    const status = await this.cloud.look();
    this.busy.set(false);
    if (status === 'online') this.tell();
  }

  /** Pages that hear of it themselves have gone on by then. */
  private tell() {
    if (this.telling) return;
    this.telling = true;
    const tell = () => {
      this.telling = false;
      this.reached.emit();
    };
    afterNextRender({ read: tell }, { injector: this.injector });
  }
}
