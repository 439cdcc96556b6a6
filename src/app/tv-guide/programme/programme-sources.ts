import { Programme } from '../../core/model/guide';

/**
 * The services that have the whole programme, and the videos about it. Of a source like
 * "voot.extra:987" the service ends at the first dot, the id begins after the first colon.
 */
export function parseSources({ sources }: Programme) {
  const all = (sources ?? []).map(({ type, source: link }) => {
    const source = link ?? '';
    const [service = '', id = ''] = source.split(':');
    return { type, provider: service.split('.')[0]!, id, source };
  });
  return {
    streams: all.filter(({ type, provider }) => type === 'full' && provider),
    videos: all.filter(({ type, id }) => type !== 'full' && id),
  };
}
