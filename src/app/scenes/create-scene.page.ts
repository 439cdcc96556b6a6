import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { SceneRecord } from '../core/model/scene';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { LettersOnly } from '../ui/letters-only';
import { TimeAndDays } from '../ui/time-and-days';

declare module '../core/pages/page-records' {
  interface PageRecords {
    CreateScenePage: {
      /** The tab's own list, to which the new record comes. */
      all_scenes: SceneRecord[];
      _for?: 'Scene' | 'Routine';
    };
  }
}

const suggestions = {
  Routine: ['New Routine', 'Good Morning', 'My Day', 'My Evening Scene', 'Good Night'],
  Scene: ['New Scene', 'Party Scene', 'Movie Scene', "I'm Home!", 'My Scene'],
};

/** The first step of a new scene or routine: its name, and when a routine runs. */
@Component({
  selector: 'page-create-scene',
  imports: [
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
    @let isRoutine = kind() === 'Routine';
    <ui-form-page
      [title]="('CreateScenePage.new' | translate) + ' ' + kind()"
      [action]="'CreateScenePage.next' | translate"
      [ready]="isComplete()"
      (send)="goToRoomList()"
    >
      <ion-list>
        <ion-list-header
          >{{ 'CreateScenePage.newCreate' | translate }} {{ kind() }}</ion-list-header
        >
        <ui-field
          lettersOnly
          capitals="words"
          enter="done"
          [label]="'CreateScenePage.name' | translate"
          [(value)]="name"
        />
      </ion-list>
      <div role="group" [attr.aria-label]="'CreateScenePage.suggestions' | translate">
        <p class="quiet">{{ 'CreateScenePage.suggestions' | translate }}:</p>
        @for (suggestion of suggestions[kind()]; track suggestion) {
          <ion-button fill="outline" color="medium" (click)="name.set(suggestion)">{{
            suggestion
          }}</ion-button>
        }
      </div>
      @if (isRoutine) {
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
  private readonly visit = visitOf('CreateScenePage');
  protected readonly kind = computed(() => this.visit()?._for ?? 'Scene');
  protected readonly suggestions = suggestions;
  protected readonly name = signal('');
  /** "07:05", or nothing yet. */
  protected readonly time = signal('');
  protected readonly days = signal<readonly number[]>([1, 2, 3, 4, 5]);
  protected readonly isComplete = computed(
    () => !!this.name() && (this.kind() === 'Scene' || !!this.time()),
  );

  private readonly events = inject(EventsService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  ionViewDidLeave = () => this.events.publish('updateScenes', 'scenes');

  protected goToRoomList() {
    const visit = this.visit();
    if (!visit) return;
    const isRoutine = this.kind() === 'Routine';
    const days = [...this.days()];
    if (isRoutine && !days.length) return this.say.alert('CreateScenePage.daysMandatory');
    void this.navCtrl.push('RoomListPage', {
      for: isRoutine ? this.time() : 'unscheduled',
      scene_name: this.name(),
      days,
      all_scenes: visit.all_scenes,
      isRoutine,
    });
  }
}
