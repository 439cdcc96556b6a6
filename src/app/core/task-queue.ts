/**
 * Returns a function that runs asynchronous tasks one at a time, in the order of the calls. A
 * failed task does not stop the next one.
 */
export function taskQueue() {
  let lastEnded: Promise<void> = Promise.resolve();
  return <Result>(task: () => Promise<Result>): Promise<Result> => {
    const result = lastEnded.then(task);
    lastEnded = result.then(
      () => undefined,
      () => undefined,
    );
    return result;
  };
}
