/**
 * The codeset that a remote gets: its id, its name, and its place among those that were tried. In the
 * place of the id may stand one of the words below, or null for a set-top box that has none.
 */
export type CodesetChoice = [id: string | null, name?: string, place?: number];

/** Nothing was chosen yet. */
export const notChosen = 'WUBO_DUMMY';
/** The brand has no codesets for this kind of appliance. */
export const noCodesets = 'NA';
/** The television provider has none; its guide can be used all the same. */
export const guideOnly = 'not available';
