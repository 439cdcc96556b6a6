import { Programme } from '../../core/model/guide';

/**
 * Splits a programme's sources into streaming services and videos. A source looks like
 * "voot.extra:987": service, dot, anything, colon, id.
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
