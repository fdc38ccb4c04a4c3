/** The pin of a marker: a drop with a hole. As an outline, and as a picture that the graphics card colours. */
import { escapeMarkup } from '@helpers/escape-markup';

const RADIUS = 12;
const HOLE = 4.5;
/** The distance from the middle of the head to the tip. */
const LENGTH = 23;
/** Room for the white border. */
const MARGIN = 3;
export const PIN_WIDTH = 2 * (RADIUS + MARGIN);
export const PIN_HEIGHT = RADIUS + LENGTH + 2 * MARGIN;

const lean = RADIUS / LENGTH;
const side = Math.sqrt(1 - lean * lean);
const [touchX, touchY] = [RADIUS * side, RADIUS * lean];

/** How far a point lies outside the pin; negative inside. The point is relative to the middle of the head. */
function distance(x: number, y: number): number {
  const across = Math.abs(x);
  const toHead = Math.hypot(across, y);
  const along = y * side - across * lean;
  let outline = across * side + y * lean - RADIUS;
  if (along < 0) outline = toHead - RADIUS;
  else if (along > LENGTH * side) outline = Math.hypot(across, y - LENGTH);
  return Math.max(outline, HOLE - toHead);
}

/**
 * The pin in the form that the vector map needs: the opacity of each pixel says how far it is from the outline, which lies
 * at three quarters.
 */
export function pinField(pixelRatio = 2): ImageData {
  const field = new ImageData(PIN_WIDTH * pixelRatio, PIN_HEIGHT * pixelRatio);
  for (let at = 0; at < field.data.length / 4; at++) {
    const x = ((at % field.width) + 0.5) / pixelRatio - PIN_WIDTH / 2;
    const y = (Math.floor(at / field.width) + 0.5) / pixelRatio - RADIUS - MARGIN;
    field.data[at * 4 + 3] = 192 - (distance(x, y) * pixelRatio * 255) / 8;
  }
  return field;
}

/** The colour is escaped, as browsers accept any text that begins with `var(` as one. */
export const pinDrawing = (color: string): string => `
  <svg viewBox="${-RADIUS - MARGIN} ${-RADIUS - MARGIN} ${PIN_WIDTH} ${PIN_HEIGHT}" aria-hidden="true">
    <path d="M${-touchX} ${touchY}A${RADIUS} ${RADIUS} 0 1 1 ${touchX} ${touchY}L0 ${LENGTH}Z" fill="${escapeMarkup(color)}" stroke="#fff" stroke-width="2" />
    <circle r="${HOLE}" fill="#fff" />
  </svg>`;
