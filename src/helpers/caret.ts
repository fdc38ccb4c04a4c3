/** Whether a key press goes into a field, so that shortcuts must ignore it. */
export function isTyping(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  return target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'));
}

/** A place within an editable element: a node, and the offset in it. */
export interface CaretPoint {
  insertElement: Node;
  offset: number;
}

type FullSelection = Selection & { getComposedRanges?(options: { shadowRoots: ShadowRoot[] }): StaticRange[] };

/** Where the caret stands in the element. Browsers tell places within a shadow root only when they are asked with that root. */
export function getCaretInsertPoint(element: HTMLElement): CaretPoint | undefined {
  const root = element.getRootNode() as ShadowRoot & { getSelection?(): Selection | null };
  const selection = getSelection() as FullSelection | null;
  const inside = root.getSelection?.() ?? selection;
  const range =
    (root instanceof ShadowRoot && selection?.getComposedRanges?.({ shadowRoots: [root] }).at(0)) ||
    (inside?.rangeCount ? inside.getRangeAt(0) : undefined);
  if (!range || !element.contains(range.endContainer)) return undefined;
  return { insertElement: range.endContainer, offset: range.endOffset };
}

export function setCaret({ insertElement, offset }: CaretPoint): void {
  const length = insertElement instanceof Text ? insertElement.length : insertElement.childNodes.length;
  getSelection()?.collapse(insertElement, Math.min(offset, length));
}

/** Puts the caret behind the last character of an editable element and gives it the focus. */
export function focusContentEditableEnd(element: HTMLElement | null | undefined): void {
  if (!element?.isContentEditable) return;
  element.focus();
  if (!element.textContent) return;
  const range = document.createRange();
  range.selectNodeContents(element);
  range.collapse(false);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}
