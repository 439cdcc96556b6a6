import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { RoomsDeviceList } from '../core/model/device';
import { Ticket } from '../core/model/support';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { PageHeader } from '../ui/page-header';
import { pickInSheet } from '../ui/ask/pick-in-sheet';
import { Row } from '../ui/row';
import { TextArea } from '../ui/text-area';
import { Complaint, faultOf, longestDescription, ticketOf } from './complaint';
import { IssueTable, IssueType } from './issue-table';

declare module '../core/pages/page-records' {
  interface PageRecords {
    /** The new ticket is added to the list. */
    CreateTicketPage:
      { all_tickets?: Ticket[]; issueType?: IssueType; issueTitle?: string } | undefined;
  }
}

const textOf = (type: IssueType | '') =>
  IssueTable.types.find(({ key }) => key === type)?.text ?? '';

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
          [value]="typeText() || ('common.select' | translate)"
          (click)="chooseType()"
        />
        @if (now.type === 'hardware') {
          <ui-row
            opens="action"
            [label]="'CreateTicketPage.device' | translate"
            [value]="deviceName() || ('common.select' | translate)"
            (click)="chooseDevice()"
          >
            @if (devices.state() === 'loading') {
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
            [value]="now.title || ('common.select' | translate)"
            (click)="chooseTitle()"
          />
        }
        @if (isNamed()) {
          <ui-field
            capitals="sentences"
            enter="done"
            [label]="'CreateTicketPage.issueTitle' | translate"
            [readonly]="!isCustom()"
            [value]="isCustom() ? now.customTitle : now.title"
            (valueChange)="change({ customTitle: $event })"
          />
          <ui-text-area
            [label]="'CreateTicketPage.description' | translate"
            [longest]="longest"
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
  protected readonly typeText = computed(() => textOf(this.complaint().type));
  protected readonly isCustom = computed(() => {
    const { type, title } = this.complaint();
    return type === 'other' || title === 'other';
  });
  protected readonly isNamed = computed(() => {
    const { type, title } = this.complaint();
    return type === 'other' || !!(type && title);
  });
  protected readonly creation = oneRequest();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly pick = pickInSheet({ cancel: false });
  /** Many devices leave nothing of the page to tap on. */
  private readonly pickOfMany = pickInSheet();
  private readonly leave = leaving('CreateTicketPage', 'TicketsListPage');
  private tickets: Ticket[] = [];

  protected readonly devices = reading<RoomsDeviceList>((ok, err) =>
    this.ds.getSboards(this.local.getCurrentHome() ?? '', ok, err, false, ''),
  );

  constructor() {
    onEntry(() => {
      const given = this.navCtrl.take('CreateTicketPage');
      if (given) {
        const { all_tickets = [], issueType: type = '', issueTitle: title = '' } = given;
        this.tickets = all_tickets;
        this.complaint.set({ ...untouched(), type, title });
        this.deviceName.set('');
      }
      this.devices.load();
    });
  }

  protected change = (change: Partial<Complaint>) =>
    this.complaint.update((now) => ({ ...now, ...change }));

  protected async chooseType() {
    const choices = IssueTable.types.map(({ key, text }) => ({ label: text, value: key }));
    const type = await this.pick(choices, this.say.text('CreateTicketPage.issueType'));
    if (!type) return;
    const title = type === 'other' ? textOf(type) : '';
    this.change({ type, title, customTitle: title });
  }

  protected async chooseTitle() {
    const { type } = this.complaint();
    if (!type) return;
    const choices = IssueTable.queries[type].map(({ title }) => ({ label: title, value: title }));
    const title = await this.pick(choices, this.say.text('CreateTicketPage.issueTitle'));
    if (title) this.change({ title });
  }

  protected async chooseDevice() {
    if (this.devices.state() === 'failed') return this.devices.load();
    const { rooms = [], other_devices = [] } = this.devices.value() ?? {};
    const placed = [...rooms, { room_name: '', devices: other_devices }];
    const choices = placed.flatMap(({ room_name, devices = [] }) =>
      devices.map((device) => {
        const name = device.device_name ?? '';
        return { label: room_name ? `${name} in ${room_name}` : name, value: device };
      }),
    );
    const device = await this.pickOfMany(choices, this.say.text('CreateTicketPage.devices'));
    if (!device) return;
    this.change({ device });
    this.deviceName.set(choices.find(({ value }) => value === device)?.label ?? '');
  }

  protected submit() {
    const fault = faultOf(this.complaint());
    if (fault) return this.say.toast(fault, { longest: longestDescription });
    const ticket = ticketOf(this.complaint());
    const { tickets } = this;
    this.creation.send(
      (ok, err) => this.ds.postCreateTicket(ticket, ok, err),
      ({ _id }: { _id: string }) => {
        tickets.push({ ...ticket, _id });
        this.say.toast('CreateTicketPage.success');
        return this.leave();
      },
      (failure) => console.info('The ticket was not registered', failure),
    );
  }
}

function untouched(): Complaint {
  return { type: '', title: '', customTitle: '', description: '' };
}
