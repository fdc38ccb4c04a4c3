/** The drawn shelf that replaces a real one. Its middle is the point (0, 0); lengths are in plane units. */
export const SHELF = { width: 6, height: 1.98, picture: 'shelf.svg' } as const;

/** The distance from one board to the next. */
export const BOARD_PITCH = 0.32;
export const BOARDS = 6;
/** The height at which the goods of a board stand. */
export const boardAt = (board: number): number => SHELF.height / 2 - 0.28 - board * BOARD_PITCH;
