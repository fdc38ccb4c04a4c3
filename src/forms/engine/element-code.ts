/** The code of the inputs: it is fetched for a whole page at once, so that fields do not appear one after the other. */
import { hasElement, loadElement } from '@design-system/element-registry';

/** What cannot be drawn is a quiet box. */
export const UNKNOWN_TAG = 'zux-form-unknown';

/** True once the element can be drawn, false when there is none or its code could not be fetched. */
const settled = new Map<string, boolean>();

/** The element to draw in place of `tag`; nothing as long as its code is on the way. */
export function drawableTag(tag: string): string | undefined {
  if (customElements.get(tag)) return tag;
  return settled.get(tag) === false ? UNKNOWN_TAG : undefined;
}

/** Resolves when each of them can be drawn, or cannot. What failed before is tried again. */
export async function loadInputs(tags: Iterable<string>): Promise<void> {
  const load = async (tag: string): Promise<void> => void settled.set(tag, (await hasElement(tag)) && (await loadElement(tag)));
  await Promise.all([...new Set(tags)].filter((tag) => !customElements.get(tag)).map(load));
}
