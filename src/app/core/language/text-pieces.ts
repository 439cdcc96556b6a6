/** A piece of a text, and what it was marked as. */
export interface TextPiece {
  text: string;
  tag?: string;
}

/**
 * Cuts a text of the dictionary at the words that are drawn differently:
 * `I agree to the <terms>terms</terms>.`
 */
export const splitMarkedText = (text: string): TextPiece[] =>
  [...text.matchAll(/<(\w+)>(.*?)<\/\1>|[^<]+|</g)].map(([whole, mark, words = '']) =>
    mark ? { text: words, mark } : { text: whole },
  );
