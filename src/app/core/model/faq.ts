/** A frequently asked question. */
export interface FaqItem {
  question: string;
  /** Untrusted HTML. */
  answer: string;
}
