/*
 * Shows a menu that leads to the surveys or asks for a problem report in a dialog. Reports sends
 * the text and remembers a report that failed; while there is one, the menu has a third row that
 * opens the same dialog with the old text.
 */
import { Component, computed, inject } from '@angular/core';
import { alertCircleOutline, bugOutline, chatboxEllipsesOutline } from 'ionicons/icons';
import { promptDialog } from '../core/dialogs/prompt-dialog';
import { Say } from '../core/dialogs/say.service';
import { NavService } from '../core/pages/nav.service';
import { MenuPage, MenuRow } from '../ui/menu-page';
import { Reports } from './reports.service';

@Component({
  selector: 'page-feedback',
  imports: [MenuPage],
  template: `<ui-menu-page title="FeedbackPage.feedBack" [rows]="rows()" />`,
})
export class FeedbackPage {
  private readonly navCtrl = inject(NavService);
  private readonly prompt = promptDialog();
  private readonly reports = inject(Reports);
  private readonly say = inject(Say);

  protected readonly rows = computed((): MenuRow[] => [
    {
      label: 'FeedbackPage.feedBack',
      icon: chatboxEllipsesOutline,
      action: () => this.goToSurvey(),
    },
    {
      label: 'FeedbackPage.report',
      icon: bugOutline,
      opens: 'action',
      action: () => this.feedbackAlert(),
    },
    ...this.failedRow(),
  ]);

  /**
   * Returns a list of one row or none, so that it can be spread into the menu.
   */
  private failedRow(): MenuRow[] {
    const report = this.reports.failedReport();
    if (!report) return [];
    // The label tells a report that may have reached the cloud from one to send again.
    const label = report.mayHaveArrived ? 'FeedbackPage.mayBeMissing' : 'FeedbackPage.sendAgain';
    const action = () => this.feedbackAlert();
    return [{ label, icon: alertCircleOutline, opens: 'action', action }];
  }

  private goToSurvey = () => this.navCtrl.push('SurveyFormListPage');

  /** Asks for a report; starts with the text of one that failed. */
  private async feedbackAlert() {
    // Also applies to the ordinary report row, so a failed text is offered whichever row is
    // tapped.
    const value = this.reports.failedReport()?.text ?? '';
    const placeholder = this.say.translate('FeedbackPage.example');
    const text = 'FeedbackPage.reportIssue';
    const attributes = { 'aria-label': this.say.translate(text) };
    const answer = await this.prompt<{ feedback: string }>(
      { head: 'FeedbackPage.feedBack', text, ok: 'common.submit' },
      [{ name: 'feedback', placeholder, value, attributes }],
    );
    if (!answer) return;
    const { feedback } = answer.values;
    // Blanks alone are refused, but a real text is sent untrimmed.
    if (feedback.trim()) this.reports.send(feedback);
    else this.say.toast('FeedbackPage.messageError');
  }
}
