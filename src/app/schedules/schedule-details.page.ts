/*
 * Shows one schedule from the list of its appliance and offers to edit it, open its history or
 * delete it. The page parameters lead to a target, which supplies the appliance, its kind and the
 * list; the record is then looked up there by id. The computed values follow that record, so the
 * rows change with the list. Editing hands the same parameters to the next page, while deleting
 * asks first, sends the request and then updates the list or loads it again.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { colourName, levelToPercent } from '../core/utils/colours';
import { tolvanesTimeToString } from '../core/utils/time';
import { shownListRecord } from '../core/homes/record-list';
import { ScheduleRecord } from '../core/model/schedule';
import { NavService } from '../core/pages/nav.service';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { climateModeLabel } from '../ui/climate-control';
import { HomeTimeZone } from '../ui/home-time-zone';
import { LightDot } from '../ui/light-dot';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { daysText, dimmerStepOf, isTurnedOn } from './schedule-sentence';
import { SchedulePageParams, scheduleTarget } from './schedule-target';
import { SchedulesModals } from './schedules.modals';

/**
 * Declaration merging adds this page's entry to the shared PageParams type. The id is required on
 * top of the target's own parameters, because the record is looked up by it.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    ScheduleDetailsPage: SchedulePageParams & { id: string };
  }
}

/**
 * Partial makes a lookup possibly undefined, so the template has to supply a fallback for a
 * direction that has no entry here.
 */
const curtainTexts: Partial<Record<string, string>> = {
  cart_up: 'ScheduleForm.curtainOpen',
  cart_down: 'ScheduleForm.curtainClose',
};

/** Shows a schedule; edits and deletes it. */
@Component({
  selector: 'page-schedule-details',
  imports: [
    ActionButton,
    HomeTimeZone,
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    LightDot,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'ScheduleDetailsPage.title' | translate">
      <ion-button class="text" (click)="goToEditSchedule()">{{
        'common.edit' | translate
      }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      @if (schedule(); as schedule) {
        @let type = target.kind();
        @let args = schedule.args;
        <ion-list>
          <ion-list-header>{{ 'ScheduleDetailsPage.detailsTitle' | translate }}</ion-list-header>
          @if (type === 'ir' || args?.act_type === 'switch') {
            <ui-row
              [label]="'ScheduleDetailsPage.action' | translate"
              [value]="(isTurnedOn(schedule) ? 'common.on' : 'common.off') | translate"
            />
          }
          @if (type === 'ir' && schedule.ir_state && args?.temp_set) {
            <ui-row
              [label]="'ScheduleDetailsPage.temperature' | translate"
              [value]="args!.temp_set"
            />
            @if (args!.mode_set; as mode) {
              <ui-row
                [label]="'RealRemotePage.mode' | translate"
                [value]="climateModeLabel(mode) | translate"
              />
            }
          }
          @switch (args?.act_type) {
            @case ('curtain') {
              <ui-row
                [label]="'ScheduleDetailsPage.curtainAction' | translate"
                [value]="curtainTexts[args!.curtain_action!] ?? '' | translate"
              />
            }
            @case ('color') {
              <ui-row
                [label]="'ScheduleDetailsPage.colorAction' | translate"
                [value]="args!.color_value ? (colourName(args!.color_value) | translate) : ''"
              >
                <ui-light-dot slot="end" [colour]="args!.color_value" />
              </ui-row>
            }
            @case ('brightness') {
              <ui-row
                [label]="'ScheduleDetailsPage.brightnessAction' | translate"
                [value]="white()"
              >
                <ui-light-dot slot="end" [whiteLevel]="white() ?? 0" />
              </ui-row>
            }
          }
          @if (schedule.actionType === 'switchAction' && step(); as step) {
            <ui-row [label]="'ScheduleDetailsPage.dimmer' | translate" [value]="step" />
          }
          <ui-row [label]="'ScheduleDetailsPage.time' | translate" [value]="time()" />
          <ui-home-time-zone />
          <ui-row
            [label]="'ScheduleDetailsPage.repeats' | translate"
            [value]="days(schedule.days) || ('ScheduleDetailsPage.none' | translate)"
          />
        </ion-list>
        @if (type !== 'ir') {
          <ui-action-button
            kind="secondary"
            [label]="'ScheduleDetailsPage.scheduleHistory' | translate"
            (click)="goToHistory(schedule)"
          />
        }
        <ui-action-button
          kind="danger"
          [label]="'ScheduleDetailsPage.delete' | translate"
          (click)="deleteSchedule(schedule)"
        />
      }
    </ion-content>
  `,
  styles: `
    ui-home-time-zone {
      padding: var(--space-2) var(--space-4);
      background: var(--item-bg);
    }
  `,
})
export class ScheduleDetailsPage {
  /**
   * Angular templates reach only members of the class, so the module-level table and the imported
   * functions are exposed as fields.
   */
  protected readonly curtainTexts = curtainTexts;
  protected readonly climateModeLabel = climateModeLabel;
  protected readonly colourName = colourName;
  protected readonly days = daysText;
  private readonly params = pageParams('ScheduleDetailsPage');
  /**
   * Field initialisers run from top to bottom: params must exist before target, and target before
   * schedule. Moving one of them up would pass undefined to the next.
   */
  protected readonly target = scheduleTarget('ScheduleDetailsPage', this.params);
  /**
   * The id is read through a function, so the lookup uses the parameters as they are at that time
   * and copes with their absence. The template draws the list and its buttons only while this
   * yields a record.
   */
  protected readonly schedule = shownListRecord(
    'ScheduleDetailsPage',
    this.target.schedules,
    () => this.params()?.id,
    'Gone.schedule',
  );
  /**
   * Inside the arrow function the bare name means the imported function, not this field, so there
   * is no recursion. The wrapper adds the target's kind, which the template would otherwise have
   * to pass.
   */
  protected readonly isTurnedOn = (schedule: ScheduleRecord) =>
    isTurnedOn(schedule, this.target.kind());
  /**
   * Optional chaining covers both a missing record and a record without args. The template uses
   * the result for the row's text and for the dot, where a missing value falls back to 0.
   */
  protected readonly white = computed(() =>
    levelToPercent(this.schedule()?.args?.brightness_value),
  );
  /**
   * Stays undefined until there is a record. The template also requires the action type
   * 'switchAction' and a truthy step, so a plain switch without a step gets no dimmer row.
   */
  protected readonly step = computed(() => {
    const schedule = this.schedule();
    return schedule && dimmerStepOf(schedule, this.target.appliance().dimming_steps);
  });
  /**
   * Packs the time into one number of the form hhmm: hour 7 and minute 5 give 100 * 7 + 5 = 705.
   * Number() accepts stored texts such as "07" as well as numbers, and without a record both parts
   * count as 0.
   */
  protected readonly time = computed(() => {
    const { hour = 0, mins = 0 } = this.schedule() ?? {};
    return tolvanesTimeToString(100 * Number(hour) + Number(mins));
  });

  /**
   * inject() works only in an injection context, such as these field initialisers; calling it
   * later from a click handler would throw.
   */
  private readonly ds = inject(DataService);
  private readonly modals = inject(SchedulesModals);
  private readonly navCtrl = inject(NavService);
  private readonly confirm = confirmAndSend();

  /**
   * Air conditioners have an edit page of their own, chosen by the type in the parameters. Both
   * pages receive the same parameters, id included, and nothing happens while there are none.
   */
  protected goToEditSchedule() {
    const params = this.params();
    if (params)
      void this.navCtrl.push(
        params.type === 'ir' ? 'EditSchedulePage_X' : 'EditSchedulePage',
        params,
      );
  }

  /**
   * The history modal serves routines as well, so the flag tells it to ask for the runs of a
   * schedule and to use the matching texts.
   */
  protected goToHistory = ({ _id: id }: ScheduleRecord) =>
    void this.modals.openHistory({ id, is_routine: false });

  /**
   * The list is fetched once, before the dialog opens, so both outcomes act on the list that was
   * shown even if the target changes meanwhile. The non-null assertion relies on the delete button
   * being drawn only while a record was found. Only the wording depends on the kind; the request
   * carries just the schedule's id in either case.
   */
  protected deleteSchedule({ _id: scheduleId }: ScheduleRecord) {
    const schedules = this.target.schedules()!;
    const isTimer = this.target.kind() === 'ir';
    void this.confirm(
      {
        head: 'common.areYouSure',
        text: isTimer ? 'ScheduleDetailsPage.deleteTimer' : 'ScheduleDetailsPage.deleteText',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteSchedule({ scheduleId }, ok, err),
      () => schedules.change(scheduleId),
      // After a failure the cloud's state is unknown: the request may have arrived.
      () => schedules.load(),
    );
  }
}
