/** Lets people drag a row out of its list, and drop it on something else on the page. */
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';

/** Pixels of movement below which a press is no drag, as hands tremble. */
const TOLERANCE = 5;
const LABEL = `
  position:fixed; z-index:100000; inset:0 auto auto 0; max-width:16rem; padding:var(--spacing-08) var(--spacing-16);
  pointer-events:none; border-radius:var(--border-radius-08); background:var(--surface); color:var(--ink);
  box-shadow:var(--card-shadow); font-weight:var(--font-weight-700);
`;

/** Shows the title of the record at the pointer, and sends `itemDropped` with the place where it was released. Escape cancels the drag. */
export function carryRow(grid: ZuxGridComponent, event: PointerEvent): void {
  const path = event.composedPath().filter((target): target is HTMLElement => target instanceof HTMLElement);
  const row = path.find((target) => target.matches('.row'));
  const item: GridItem = row && grid.shown[Number(row.dataset['index'])];
  if (!row || !item || event.button || path.some((target) => target.matches('button, a, input'))) return;
  const start = { x: event.clientX, y: event.clientY };
  const carrying = new AbortController();
  const { signal } = carrying;
  let label: HTMLElement | undefined;

  const end = (): void => {
    carrying.abort();
    label?.remove();
    row.style.opacity = '';
  };
  const move = ({ clientX, clientY }: PointerEvent): void => {
    if (!label && Math.hypot(clientX - start.x, clientY - start.y) < TOLERANCE) return;
    label ??= document.body.appendChild(
      Object.assign(document.createElement('div'), { textContent: words(translateStoredText(item.title ?? item.name ?? '')) }),
    );
    row.style.opacity = '0.5';
    label.style.cssText = `${LABEL}transform:translate(${clientX}px,${clientY}px)`;
  };
  const drop = ({ clientX: x, clientY: y }: PointerEvent): void => {
    const wasCarried = Boolean(label);
    end();
    if (!wasCarried) return;
    // Releasing the row would otherwise count as a click on it.
    const ignore = (click: Event) => click.stopPropagation();
    window.addEventListener('click', ignore, { capture: true });
    setTimeout(() => window.removeEventListener('click', ignore, { capture: true }));
    const target = document.getElementById(grid.draggingHitTestElementId ?? '');
    const area = target?.getBoundingClientRect();
    if (area && x >= area.left && x <= area.right && y >= area.top && y <= area.bottom) grid.emit('itemDropped', { item, x, y });
  };
  window.addEventListener('pointermove', move, { signal });
  window.addEventListener('pointerup', drop, { signal });
  window.addEventListener('pointercancel', end, { signal });
  window.addEventListener('selectstart', (select) => select.preventDefault(), { signal });
  window.addEventListener('keydown', ({ key }) => key === 'Escape' && end(), { signal });
}
