import { Airing } from '../../core/model/guide';

/** What the details show: the requested airing, or the programme's next one. */
export interface AiringDetails {
  airing: Airing;
  /** Whether this airing was requested, not only its programme. */
  isRequested: boolean;
  /** The name of its channel. */
  channel: string;
  /** The provider's channel number, or "unknown". */
  number: string;
  /** Tunes to the channel; undefined if the set-top box of the guide does. */
  watch?: (() => Promise<unknown>) | undefined;
}
