/** A piece of a text with the name of its tag, if any. */
export interface TextPiece {
  text: string;
  tag?: string;
}

/**
 * Splits a dictionary text at its tags, so that the parts can be styled: `I agree to the
 * <terms>terms</terms>.`
 */
export const splitMarkedText = (text: string): TextPiece[] =>
  [...text.matchAll(/<(\w+)>(.*?)<\/\1>|[^<]+|</g)].map(([whole, tag, content = '']): TextPiece =>
    tag ? { text: content, tag } : { text: whole },
  );
