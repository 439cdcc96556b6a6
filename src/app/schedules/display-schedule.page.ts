/*
 * Shows an appliance's schedules as a list, one row per schedule, and lets the user pause one,
 * open one or create one. `target` supplies the appliance, its kind and the loaded list; `rows`
 * joins these with the toggles that are still pending and prepares what the template prints. A
 * toggle goes through `setActive`, which sends the new state and, once accepted, writes it into
 * the same list that `rows` reads. The list is loaded when the page is entered and again after the
 * timer modal closes.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { levelToPercent } from '../core/utils/colours';
import { splitTimeOfDay, formatTimeOfDay } from '../core/language/localized-time';
import { ScheduleRecord } from '../core/model/schedule';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { pageParams } from '../core/pages/page-params';
import { optimisticChoice } from '../core/records/optimistic-choice';
import { FloatingButton } from '../ui/floating-button';
import { EmptyState } from '../ui/empty-state';
import { LightDot } from '../ui/light-dot';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Sentence } from '../ui/sentence';
import { scheduleSentence } from './schedule-sentence';
import { SchedulePageParams, scheduleTarget } from './schedule-target';
import { SchedulesModals } from './schedules.modals';

/**
 * Declaration merging: adds this page's parameters to the shared `PageParams` interface, under the
 * same name that is passed to `pageParams` and `scheduleTarget` below. A rename has to touch all
 * of these.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    DisplaySchedulePage: SchedulePageParams;
  }
}

/** Lists the schedules of an appliance. */
@Component({
  selector: 'page-display-schedule',
  imports: [
    FloatingButton,
    EmptyState,
    IonContent,
    IonItem,
    IonList,
    IonToggle,
    LightDot,
    PageHeader,
    DataStatusRow,
    Sentence,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DisplaySchedulePage.title' | translate" />
    <ion-content>
      @let schedules = target.schedules();
      @if (schedules?.status() === 'loaded' && !rows().length) {
        <ui-empty-state [heading]="'DisplaySchedulePage.noSchedule' | translate">
          {{ 'DisplaySchedulePage.createSchedule' | translate }}
        </ui-empty-state>
      } @else {
        <ion-list>
          @for (row of rows(); track row.schedule._id) {
            @let schedule = row.schedule;
            <ion-item [class.paused]="!schedule.isActive">
              <button type="button" (click)="goToScheduleDetails(schedule)">
                <bdi class="time"
                  >{{ row.clock.before }} <b>{{ row.clock.digits }}</b> {{ row.clock.after }}</bdi
                >
                <span class="words">
                  <span>
                    @if (row.name) {
                      {{ 'DisplaySchedulePage.of' | translate: row }}
                    }
                    <ui-sentence [text]="row.sentence" [paused]="!schedule.isActive" />
                  </span>
                  @if (row.light; as light) {
                    <ui-light-dot [colour]="light.colour" [whiteLevel]="light.white ?? 0" />
                  }
                </span>
              </button>
              <ion-toggle
                slot="end"
                [attr.aria-label]="row.time"
                [checked]="schedule.isActive"
                (ionChange)="setActive(schedule._id, $event.detail.checked)"
              />
            </ion-item>
          }
          @if (schedules) {
            <ui-data-status-row [data]="schedules" />
          }
        </ion-list>
      }
      <ui-floating-button
        slot="fixed"
        [label]="'CreateSchedulePage.title' | translate"
        (click)="goToCreateSchedule()"
      />
    </ion-content>
  `,
  styles: `
    ion-item {
      --inner-padding-top: 0;
      --inner-padding-bottom: 0;
    }
    button {
      flex: 1;
      min-width: 0;
      padding: 14px 0;
      background: none;
      font: var(--type-body);
      color: var(--text-quiet);
      text-align: start;
    }
    .time {
      display: block;
    }
    b {
      font: var(--type-number);
      color: var(--text);
    }
    .words {
      display: flex;
      align-items: center;
      column-gap: 4px;
      font-size: 15px;
    }
    .paused {
      button,
      b {
        color: var(--text-disabled);
      }
    }
  `,
})
export class DisplaySchedulePage {
  private readonly params = pageParams('DisplaySchedulePage');
  private readonly modals = inject(SchedulesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  protected readonly target = scheduleTarget('DisplaySchedulePage', this.params);
  /**
   * Recomputed when the list, the appliance or a pending toggle changes. It may refer to
   * `setActive`, which is initialised further down, because a computed runs on its first read and
   * not while the fields are set up. Without a loaded value the result is an empty array, so the
   * template also checks for the status 'loaded' before it shows the empty state.
   */
  protected readonly rows = computed(() => {
    const { name = '', dimming_steps } = this.target.appliance();
    return (this.target.schedules()?.value() ?? []).map((stored) => {
      // A copy, so that the stored record stays as loaded. The pending choice wins over the stored
      // one: with `true` stored and `false` pending the row already looks paused. `??` matters
      // here, since `||` would skip a pending `false`.
      const schedule = {
        ...stored,
        isActive: this.setActive.pending(stored._id) ?? stored.isActive,
      };
      // A schedule may come without `args`; all three values are then undefined and the row gets
      // no light dot.
      const { act_type, color_value, brightness_value } = schedule.args ?? {};
      const time = formatTimeOfDay(schedule.hour, schedule.mins);
      // The parts let the template set the digits in bold between what precedes and follows them,
      // while the undivided `time` serves as the toggle's label.
      const clock = splitTimeOfDay(time);
      // Picks the dot by action type. A colour schedule gives its colour with white 0, a
      // brightness schedule gives no colour and its level as a percentage. For another type, or
      // none (the key is then the text 'undefined'), the lookup finds nothing and the template
      // leaves the dot out.
      const light = {
        color: { colour: color_value, white: 0 },
        brightness: { colour: null, white: levelToPercent(brightness_value) },
      }[String(act_type)];
      const sentence = scheduleSentence(
        schedule,
        this.target.kind(),
        dimming_steps,
        this.say.translate,
      );
      return { schedule, time, clock, name, sentence, light };
    });
  });
  /** Pauses or resumes a schedule. */
  protected readonly setActive = optimisticChoice<boolean>(
    { load: (onEnd) => this.target.schedules()!.load(onEnd) },
    {
      // The id that the template passes to `setActive` arrives here as `scheduleId`; `ok` and
      // `err` report the outcome back to the optimistic choice.
      send: (cloud, scheduleId, isActive, ok, err) =>
        cloud.postTriggerActiveSchedule({ scheduleId, isActive }, ok, err),
      // Puts the accepted state into the loaded list, which is where `rows` looks when no choice
      // is pending. Without this the row would fall back to the old state until the next load.
      onAccepted: (id, isActive) => this.target.schedules()?.change(id, { isActive }),
    },
  );

  constructor() {
    onPageEnter(() => this.target.schedules()?.load());
  }

  /**
   * Expects the page parameters to be present, as a row can only be tapped once its schedules were
   * found. They are passed on together with the schedule's id, so the next page can find the same
   * appliance.
   */
  protected goToScheduleDetails({ _id: id }: ScheduleRecord) {
    const params = this.params()!;
    const page = params.type === 'ir' ? 'ScheduleDetailsPage_X' : 'ScheduleDetailsPage';
    void this.navCtrl.push(page, { ...params, id });
  }

  /**
   * Infrared appliances get a modal on top of this page, the others a page of their own. Without
   * parameters nothing happens.
   */
  protected async goToCreateSchedule() {
    const params = this.params();
    if (!params) return;
    if (params.type !== 'ir') return void this.navCtrl.push('CreateSchedulePage', params);
    await this.modals.createTimer({ target: this.target });
    // The modal's result is not looked at, so the list is loaded again even if no timer was
    // created.
    this.target.schedules()?.load();
  }
}
