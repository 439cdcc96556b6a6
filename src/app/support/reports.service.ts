import { inject, linkedSignal, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { LocalService } from '../core/storage/local.service';

/** Sends what users report, and keeps a report that did not arrive until they send it again. */
@Service()
export class Reports {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService).ended;

  readonly unsent = linkedSignal({ source: this.session, computation: () => '' });

  send(user_comment: string) {
    const { name, email, phone: mobile } = this.local.getUser();
    const session = this.session();
    this.unsent.set('');
    this.ds.postSendFeedback(
      { name, email, mobile, user_comment },
      () => this.say.toast('FeedbackPage.thanks'),
      (failure) => {
        console.info('The report was not sent', failure);
        // The next user is not shown it.
        if (session === this.session()) this.unsent.set(user_comment);
      },
    );
  }
}
