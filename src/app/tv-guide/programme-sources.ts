import { ProgrammeInfo } from '../core/model/guide';

/** Where a programme, or a trailer of it, can be seen outside; `provider` is how the guide names the service. */
export interface ProgrammeSource {
  provider: string;
  id: string;
  /** "voot.extra:987": the service ends at the first dot, the id at the next colon. */
  source: string;
}

/** The services that have the whole programme, and the videos about it. */
export function sourcesOf({ sources }: ProgrammeInfo) {
  const all = (sources ?? []).map(({ type, source }) => {
    const [service = '', id = ''] = source.split(':');
    return { type, provider: service.split('.')[0]!, id, source };
  });
  return {
    streams: all.filter(({ type, provider }) => type === 'full' && provider),
    videos: all.filter(({ type }) => type !== 'full'),
  };
}
