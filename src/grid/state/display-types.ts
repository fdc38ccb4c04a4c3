import { isCards } from '@helpers/card-types';
import { isWebHost } from '@helpers/device';

/** Cards that consist of a picture, a tile or a post have no box around them. */
const OWN_BOX = /cell|media|sticky|recommendation|feed|course|battle|incentive|image|template|file/;
export const hasOwnBox = (cardType: string): boolean => OWN_BOX.test(cardType);

/** Whether the rows have a header with columns, which also shows their number. */
export const hasColumnHead = (grid: ColumnHeads): boolean =>
  isWebHost(grid) && isCards(grid.displayType) && !grid.isFramed && !!(grid.columns?.length || grid.mainColumnHeader);

type ColumnHeads = HTMLElement & {
  displayType: string;
  isFramed?: boolean;
  columns?: unknown[] | null;
  mainColumnHeader?: string | null;
};

/** Whether only the visible records of a long list are drawn: for rows below each other, and for posts. */
export const isStacked = (cardType: string): boolean => !hasOwnBox(cardType) || cardType === 'card-feed';
