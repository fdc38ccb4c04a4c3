/** Places modals: the heights of dialogs, lists beside the element that opened them, panels beside the menu. */
import { closestElement, queryShadowSelector } from '@helpers/dom';
import { translateKey } from '@helpers/texts';
import { cappedHeight, computeContextMenuPosition } from './context-menu-position';
import type { ModalContentProps } from './overlay-options';

const LIMIT = 'calc(100% - 7rem)';
const HEIGHTS: Record<string, string> = { small: `min(20rem, ${LIMIT})`, medium: `min(35rem, ${LIMIT})`, auto: 'auto' };

export const webHeight = ({ height }: ModalContentProps): string => HEIGHTS[String(height)] ?? LIMIT;

/** Puts the box beside the element that opened it, and fits its list into the free room there. */
export function placeAtAnchor(box: HTMLElement, { hostElement, dialogContentElement }: ModalContentProps): void {
  if (!hostElement) return;
  const anchorWidth = hostElement.getBoundingClientRect().width;
  const position = computeContextMenuPosition(hostElement, 'below', box, dialogContentElement?.offsetWidth || anchorWidth);
  const area = box.offsetParent?.getBoundingClientRect();
  Object.assign(box.style, {
    margin: '0',
    right: document.dir === 'rtl' ? 'unset' : box.style.right,
    left: `${position.left - (area?.left ?? 0)}px`,
    top: `${position.top - (area?.top ?? 0)}px`,
  });
  if (!dialogContentElement) return;
  dialogContentElement.style.minWidth = `${anchorWidth}px`;
  dialogContentElement.style.maxHeight = cappedHeight(position.height) ?? '';
  Object.assign(dialogContentElement, { placement: position.placement });
}

/** Puts a panel beside the side menu; its indicator points at the menu entry that opened it. */
export function placeBesideMenu(box: HTMLElement, indicator: HTMLElement | null, opener: Element | null): void {
  const menu = closestElement(opener, 'zux-side-menu') ?? queryShadowSelector(document.body, 'zux-side-menu');
  const edge = menu ? menu.getBoundingClientRect() : undefined;
  const inset = edge ? (document.dir === 'rtl' ? window.innerWidth - edge.left : edge.right) : 0;
  box.style.insetInlineStart = `${inset}px`;
  if (!indicator) return;
  const entry =
    menu && opener && menu !== opener && closestElement(opener, 'zux-side-menu') ? opener.getBoundingClientRect() : null;
  indicator.hidden = !entry;
  if (!entry) return;
  indicator.style.insetInlineStart = `${inset}px`;
  indicator.style.top = `${entry.top + entry.height / 2}px`;
}

/** The name of the dialog for screen readers: the title that it was given, else the first heading within it that has a text. */
export function labelOf(content: HTMLElement, props: ModalContentProps): string {
  const title = [props['title'], props['heading'], props['dialogTitle']].find((text) => typeof text === 'string' && text);
  return title
    ? translateKey(title as string)
    : content.ariaLabel || queryShadowSelector(content, 'h1, h2, [role="heading"]', true).map(textOf).find(Boolean) || '';
}

/** The text of the button that opened the dialog, which also tells what the dialog is about. */
export const nameOf = (opener: HTMLElement | null): string | null => {
  const text = opener && opener !== document.body ? opener.ariaLabel || opener.innerText || '' : '';
  return text.trim().split('\n')[0]?.slice(0, 80) || null;
};

/** The text of a heading, also when it stands in a slot. */
function textOf(heading: Element): string {
  const nodes = heading.querySelector('slot')?.assignedNodes({ flatten: true }) ?? [heading];
  return nodes
    .map((node) => (node instanceof Comment ? '' : node.textContent))
    .join('')
    .trim();
}
