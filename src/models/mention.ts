/** Somebody who is named in a text. */
export interface Mention {
  id?: string;
  /** What is shown, usually with a leading "@". */
  content?: string;
  user?: { _id?: string } | null;
}
