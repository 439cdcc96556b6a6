/** Lets the screen be painted first. */
export const afterFrame = (work: () => void) => requestAnimationFrame(() => setTimeout(work));
