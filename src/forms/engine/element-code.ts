/** The code of the inputs: it is fetched for a whole page at once, so that fields do not appear one after the other. */
import { hasElement, loadElement } from '@design-system/element-registry';

/** What cannot be drawn is a quiet box. */
export const UNKNOWN_TAG = 'zux-form-unknown';
const LATE_TAG = 'zux-form-late';

type Outcome = 'ready' | 'failed' | 'missing';
const outcomes = new Map<string, Outcome>();

/** The element to draw in place of `tag`; nothing as long as its code is on the way. */
export function drawableTag(tag: string): string | undefined {
  if (customElements.get(tag)) return tag;
  const outcome = outcomes.get(tag);
  return outcome && (outcome === 'missing' ? UNKNOWN_TAG : LATE_TAG);
}

/** This version of the client has no such element. One whose code could not be fetched may still come. */
export const isMissing = (tag: string): boolean => outcomes.get(tag) === 'missing' || tag === UNKNOWN_TAG;

/**
 * Resolves when each of them can be drawn, or cannot: false when the code of one did not arrive. What failed before is
 * tried again.
 */
export async function loadInputs(tags: Iterable<string>): Promise<boolean> {
  const wanted = [...new Set(tags)].filter((tag) => !customElements.get(tag));
  await Promise.all(wanted.map(loadInput));
  return wanted.every((tag) => outcomes.get(tag) !== 'failed');
}

async function loadInput(tag: string): Promise<void> {
  if (await hasElement(tag)) outcomes.set(tag, (await loadElement(tag)) ? 'ready' : 'failed');
  else outcomes.set(tag, 'missing');
}
