const perTurn = 16;
const turnMs = 8;
const pauseMs = 16;

/** Hands items on in order, some at once and the rest a few a frame: a burst leaves room for frames and taps. */
export function inTurns<Item>(handle: (item: Item) => void): (item: Item) => void {
  const waiting: Item[] = [];
  let scheduled = false;
  const work = () => {
    const end = performance.now() + turnMs;
    try {
      for (let done = 0; waiting.length && done < perTurn && performance.now() < end; done++)
        handle(waiting.shift()!);
    } finally {
      scheduled = waiting.length > 0;
      if (scheduled) setTimeout(work, pauseMs);
    }
  };
  return (item) => {
    waiting.push(item);
    if (!scheduled) setTimeout(work);
    scheduled = true;
  };
}
