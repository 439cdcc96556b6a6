/*
 * Collects a support ticket in one draft signal and sends it to the cloud. The choosers and text
 * fields patch the draft through change(), and the template reads it to decide what to ask next: a
 * device for hardware, an issue for types but "other", and the text fields once hasTitle() holds.
 * submit() validates the draft, turns it into a ticket and hands that to creation; on success the
 * ticket joins the shared Tickets service and the page closes.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { createOnce } from '../core/records/create-once';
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
import {
  TicketDraft,
  validationError,
  hasCustomTitle,
  maxDescriptionLength,
  toTicket,
} from './ticket-draft';
import { IssueTable, IssueType, issueTypes, otherTitle, titleText } from './issue-table';
import { Tickets } from './tickets.service';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Preselected type and title. */
    CreateTicketPage: { issueType?: IssueType; issueTitle?: string } | undefined;
  }
}

const typeText = (type: IssueType) => `IssueTable.${type}`;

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
      @let ticket = draft();
      <ion-list>
        <ion-list-header>{{ 'CreateTicketPage.new' | translate }}</ion-list-header>
        <ui-row
          opens="action"
          [label]="'CreateTicketPage.issueType' | translate"
          [value]="(ticket.type ? typeText(ticket.type) : 'common.select') | translate"
          (click)="chooseType()"
        />
        @if (ticket.type === 'hardware') {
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
        @if (ticket.type && ticket.type !== 'other') {
          <ui-row
            opens="action"
            [label]="'CreateTicketPage.issue' | translate"
            [value]="(ticket.title ? titleText(ticket.title) : 'common.select') | translate"
            (click)="chooseTitle()"
          />
        }
        @if (hasTitle()) {
          <ui-field
            autocapitalize="sentences"
            enterKeyHint="done"
            [label]="'CreateTicketPage.issueTitle' | translate"
            [readonly]="!hasCustomTitle()"
            [value]="shownTitle()"
            (valueChange)="change({ customTitle: $event })"
          />
          <ui-text-area
            [label]="'CreateTicketPage.description' | translate"
            [maxLength]="maxDescriptionLength"
            [value]="ticket.description"
            (valueChange)="change({ description: $event })"
          />
        }
      </ion-list>
      @if (hasTitle()) {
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
  /**
   * A template reaches only members of its class, so imported constants and functions are repeated
   * as fields.
   */
  protected readonly maxDescriptionLength = maxDescriptionLength;
  protected readonly draft = signal<TicketDraft>(emptyDraft());
  /**
   * The label of the chosen device, kept beside draft.device because it can include the room. Both
   * survive a change of type, so they show again when the user returns to hardware.
   */
  protected readonly deviceName = signal('');
  protected readonly typeText = typeText;
  protected readonly titleText = titleText;
  protected readonly hasCustomTitle = computed(() => hasCustomTitle(this.draft()));
  /**
   * Only an undefined customTitle falls back to the chosen title. An empty string counts as typed,
   * so a field that the user clears stays empty. The title "other" is shown as an empty field to
   * fill in.
   */
  protected readonly shownTitle = computed(() => {
    const { title, customTitle } = this.draft();
    if (this.hasCustomTitle() && customTitle !== undefined) return customTitle;
    return title === 'other' ? '' : this.say.translate(titleText(title));
  });
  /**
   * Type "other" is enough by itself; type "hardware" with title '' is not, so the text fields and
   * the submit button stay hidden.
   */
  protected readonly hasTitle = computed(() => {
    const { type, title } = this.draft();
    return type === 'other' || !!(type && title);
  });
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly pick = pickFromActionSheet({ cancel: false });
  /** With a cancel button: a long list leaves no backdrop to tap on. */
  private readonly pickDevice = pickFromActionSheet();
  private readonly leave = pageCloser('CreateTicketPage', 'TicketsListPage');
  private readonly tickets = inject(Tickets);
  /**
   * Must stay below tickets: field initializers run in order, and this one reads it.
   */
  protected readonly creation = createOnce<Ticket>(this.tickets.list.value, (cloud, ok, err) =>
    // A completed ticket is not the one being created.
    cloud.getAllTickets((all) => ok(all.filter(({ status }) => status !== 'completed')), err),
  );

  protected readonly devices = homeRecords(['devices'], 60_000).devices;

  constructor() {
    // Entering without parameters keeps the draft and what was typed in it.
    onPageEnter(() => {
      const params = this.navCtrl.takeParams('CreateTicketPage');
      if (!params) return;
      const { issueType: type = '', issueTitle: title = '' } = params;
      // Starts from an empty draft, so that no device or description of an earlier ticket remains
      // beside the preselected values.
      this.draft.set({ ...emptyDraft(), type, title });
      this.deviceName.set('');
    });
  }

  /**
   * Makes a new object, because a signal does not notify its readers when its value is merely
   * mutated.
   */
  protected change = (changes: Partial<TicketDraft>) =>
    this.draft.update((ticket) => ({ ...ticket, ...changes }));

  protected async chooseType() {
    const choices = issueTypes.map((type) => ({
      label: this.say.translate(typeText(type)),
      value: type,
    }));
    const type = await this.pick(choices, this.say.translate('CreateTicketPage.issueType'));
    if (!type) return;
    const title = type === 'other' ? otherTitle : '';
    // Titles belong to one type, so the old one must go; description and device are kept.
    this.change({ type, title, customTitle: undefined });
  }

  protected async chooseTitle() {
    const { type } = this.draft();
    if (!type) return;
    const choices = IssueTable[type].map(({ title, textKey }) => ({
      label: this.say.translate(textKey),
      value: title,
    }));
    const title = await this.pick(choices, this.say.translate('CreateTicketPage.issueTitle'));
    if (title) this.change({ title });
  }

  protected async chooseDevice() {
    // After a failed load, a tap tries again instead of offering an empty list.
    if (this.devices.status() === 'failed') return this.devices.load();
    const { rooms = [], other_devices = [] } = this.devices.value() ?? {};
    // Devices outside rooms form a last room without a name, and that empty name selects the plain
    // label: "Lamp" there stays "Lamp", while one in "Kitchen" gets the translated text with both
    // names.
    const allRooms = [...rooms, { room_name: '', devices: other_devices }];
    const choices = allRooms.flatMap(({ room_name, devices = [] }) =>
      devices.map((device) => {
        const name = device.device_name ?? '';
        const names = { device: name, room: room_name };
        const label = room_name ? this.say.translate('CreateTicketPage.inRoom', names) : name;
        return { label, value: device };
      }),
    );
    const device = await this.pickDevice(choices, this.say.translate('CreateTicketPage.devices'));
    if (!device) return;
    this.change({ device });
    // Compares by identity, so it relies on the sheet returning the very object it was given.
    // Without a match the row would show "select" again.
    this.deviceName.set(choices.find(({ value }) => value === device)?.label ?? '');
  }

  protected submit() {
    const error = validationError(this.draft());
    if (error) return this.say.toast(error, { longest: maxDescriptionLength });
    // Converted once, so that the ticket posted and the one added to the list agree even if the
    // draft changes during the request.
    const ticket = toTicket(this.draft());
    const { title, ticket_type, customer_comments } = ticket;
    // The first callback posts the whole ticket and passes on the id that the cloud gave it; the
    // second runs with that id on success. On failure this page only logs.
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

/**
 * Leaves out customTitle and device: undefined means that nothing was typed or chosen.
 */
function emptyDraft(): TicketDraft {
  return { type: '', title: '', description: '' };
}
