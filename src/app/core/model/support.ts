import { Camera } from './camera';

/** The programme that a reminder is about, and how the set-top box is brought to it. */
export interface ProgrammeReminder {
  upid: string;
  programid: string;
  programname?: string;
  channelname?: string;
  channelno?: string | number;
  ir_appliance_id?: string;
  /** The infrared blaster. */
  wd_id?: string;
  paired_ud?: unknown;
  protocol?: unknown;
  len?: unknown;
  proto_name?: unknown;
  wave_gap?: unknown;
  /** The channel's keys; without them nobody can tune to it. */
  codes?: unknown;
  stb_type?: unknown;
  freq?: unknown;
  rpt_cnt?: unknown;
}

export interface Notification {
  _id: string;
  type: string;
  seen: boolean;
  /** The user has answered it. */
  action_taken?: boolean;
  display_time: number | string;
  data: {
    superType?: string;
    notif_heading?: string;
    notif_message?: string;
    noti_id?: string;
    join_home_request?: string;
    schedule?: { scheduleId: string };
    reminder?: ProgrammeReminder;
    epg_reminder_id?: string;
    ticketId?: string;
    home_id?: string;
    paired_camera?: Camera;
  };
}

export type TicketStatus = 'pending' | 'in_process' | 'completed';

export interface Ticket {
  _id: string;
  /** Given by the cloud. */
  ticket_number?: number | string;
  title: string;
  customer_comments: string;
  status: TicketStatus;
  createdAt: number | string;
  /** Set once the user has rated how it was resolved. */
  ratings?: unknown;
  ticket_type?: string;
  priority?: string | number;
  /** The device that it is about. */
  deviceObj?: object;
}

export interface ConversationEntry {
  message: string;
  from: 'wubo' | 'customer';
  timestamp: number | string;
}
