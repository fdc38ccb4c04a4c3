/** A person who is mentioned in a text. */
export interface Mention {
  id?: string;
  /** The shown text, usually with "@" at the beginning. */
  content?: string;
  user?: { _id?: string } | null;
}
