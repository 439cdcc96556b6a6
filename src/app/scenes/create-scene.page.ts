/*
 * Collects the basics of a new scene or routine and passes them to RoomListPage; nothing is saved
 * here. The page parameter decides which of the two it is, and with it the texts and whether time
 * and days are asked for. The submit button waits for a name and, for a routine, a time, while
 * missing days are reported only on submit.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { leaveWhenHomeChanges } from '../core/homes/leave-when-home-changes';
import { NavService } from '../core/pages/nav.service';
import { pageParams } from '../core/pages/page-params';
import { EnterClosesKeyboard } from '../ui/enter-closes-keyboard';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { LettersOnly } from '../ui/letters-only';
import { TimeAndDays } from '../ui/time-and-days';

/**
 * Adds this page's parameters to the shared PageParams interface, so the compiler can check them
 * by page name.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    CreateScenePage: { _for: SceneKind };
  }
}

export type SceneKind = 'Scene' | 'Routine';

/**
 * Holds translation keys. The template translates a suggestion before putting it into the name, so
 * the name is stored in the user's language and does not change with it later.
 */
const texts = {
  Routine: {
    title: 'CreateScenePage.newRoutine',
    head: 'CreateScenePage.createRoutine',
    suggestions: [
      'CreateScenePage.newRoutine',
      'CreateScenePage.goodMorning',
      'CreateScenePage.myDay',
      'CreateScenePage.myEvening',
      'CreateScenePage.goodNight',
    ],
  },
  Scene: {
    title: 'CreateScenePage.newScene',
    head: 'CreateScenePage.createScene',
    suggestions: [
      'CreateScenePage.newScene',
      'CreateScenePage.party',
      'CreateScenePage.movie',
      'CreateScenePage.home',
      'CreateScenePage.myScene',
    ],
  },
};

/** First step of a new scene or routine: its name and, for a routine, its time and days. */
@Component({
  selector: 'page-create-scene',
  imports: [
    EnterClosesKeyboard,
    Field,
    FormPage,
    IonButton,
    IonList,
    IonListHeader,
    LettersOnly,
    TimeAndDays,
    TranslatePipe,
  ],
  template: `
    <ui-form-page
      [title]="texts().title | translate"
      [submitLabel]="'CreateScenePage.next' | translate"
      [canSubmit]="isComplete()"
      (submitted)="goToRoomList()"
    >
      <ion-list>
        <ion-list-header>{{ texts().head | translate }}</ion-list-header>
        <ui-field
          lettersOnly
          autocapitalize="words"
          enterKeyHint="done"
          enterCloses
          [label]="'CreateScenePage.name' | translate"
          [(value)]="name"
        />
      </ion-list>
      <div role="group" [attr.aria-label]="'CreateScenePage.suggestions' | translate">
        <p class="quiet">{{ 'CreateScenePage.suggestions' | translate }}</p>
        @for (key of texts().suggestions; track key) {
          @let suggestion = key | translate;
          <ion-button fill="outline" color="medium" (click)="name.set(suggestion)">{{
            suggestion
          }}</ion-button>
        }
      </div>
      @if (isRoutine()) {
        <ui-time-and-days
          [label]="'CreateScenePage.tirggerTime' | translate"
          [(time)]="time"
          [(days)]="days"
        />
      }
    </ui-form-page>
  `,
  styles: `
    div {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-2);
      margin-bottom: var(--space-6);
    }
    p {
      width: 100%;
      margin: 0;
    }
    ui-time-and-days {
      --days-top: var(--space-4);
    }
  `,
})
export class CreateScenePage {
  private readonly params = pageParams('CreateScenePage');
  /**
   * Missing parameters count as a scene, so texts has an entry to show in that case too.
   */
  protected readonly isRoutine = computed(() => this.params()?._for === 'Routine');
  /**
   * Inside the function, texts is the constant of this module and not this field, which is reached
   * through this.
   */
  protected readonly texts = computed(() => texts[this.isRoutine() ? 'Routine' : 'Scene']);
  protected readonly name = signal('');
  /** "07:05", or empty. */
  protected readonly time = signal('');
  /**
   * Starts with five days chosen, so a routine lacks days only if the user clears them.
   */
  protected readonly days = signal<readonly number[]>([1, 2, 3, 4, 5]);
  /**
   * With a name but no time, a scene is complete and a routine is not; a time of "07:05" completes
   * it. Days are left out so that goToRoomList can explain what is missing.
   */
  protected readonly isComplete = computed(
    () => !!this.name() && (!this.isRoutine() || !!this.time()),
  );

  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  constructor() {
    leaveWhenHomeChanges('CreateScenePage', this.params);
  }

  protected goToRoomList() {
    // Copies the days, since the signal holds a readonly array and the next page gets a list of
    // its own.
    const days = [...this.days()];
    // Returns before the push, so the user stays here with the entries intact.
    if (this.isRoutine() && !days.length) return this.say.alert('CreateScenePage.daysMandatory');
    // A scene passes an empty start time, but its days still go along with their initial value.
    const startTime = this.isRoutine() ? this.time() : '';
    void this.navCtrl.push('RoomListPage', { changes: { name: this.name(), startTime, days } });
  }
}
