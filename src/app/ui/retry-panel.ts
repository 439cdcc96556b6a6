import { Component, inject, input, output, signal } from '@angular/core';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from './action-button';

/**
 * Says that the cloud is away and looks for it again on a tap; `reached` tells that it was found.
 * What stands in the control comes beside the retry button.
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
  private readonly ds = inject(DataService);

  protected async lookForCloud() {
    if (this.busy()) return;
    this.busy.set(true);
    const status = await this.ds.ping();
    this.busy.set(false);
    if (status === 'online') this.reached.emit();
  }
}
