import { inject, linkedSignal, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { hasResponse } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { LocalService } from '../core/storage/local.service';

interface FailedReport {
  text: string;
  /** Whether the response was lost, so that the report may have arrived. */
  mayHaveArrived: boolean;
}

/** Sends reports; keeps a failed one until the user sends it again. */
@Service()
export class Reports {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService).endedCount;

  readonly failedReport = linkedSignal({
    source: this.session,
    computation: (): FailedReport | undefined => undefined,
  });

  send(user_comment: string) {
    const { name, email, phone: mobile } = this.local.getUser();
    const session = this.session();
    this.failedReport.set(undefined);
    this.ds.postSendFeedback(
      { name, email, mobile, user_comment },
      () => this.say.toast('FeedbackPage.thanks'),
      (failure) => {
        console.info('The report failed', failure);
        // Not for the next user after a sign-out.
        if (session === this.session())
          this.failedReport.set({ text: user_comment, mayHaveArrived: !hasResponse(failure) });
      },
    );
  }
}
