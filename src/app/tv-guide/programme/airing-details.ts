import { Airing } from '../../core/model/guide';

/** What the details of a programme show: one of its airings, or the next one when none was meant. */
export interface ShownAiring {
  airing: Airing;
  /** Whether this very airing was asked for. */
  isRequested: boolean;
  /** The name of its channel. */
  channel: string;
  /** The provider's number of the channel; "unknown" when it has none. */
  number: string;
}
