/**
 * A remote's codeset: its id, name and position in the list of tried ones. The id may also be one
 * of the constants below, or null for a set-top box without codeset.
 */
export type CodesetChoice = [id: string | null, name?: string, position?: number];

/** Nothing was chosen yet. */
export const notChosen = 'WUBO_DUMMY';
/** The brand has no codesets for this type of appliance. */
export const noCodesets = 'NA';
/** The TV provider has no codesets, but its guide can be used. */
export const guideOnly = 'not available';
