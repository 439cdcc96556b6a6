const fewPerTurn = 16;
const pauseMs = 16;
const backlog = 64;
const turnMs = 8;

/**
 * Hands items on in order, a few a frame: a burst leaves room for frames and taps. When more wait than
 * that takes care of, they go as fast as taps allow.
 */
export function inTurns<Item>(handle: (item: Item) => void): (item: Item) => void {
  const waiting: Item[] = [];
  let scheduled = false;
  const isBehind = () => waiting.length > backlog;
  const work = () => {
    const end = performance.now() + turnMs;
    try {
      for (let done = 0; waiting.length && performance.now() < end; done++) {
        if (done >= fewPerTurn && !isBehind()) break;
        handle(waiting.shift()!);
      }
    } finally {
      scheduled = waiting.length > 0;
      if (scheduled) setTimeout(work, isBehind() ? 0 : pauseMs);
    }
  };
  return (item) => {
    waiting.push(item);
    if (!scheduled) setTimeout(work);
    scheduled = true;
  };
}
