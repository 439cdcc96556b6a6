/** A question that the support desk answers for everybody. */
export interface FaqItem {
  question: string;
  /** Markup; nobody vouches for what it holds. */
  answer: string;
}
