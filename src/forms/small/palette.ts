/** The colours that people choose from, as they are stored. */

/** The colours for marks, tags and tiles. */
// prettier-ignore
export const PALETTE = [
  '#d44333', '#ff6402', '#fcae49', '#f2d024', '#3aa76d', '#2b8455', '#1fb6c1', '#276ef1',
  '#7577ff', '#a259ff', '#fc459e', '#8b5a3c', '#2b2d42', '#807f83', '#c9cbd3', '#ffffff',
];

/** The colours for formatted texts: dark ones for words, which are readable on white, and light ones for the background of words. */
// prettier-ignore
export const TEXT_PALETTE = [
  '#000000', '#2b2d42', '#807f83', '#b3261e', '#b84a00', '#8a6100', '#1e7a4a', '#1a4fb5',
  '#5557d9', '#b8246f', '#fde3e0', '#fff0d9', '#dcf3e6', '#dbe8ff', '#ffe1ef', '#ffffff',
];
