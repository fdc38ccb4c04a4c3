/** What a search compares of a stored text: the same as on devices. The searched text itself becomes `plainText`. */
import { plainText } from '@helpers/plain-text';
import { countTime } from './budget';

/** In letters: no more is searched of a text, and a short one takes no time that counts. */
const [LONGEST, SHORT] = [500_000, 1024];
/** So many steps are counted for a text at most: each can be searched, however busy the machine is. */
const MOST_STEPS = 10_000;

/** Changes a text before it is searched. */
export function forSearch(text: string, change: (text: string) => string): string {
  if (text.length < SHORT) return change(text);
  // The sign behind it keeps the cut from being taken for the end of the text.
  const searched = text.length > LONGEST ? `${text.slice(0, LONGEST)}\0` : text;
  return countTime(() => change(searched), MOST_STEPS);
}

export const searchable = (text: string): string => forSearch(text, plainText);
