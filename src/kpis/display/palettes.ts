/** The colours of charts, in the order in which series get them. They are variables of the theme. */
const theme = (names: string): string[] => names.split(' ').map((name) => `var(--${name})`);

export const palette0 = theme('app-color danger accent info warning energized stable royal dark stable-light');
const paletteQuelm = theme('app-color light-orange accent info warning energized stable royal dark stable-light');

/** The same colours, starting with another one. */
const begunAt = (index: number): string[] => [...palette0.slice(index), ...palette0.slice(0, index)];

const PALETTES: Record<string, string[]> = {
  palette0,
  paletteQuelm,
  palette1: begunAt(2),
  palette2: begunAt(4),
  palette3: begunAt(6),
};

export const paletteOf = (name = 'palette0'): string[] => (Object.hasOwn(PALETTES, name) ? PALETTES[name] : palette0);
