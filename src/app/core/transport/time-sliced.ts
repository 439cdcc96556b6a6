const sliceMs = 8;

/** Hands items on in order, a few milliseconds at a time: a burst leaves room for frames and taps. */
export function timeSliced<Item>(handle: (item: Item) => void): (item: Item) => void {
  const queue: Item[] = [];
  let isScheduled = false;
  const runSlice = () => {
    const sliceEnd = performance.now() + sliceMs;
    try {
      while (queue.length && performance.now() < sliceEnd) handle(queue.shift()!);
    } finally {
      isScheduled = queue.length > 0;
      if (isScheduled) setTimeout(runSlice);
    }
  };
  return (item) => {
    queue.push(item);
    if (!isScheduled) setTimeout(runSlice);
    isScheduled = true;
  };
}
