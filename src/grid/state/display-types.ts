import { isCards } from '@design-system/foundation/helpers/card-types';
import { isWebHost } from '@design-system/foundation/helpers/device';

/** Cards that are a picture, a tile or a post in themselves stand on the page without a box around them. */
const OWN_BOX = /cell|media|sticky|recommendation|feed|course|battle|incentive|image|template|file/;
export const hasOwnBox = (cardType: string): boolean => OWN_BOX.test(cardType);

/** Rows have a head of their own, which counts them, too. */
export const hasColumnHead = (grid: ColumnHeads): boolean =>
  isWebHost(grid) && isCards(grid.displayType) && !grid.isFramed && !!(grid.columns?.length || grid.mainColumnHeader);

type ColumnHeads = HTMLElement & {
  displayType: string;
  isFramed?: boolean;
  columns?: unknown[] | null;
  mainColumnHeader?: string | null;
};

/** Of long lists only what is in sight stands on the page: rows below each other, and posts. */
export const isStacked = (cardType: string): boolean => !hasOwnBox(cardType) || cardType === 'card-feed';
