/** Puts the picture of a map into a larger SVG drawing. */
export function svgOfMap(picture: string, width: number, height: number, x: number, y: number, margin: number): string {
  // Half of the margin goes before the picture: with `x` 10 and `margin` 20, the group starts at
  // 20. The width and height are not reduced by it.
  const place = `translate(${x + margin / 2}, ${Math.round(y + margin / 2)})`;
  return (
    `<g transform="${place}"><rect x="0" y="0" width="${width}" height="${height}" fill="#DBDBDB"></rect>` +
    `<image x="0" y="0" height="${height}" width="${width}" preserveAspectRatio="xMidYMid meet" href="${picture}"></image></g>`
  );
}

/** Combines all canvases and drawings within a box into one picture. */
export async function pictureOf(box: HTMLElement): Promise<string> {
  const frame = box.getBoundingClientRect();
  const canvas = Object.assign(document.createElement('canvas'), { width: frame.width, height: frame.height });
  const context = canvas.getContext('2d');
  if (!context || !frame.width || !frame.height) return '';
  context.fillStyle = getComputedStyle(box).backgroundColor;
  context.fillRect(0, 0, frame.width, frame.height);
  // Parts are painted in document order, so later ones cover earlier ones. Each drawing is
  // therefore awaited within the loop.
  for (const part of box.querySelectorAll<HTMLCanvasElement | HTMLImageElement | SVGSVGElement>('canvas, img, svg')) {
    const { left, top, width, height } = part.getBoundingClientRect();
    const picture = part instanceof SVGSVGElement ? await drawn(part, width, height) : part;
    if (picture) context.drawImage(picture, left - frame.left, top - frame.top, width, height);
  }
  return canvas.toDataURL('image/png', 1);
}

async function drawn(drawing: SVGSVGElement, width: number, height: number): Promise<HTMLImageElement | undefined> {
  // The size is set on a copy, so that the drawing on the page stays as it is.
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  copy.setAttribute('width', String(width));
  copy.setAttribute('height', String(height));
  const image = new Image();
  // The markup must be encoded, as a bare `#`, for example in a colour, would end the data
  // address.
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(copy))}`;
  // A drawing that can't be decoded is left out, and the rest of the picture is still made.
  return image.decode().then(
    () => image,
    () => undefined,
  );
}
