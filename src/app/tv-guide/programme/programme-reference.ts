/** The programme that its details are about: one airing of it or, without `upid`, the programme itself. */
export interface ProgrammeReference {
  upid?: string;
  programid: string;
  mainprogramid?: string | undefined;
  /** Told by a reminder, which knows no tables of channels. */
  channel_name?: string | undefined;
  channel_number?: string;
  isReminded?: true;
}
