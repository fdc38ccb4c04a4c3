/** Draws an element of the page, as far as it is in view, as a part of a larger SVG picture. */
import { domToPng } from 'modern-screenshot';

/** Milliseconds to wait for each picture within the element. */
const PATIENCE = 5000;

/** Gives an empty text where the browser can't draw the element. */
export async function elementPicture(
  element: HTMLElement,
  width: number,
  height: number,
  x = 0,
  y = 0,
  margin = 0,
): Promise<string> {
  try {
    const address = await domToPng(element, { scale: 2, timeout: PATIENCE });
    const place = `translate(${x + margin / 2},${Math.round(y + margin / 2)})`;
    const size = `x="0" y="0" width="${width}" height="${height}"`;
    return [
      `<g transform="${place}"><rect ${size} fill="#FFFFFF" stroke="#ccc" stroke-width="1"/>`,
      `<image ${size} preserveAspectRatio="xMidYMid meet" href="${address}"/></g>`,
    ].join('');
  } catch {
    return '';
  }
}
