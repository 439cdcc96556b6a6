/*
 * Shows the airings of a section as a grid of cards and passes the action of a card on to whoever
 * opened the list. Airings to draw and pages to load are separate inputs: the cards come from
 * `airings`, while loading more and refreshing work on `pages`. Opening the details is handled
 * here, with the same set-top box that names the channels.
 */
import { Component, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Airing } from '../../core/model/guide';
import { PagedData } from '../../core/pages/paged-data';
import { onRefreshDue } from '../../core/pages/refresh';
import { ModalHeader } from '../../ui/modal-header';
import { LoadMore } from '../../ui/load-more';
import { airingOpener } from './airing-opener';
import { SetTopBox } from '../set-top-box/set-top-box';
import { GuideSection } from './guide-section';
import { AiringAction, isTooLateFor, isTall, ProgrammeCard } from './programme-card';
import { ProgrammeGrid } from './programme-grid';
import { actionFor } from './programme-reminders';

/** The content of a modal that lists all airings of a section, loading more while scrolling. */
@Component({
  selector: 'guide-list',
  imports: [IonContent, ModalHeader, LoadMore, ProgrammeCard, ProgrammeGrid],
  host: { style: 'display: contents' },
  template: `
    <ui-modal-header [title]="title()" />
    <ion-content>
      <guide-grid>
        @for (airing of airings(); track airing._id) {
          <guide-card
            [action]="actionFor(airing, action(), box())"
            [airing]="airing"
            [key]="airing._id"
            [channel]="box().channelName(airing.channelid)"
            [tall]="isTall(section().type.key)"
            (runAction)="runAction.emit(airing)"
            (showDetails)="open(airing, box())"
          />
        }
      </guide-grid>
      <ui-load-more [data]="pages()" />
    </ion-content>
  `,
  styles: `
    ui-load-more {
      margin-top: var(--space-4);
    }
  `,
})
export class ProgrammeList {
  readonly title = input.required<string>();
  readonly section = input.required<GuideSection>();
  readonly box = input.required<SetTopBox>();
  /**
   * The action wanted for the whole list; `actionFor` settles it for each card from the airing and
   * the box.
   */
  readonly action = input.required<AiringAction>();
  readonly pages = input.required<PagedData<Airing>>();
  /** The loaded airings that are shown. */
  readonly airings = input.required<readonly Airing[]>();
  readonly runAction = output<Airing>();

  protected readonly open = airingOpener();
  protected readonly isTall = isTall;
  protected readonly actionFor = actionFor;

  constructor() {
    // The inputs are read inside the callback because required inputs have no value yet while the
    // constructor runs.
    onRefreshDue(() => {
      const { items, reload } = this.pages();
      // Reloads only if at least one loaded airing has become too late for the action; otherwise
      // the loaded pages stay as they are. This looks at the loaded items, not at `airings`.
      if (items().some(isTooLateFor(this.action()))) reload();
    });
  }
}
