/**
 * Filters and brightness of a picture: as CSS while somebody tries them, and in the pixels of the stored picture, as Safari
 * draws no filters on a canvas. Both follow the same formulas.
 */
const FILTERS = {
  ORIGINALCOLOURS: { css: '', colours: undefined },
  BLACKANDWHITE: { css: 'grayscale(1)', colours: Array.from({ length: 3 }, () => [0.2126, 0.7152, 0.0722]) },
  SEPIA: {
    css: 'sepia(1)',
    colours: [
      [0.393, 0.769, 0.189],
      [0.349, 0.686, 0.168],
      [0.272, 0.534, 0.131],
    ],
  },
};

export type PictureFilter = keyof typeof FILTERS;
export const PICTURE_FILTERS = Object.keys(FILTERS) as PictureFilter[];

/** `brightness` is 1 for the picture as it is. */
export interface PictureLook {
  filter: PictureFilter;
  brightness: number;
}

export const cssOfLook = ({ filter, brightness }: PictureLook): string => `${FILTERS[filter].css} brightness(${brightness})`;

export function applyLook(canvas: HTMLCanvasElement, { filter, brightness }: PictureLook): void {
  const { colours } = FILTERS[filter];
  const context = canvas.getContext('2d');
  if (!context || (!colours && brightness === 1)) return;
  const picture = context.getImageData(0, 0, canvas.width, canvas.height);
  const { data } = picture;
  for (let at = 0; at < data.length; at += 4) {
    const [red, green, blue] = [data[at], data[at + 1], data[at + 2]];
    for (let channel = 0; channel < 3; channel++) {
      const row = colours?.[channel];
      const value = row ? Math.min(255, row[0] * red + row[1] * green + row[2] * blue) : data[at + channel];
      // Values above 255 are cut by the array itself.
      data[at + channel] = value * brightness;
    }
  }
  context.putImageData(picture, 0, 0);
}
