/** Loads the code of inputs, for a whole page at once, so that its fields do not appear one after the other. */
import { hasElement, loadElement } from '@design-system/element-registry';

/** The element for a field that this client cannot show: an unobtrusive box. */
export const UNKNOWN_TAG = 'zux-form-unknown';
const LATE_TAG = 'zux-form-late';

type Outcome = 'ready' | 'failed' | 'missing';
const outcomes = new Map<string, Outcome>();

/** The element to draw in place of `tag`; undefined while its code is loading. */
export function drawableTag(tag: string): string | undefined {
  if (customElements.get(tag)) return tag;
  const outcome = outcomes.get(tag);
  return outcome && (outcome === 'missing' ? UNKNOWN_TAG : LATE_TAG);
}

/** Whether this version of the client has no such element. Code that failed to load does not count, because it may still arrive. */
export const isMissing = (tag: string): boolean => outcomes.get(tag) === 'missing' || tag === UNKNOWN_TAG;

/** Loads the code of inputs. Answers false when the code of at least one could not be loaded; it is tried again with the next call. */
export async function loadInputs(tags: Iterable<string>): Promise<boolean> {
  const wanted = [...new Set(tags)].filter((tag) => !customElements.get(tag));
  await Promise.all(wanted.map(loadInput));
  return wanted.every((tag) => outcomes.get(tag) !== 'failed');
}

async function loadInput(tag: string): Promise<void> {
  if (await hasElement(tag)) outcomes.set(tag, (await loadElement(tag)) ? 'ready' : 'failed');
  else outcomes.set(tag, 'missing');
}
