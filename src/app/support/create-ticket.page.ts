import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { createOnce } from '../core/homes/create-once';
import { homeRecords } from '../core/homes/home-records';
import { Ticket } from '../core/model/support';
import { pageCloser } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { PageHeader } from '../ui/page-header';
import { pickFromActionSheet } from '../ui/prompts/pick-from-action-sheet';
import { Row } from '../ui/row';
import { TextArea } from '../ui/text-area';
import { Complaint, faultOf, isCustom, longestDescription, ticketOf } from './complaint';
import { IssueTable, IssueType, issueTypes, otherTitle, titleText } from './issue-table';
import { Tickets } from './tickets.service';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** What the ticket is about, as far as that is known. */
    CreateTicketPage: { issueType?: IssueType; issueTitle?: string } | undefined;
  }
}

const textOf = (type: IssueType) => `IssueTable.${type}`;

@Component({
  selector: 'page-create-ticket',
  imports: [
    ActionButton,
    Field,
    IonContent,
    IonList,
    IonListHeader,
    IonSpinner,
    PageHeader,
    Row,
    TextArea,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      [title]="'CreateTicketPage.title' | translate"
      backTo="/app/settings/TicketsListPage"
    />
    <ion-content class="narrow">
      @let now = complaint();
      <ion-list>
        <ion-list-header>{{ 'CreateTicketPage.new' | translate }}</ion-list-header>
        <ui-row
          opens="action"
          [label]="'CreateTicketPage.issueType' | translate"
          [value]="(now.type ? textOf(now.type) : 'common.select') | translate"
          (click)="chooseType()"
        />
        @if (now.type === 'hardware') {
          <ui-row
            opens="action"
            [label]="'CreateTicketPage.device' | translate"
            [value]="deviceName() || ('common.select' | translate)"
            (click)="chooseDevice()"
          >
            @if (devices.status() === 'loading') {
              <ion-spinner
                slot="end"
                name="dots"
                role="img"
                [attr.aria-label]="'common.loading' | translate"
              />
            }
          </ui-row>
        }
        @if (now.type && now.type !== 'other') {
          <ui-row
            opens="action"
            [label]="'CreateTicketPage.issue' | translate"
            [value]="(now.title ? titleText(now.title) : 'common.select') | translate"
            (click)="chooseTitle()"
          />
        }
        @if (isNamed()) {
          <ui-field
            autocapitalize="sentences"
            enterKeyHint="done"
            [label]="'CreateTicketPage.issueTitle' | translate"
            [readonly]="!isCustom()"
            [value]="shownTitle()"
            (valueChange)="change({ customTitle: $event })"
          />
          <ui-text-area
            [label]="'CreateTicketPage.description' | translate"
            [maxLength]="longest"
            [value]="now.description"
            (valueChange)="change({ description: $event })"
          />
        }
      </ion-list>
      @if (isNamed()) {
        <ui-action-button
          [label]="'common.submit' | translate"
          [busy]="creation.busy()"
          (click)="submit()"
        />
      }
    </ion-content>
  `,
})
export class CreateTicketPage {
  protected readonly longest = longestDescription;
  protected readonly complaint = signal<Complaint>(untouched());
  protected readonly deviceName = signal('');
  protected readonly textOf = textOf;
  protected readonly titleText = titleText;
  protected readonly isCustom = computed(() => isCustom(this.complaint()));
  protected readonly shownTitle = computed(() => {
    const { title, customTitle } = this.complaint();
    if (this.isCustom() && customTitle !== undefined) return customTitle;
    return title === 'other' ? '' : this.say.translate(titleText(title));
  });
  protected readonly isNamed = computed(() => {
    const { type, title } = this.complaint();
    return type === 'other' || !!(type && title);
  });
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly pick = pickFromActionSheet({ cancel: false });
  /** Many devices leave nothing of the page to tap on. */
  private readonly pickOfMany = pickFromActionSheet();
  private readonly leave = pageCloser('CreateTicketPage', 'TicketsListPage');
  private readonly tickets = inject(Tickets);
  protected readonly creation = createOnce<Ticket>(this.tickets.list.value, (cloud, ok, err) =>
    // One that is resolved was about an earlier time.
    cloud.getAllTickets((all) => ok(all.filter(({ status }) => status !== 'completed')), err),
  );

  protected readonly devices = homeRecords(['devices'], 60_000).devices;

  constructor() {
    onPageEnter(() => {
      const given = this.navCtrl.takeParams('CreateTicketPage');
      if (!given) return;
      const { issueType: type = '', issueTitle: title = '' } = given;
      this.complaint.set({ ...untouched(), type, title });
      this.deviceName.set('');
    });
  }

  protected change = (change: Partial<Complaint>) =>
    this.complaint.update((now) => ({ ...now, ...change }));

  protected async chooseType() {
    const choices = issueTypes.map((type) => ({
      label: this.say.translate(textOf(type)),
      value: type,
    }));
    const type = await this.pick(choices, this.say.translate('CreateTicketPage.issueType'));
    if (!type) return;
    const title = type === 'other' ? otherTitle : '';
    this.change({ type, title, customTitle: undefined });
  }

  protected async chooseTitle() {
    const { type } = this.complaint();
    if (!type) return;
    const choices = IssueTable[type].map(({ title, text }) => ({
      label: this.say.translate(text),
      value: title,
    }));
    const title = await this.pick(choices, this.say.translate('CreateTicketPage.issueTitle'));
    if (title) this.change({ title });
  }

  protected async chooseDevice() {
    if (this.devices.status() === 'failed') return this.devices.load();
    const { rooms = [], other_devices = [] } = this.devices.value() ?? {};
    const placed = [...rooms, { room_name: '', devices: other_devices }];
    const choices = placed.flatMap(({ room_name, devices = [] }) =>
      devices.map((device) => {
        const name = device.device_name ?? '';
        const placed = { device: name, room: room_name };
        const label = room_name ? this.say.translate('CreateTicketPage.inRoom', placed) : name;
        return { label, value: device };
      }),
    );
    const device = await this.pickOfMany(choices, this.say.translate('CreateTicketPage.devices'));
    if (!device) return;
    this.change({ device });
    this.deviceName.set(choices.find(({ value }) => value === device)?.label ?? '');
  }

  protected submit() {
    const fault = faultOf(this.complaint());
    if (fault) return this.say.toast(fault, { longest: longestDescription });
    const ticket = ticketOf(this.complaint());
    const { title, ticket_type, customer_comments } = ticket;
    this.creation.send(
      { title, ticket_type, customer_comments },
      (ok, err) => this.ds.postCreateTicket(ticket, ({ _id }) => ok(_id), err),
      (_id) => {
        this.tickets.add({ ...ticket, _id });
        this.say.toast('CreateTicketPage.success');
        return this.leave();
      },
      (failure) => console.info('The ticket was not registered', failure),
    );
  }
}

function untouched(): Complaint {
  return { type: '', title: '', description: '' };
}
