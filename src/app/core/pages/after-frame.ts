/** Runs the work after the next frame has been painted. */
export const afterFrame = (work: () => void) => requestAnimationFrame(() => setTimeout(work));
