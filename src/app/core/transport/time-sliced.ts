const sliceMs = 8;

/**
 * Calls `handle` for each item in order, a few milliseconds at a time, so that bursts do not block
 * rendering and input.
 */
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
