import { Camera } from './camera';

/** A programme to be reminded of, with the signals that tune the set-top box to it. */
export interface ProgrammeReminder {
  upid: string;
  programid: string;
  programname?: string;
  /** When the programme starts. */
  starttime?: number;
  channelname?: string;
  channelno?: string | number;
  ir_appliance_id?: string;
  /** Own id of the infrared blaster. */
  wd_id?: string;
  paired_ud?: unknown;
  protocol?: unknown;
  len?: unknown;
  proto_name?: unknown;
  wave_gap?: unknown;
  /** Codes of the channel number. Without them the box cannot be tuned. */
  codes?: unknown;
  stb_type?: unknown;
  freq?: unknown;
  rpt_cnt?: unknown;
}

export interface Notification {
  _id: string;
  type: string;
  seen: boolean;
  /** The user has responded to it. */
  action_taken?: boolean;
  display_time: number | string;
  data: {
    superType?: string;
    notif_heading?: string;
    notif_message?: string;
    noti_id?: string;
    join_home_request?: string;
    /** With the time of the announced run; older clouds do not send it. */
    schedule?: { scheduleId: string; action_time?: string };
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
  /** Assigned by the cloud. */
  ticket_number?: number | string;
  title: string;
  customer_comments: string;
  status: TicketStatus;
  createdAt: number | string;
  /** Only set after the user has rated the support. */
  ratings?: unknown;
  ticket_type?: string;
  priority?: string | number;
  /** The device with the problem. */
  deviceObj?: object;
}

export interface ConversationEntry {
  message: string;
  from: 'wubo' | 'customer';
  timestamp: number | string;
}
