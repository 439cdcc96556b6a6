/** Identifies a programme or, with `upid`, one of its airings. */
export interface ProgrammeReference {
  upid?: string;
  programid: string;
  mainprogramid?: string | undefined;
  /** Given by reminders, which open without the guide's list of channels. */
  channel_name?: string | undefined;
  channel_number?: string;
  isReminded?: true;
  /** Tunes the set-top box to the channel; given by reminders, which open without the box. */
  watch?: () => Promise<unknown>;
}
