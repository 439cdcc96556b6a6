/*
 * Searches for homes and offers a button for each result, whose form depends on two sets of home
 * ids. An answer passes through showResults, which replaces the shown homes but only adds to the
 * sets. A sent request adds its home to the second set too, so the row changes without another
 * search. The same set tells joinRequest which requests are already known.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { personAddOutline, searchOutline } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { createOnce } from '../core/records/create-once';
import { Home } from '../core/model/home';
import { latestOnly } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { HomeSearch } from '../core/rest/homes.calls';
import { Field } from '../ui/field';
import { Form } from '../ui/form';
import { MarkedText } from '../ui/marked-text';
import { ModalHeader } from '../ui/modal-header';

/** Finds homes by one of their users, and asks the prime user for access. */
@Component({
  selector: 'page-join-home-search',
  imports: [
    Field,
    Form,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    MarkedText,
    ModalHeader,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'JoinHomeSearchPage.title' | translate" />
    <ion-content class="narrow">
      <ui-form
        [submitLabel]="'JoinHomeSearchPage.search' | translate"
        [canSubmit]="!!query()"
        (submitted)="search()"
      >
        <p class="group-heading">{{ 'JoinHomeSearchPage.joinRequest' | translate }}</p>
        <ui-field
          enterKeyHint="go"
          inputMode="email"
          [icon]="searchIcon"
          [label]="'JoinHomeSearchPage.placeholder' | translate"
          [(value)]="query"
        />
      </ui-form>
      @if (homes(); as homes) {
        <p role="status">
          <ui-marked-text [text]="resultText()" />
        </p>
        @if (homes.length) {
          <ion-list>
            @for (home of homes; track home._id) {
              <ion-item>
                <span class="name">{{ home.display_name }}</span>
                @if (joinedHomeIds().has(home._id)) {
                  <ion-button slot="end" color="light" size="default" disabled>{{
                    'JoinHomeSearchPage.joined' | translate
                  }}</ion-button>
                } @else if (requestedHomeIds().has(home._id)) {
                  <ion-button slot="end" color="light" size="default" disabled>
                    {{ 'JoinHomeSearchPage.requestSent' | translate }}
                  </ion-button>
                } @else {
                  <ion-button
                    slot="end"
                    color="light"
                    size="default"
                    [disabled]="joinRequest.busy()"
                    (click)="sendJoinRequest(home)"
                  >
                    <ion-icon slot="start" aria-hidden="true" [icon]="personAddIcon" />
                    {{ 'JoinHomeSearchPage.request' | translate }}
                  </ion-button>
                }
              </ion-item>
            }
          </ion-list>
        }
      }
    </ion-content>
  `,
  styles: `
    .name {
      min-width: 0;
      overflow-wrap: anywhere;
    }
    ion-item ion-button {
      min-height: var(--touch);
      margin-inline: var(--space-3) 0;
    }
  `,
})
export class JoinHomeSearchPage {
  protected readonly personAddIcon = personAddOutline;
  protected readonly searchIcon = searchOutline;
  private readonly say = inject(Say);
  /**
   * Bound both ways to the search field. An empty text disables the submit button.
   */
  protected readonly query = signal('');
  /**
   * Undefined hides the whole result area, while an empty array means that a search found nothing
   * and still shows the result text.
   */
  protected readonly homes = signal<Home[] | undefined>(undefined);
  /**
   * The count serves as an index into the two names: 0 gives foundNone, 1 gives foundOne, and 5 is
   * past the end, so the fallback foundMore applies. Missing homes count as 0, but the template
   * shows no text then.
   */
  protected readonly resultText = computed(() => {
    const count = this.homes()?.length ?? 0;
    const text = (['foundNone', 'foundOne'] as const)[count] ?? 'foundMore';
    return this.say.translate(`JoinHomeSearchPage.${text}`, { count });
  });
  /** Ids of homes, collected over all searches. */
  protected readonly joinedHomeIds = signal<ReadonlySet<string>>(new Set());
  /**
   * The template looks in the joined set first, so a home that is in both sets appears as joined.
   */
  protected readonly requestedHomeIds = signal<ReadonlySet<string>>(new Set());
  /** Identified by the home's id, as there is one request for each home. */
  protected readonly joinRequest = createOnce<Pick<Home, '_id'>>(
    () => [...this.requestedHomeIds()].map((_id) => ({ _id })),
    (cloud, ok, err) =>
      cloud.getSearchHome(
        this.query(),
        ({ joine_request_data }) => ok(joine_request_data.map(({ home: _id }) => ({ _id }))),
        err,
      ),
  );
  private readonly latestOnly = latestOnly();
  private readonly ds = inject(DataService);

  protected search() {
    // One callback takes both outcomes. The error handler calls it without an argument on purpose:
    // if it were passed directly, the failure object would arrive as if it were an answer.
    const onAnswer = this.latestOnly((answer?: HomeSearch) => this.showResults(answer));
    this.ds.getSearchHome(this.query(), onAnswer, () => onAnswer());
  }

  /**
   * All request buttons share one joinRequest, so while one request is under way, the buttons of
   * the other homes are disabled too. The home's id is reported as the id of the new record,
   * whatever the response contains.
   */
  protected sendJoinRequest({ _id }: Home) {
    this.joinRequest.send(
      { _id },
      (ok, err) => this.ds.postJoinRequest({ home: _id }, () => ok(_id), err),
      () => {
        // Builds a new set because a signal compares by identity; adding to the existing set would
        // not update the rows.
        this.requestedHomeIds.update((ids) => new Set([...ids, _id]));
        this.say.alert('JoinHomeSearchPage.reqSend', 'JoinHomeSearchPage.prime');
      },
    );
  }

  private showResults(answer?: HomeSearch) {
    // Runs before the check below, so a failed search clears the earlier results instead of
    // leaving them under a new query. The id sets keep their content in that case.
    this.homes.set(answer?.home_data);
    if (!answer) return;
    const { own_or_joined_home, joine_request_data } = answer;
    // Merges instead of replacing: with a known and b and a in the answer, the set becomes a and
    // b. What earlier searches found out about a home is kept.
    this.joinedHomeIds.update(
      (ids) => new Set([...ids, ...own_or_joined_home.map(({ _id }) => _id)]),
    );
    // Here home is the id itself, whereas the joined homes above are records with an _id.
    this.requestedHomeIds.update(
      (ids) => new Set([...ids, ...joine_request_data.map(({ home }) => home)]),
    );
  }
}
