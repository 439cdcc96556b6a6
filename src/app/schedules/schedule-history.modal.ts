/*
 * Lists past runs of one schedule or routine, page by page, and explains a run when it is tapped.
 * RunHistory draws the list and calls back for each page and for the time of a run; this component
 * supplies those callbacks, the texts and the outcome label. A tapped run leads to a plain
 * message, or, for one particular failure, to a dialog from which a ticket can be opened.
 */
import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { AlertService } from '../core/dialogs/alert.service';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { TimePipe } from '../core/language/localized-time';
import { Err, Ok } from '../core/model/http-error';
import { ScheduleHistoryEntry } from '../core/model/schedule';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { ModalHeader } from '../ui/modal-header';
import { RunHistory } from '../ui/run-history';

/** Lists the runs of a schedule or routine with their outcomes. */
@Component({
  selector: 'page-schedule-history',
  imports: [IonContent, ModalHeader, RunHistory, TimePipe, TranslatePipe],
  template: `
    @let texts = is_routine() ? routineTexts : scheduleTexts;
    <ui-modal-header [title]="texts.title | translate" />
    <ion-content class="narrow">
      <ui-run-history
        [heading]="texts.head | translate"
        [description]="texts.text | translate"
        [loadPage]="loadPage"
        [timeOf]="timeOf"
        (runTapped)="showOutcome($event)"
      >
        <ng-template let-run>
          <div class="line">
            @if (is_routine()) {
              <span class="who">{{ run.switch_appliance_id?.name }}</span>
            }
            <time
              ><bdi>{{ run.action_time | time: 'time' }}</bdi></time
            >
          </div>
          @let outcome = outcomeOf(run);
          <b slot="end" [class]="outcome">{{ outcomes[outcome] | translate }}</b>
        </ng-template>
      </ui-run-history>
    </ion-content>
  `,
  styles: `
    /* A time that does not fit beside the name wraps below it. */
    .line {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      min-width: 0;
    }
    .who {
      flex: 1;
      max-width: 100%;
      overflow-wrap: break-word;
    }
    time {
      box-sizing: border-box;
      min-width: 4.75em;
      padding-inline-end: var(--space-1);
      color: var(--text-quiet);
    }
    .on {
      color: var(--surface-lit);
    }
    .off {
      font-weight: 400;
      color: var(--text-quiet);
    }
    .failed {
      color: var(--danger);
    }
  `,
})
export class ScheduleHistoryPage {
  readonly id = input.required<string>();
  /**
   * Selects the texts, adds the appliance's name to each line and is passed along with the history
   * request. Callers that leave it out get the view for a schedule.
   */
  readonly is_routine = input(false);

  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly alerts = inject(AlertService);
  private readonly close = modalCloser();

  /**
   * This and loadPage are handed over as values and called from outside the class. As arrow
   * functions they keep their `this`, which loadPage needs for the service and the inputs.
   */
  protected readonly timeOf = (run: ScheduleHistoryEntry) => run.action_time;
  /**
   * The id and the routine flag are read when a page is requested, not when the field is created;
   * a required input has no value yet at that point and reading it would throw.
   */
  protected readonly loadPage = (
    limit: number,
    offset: number,
    ok: Ok<ScheduleHistoryEntry[]>,
    err: Err,
    loader: boolean,
  ) => this.ds.getScheduleHistory(this.id(), limit, offset, this.is_routine(), ok, err, loader);

  protected readonly routineTexts = {
    title: 'ScheduleHistoryPage.routineTitle',
    head: 'ScheduleHistoryPage.routineHead',
    text: 'ScheduleHistoryPage.routineText',
  };
  protected readonly scheduleTexts = {
    title: 'ScheduleHistoryPage.title',
    head: 'ScheduleHistoryPage.head',
    text: 'ScheduleHistoryPage.text',
  };
  /**
   * The keys must match the results of outcomeOf and the class names in the styles, since the
   * template uses the same word for the label and for the colour.
   */
  protected readonly outcomes = {
    on: 'ScheduleHistoryPage.on',
    off: 'ScheduleHistoryPage.off',
    failed: 'ScheduleHistoryPage.failed',
  };

  /**
   * Failure is tested first, so a failed run shows as "failed" whatever its action was; on and off
   * are told apart only for runs that succeeded.
   */
  protected outcomeOf({ success, action }: ScheduleHistoryEntry) {
    if (!success) return 'failed';
    return action ? 'on' : 'off';
  }

  /**
   * A successful run gets a fixed message and a failed one shows its reason. Only the exact text
   * 'Internal Server Error' brings up the dialog with a report button, so a reason with different
   * spelling or case gets the simple alert. A missing reason becomes an empty text.
   */
  protected showOutcome({ success, fail_reason = '' }: ScheduleHistoryEntry) {
    if (success) return this.say.alert('ScheduleHistoryPage.success', 'ScheduleHistoryPage.done');
    const head = 'ScheduleHistoryPage.failReason';
    if (fail_reason !== 'Internal Server Error') return this.say.alert(head, fail_reason);
    // The heading and the button labels are translated here before they are handed over, while the
    // reason is passed on as it was received.
    void this.alerts.showConfirmWithCustomButtons(this.say.translate(head), fail_reason, [
      {
        text: this.say.translate('ScheduleHistoryPage.report'),
        // The handler discards the promise, so it returns undefined at once and does not wait for
        // the modal to close.
        handler: () => void this.openTicketPage(),
      },
      { text: this.say.translate('common.okay'), role: 'cancel' },
    ]);
  }

  /** Closes first: the ticket page would open behind this modal. */
  private async openTicketPage() {
    // The await keeps the order: the push starts only once closing has finished, and is not
    // reached if closing fails. The ticket's title is a fixed English text, unlike the translated
    // labels of the dialog.
    await this.close();
    void this.navCtrl.push('CreateTicketPage', {
      issueType: 'software',
      issueTitle: 'Schedule/Routine was not executed',
    });
  }
}
