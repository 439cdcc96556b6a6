const turnMs = 8;

/** Hands items on in order, a few milliseconds at a time: a burst leaves room for frames and taps. */
export function inTurns<Item>(handle: (item: Item) => void): (item: Item) => void {
  const waiting: Item[] = [];
  let scheduled = false;
  const work = () => {
    const end = performance.now() + turnMs;
    try {
      while (waiting.length && performance.now() < end) handle(waiting.shift()!);
    } finally {
      scheduled = waiting.length > 0;
      if (scheduled) setTimeout(work);
    }
  };
  return (item) => {
    waiting.push(item);
    if (!scheduled) setTimeout(work);
    scheduled = true;
  };
}
