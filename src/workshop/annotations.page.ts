/** One picture in several sizes. A tap on any of them adds a dot, which then stands at the same spot on all of them. */
import { html, render } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import '@design-system/foundation/components/zux-app';
import { type PhotoAnnotation, annotationStyle, placeDotAtEvent, updateAnnotationCoords } from '@helpers/annotations';
import { createDragHandle, dragHandleOf } from '@helpers/drag-handle';
import './annotations.css';
import { prepareLook } from './look';

const SIZES = [640, 320, 160];
const DOT = 24;
const dots: PhotoAnnotation[] = [];
const app = document.createElement('zux-app');

export async function showPage(): Promise<void> {
  const asked = new URLSearchParams(location.search);
  await prepareLook(asked);
  app.className = asked.get('device') === 'web' ? 'web' : 'mobile';
  document.body.className = 'annotations';
  document.body.append(app);
  draw();
}

/**
 * Draws all sizes from the same dots, then makes new dot elements draggable. It has to be called
 * after each change, because lit does not watch the array.
 */
function draw(): void {
  render(SIZES.map(picture), app);
  for (const element of app.querySelectorAll<HTMLElement>('.dot')) {
    const container = element.parentElement as HTMLElement;
    // lit reuses elements between renders. Without this check, each draw would create another
    // handle on the same dot.
    if (dragHandleOf(element)) continue;
    // The redraw after a drag carries the new position from the dragged picture to the other
    // sizes.
    const onDragEnd = (): void => {
      updateAnnotationCoords(
        dots.find(({ _id }) => _id === element.id),
        container,
      );
      draw();
    };
    createDragHandle(element, { bounds: container, onDragEnd });
  }
}

const picture = (width: number) => html`
  <div class="picture" style="width:${width}px" @click=${place}>
    ${dots.map(
      (dot, index) => html`
        <div id=${dot._id} class="dot" style=${styleMap(annotationStyle(dot, { dotSize: DOT }))}>${index + 1}</div>
      `,
    )}
  </div>
`;

function place(event: MouseEvent): void {
  const containerElement = event.currentTarget as HTMLElement;
  // A click on a dot bubbles up to the picture; without this check it would add a second dot
  // there.
  if (event.target !== containerElement) return;
  const dot = placeDotAtEvent(event, { containerElement, radius: DOT / 2 });
  // The text counts from 1, so with two dots present the new one gets "3".
  if (dot) dots.push({ ...dot, text: String(dots.length + 1) });
  draw();
}
