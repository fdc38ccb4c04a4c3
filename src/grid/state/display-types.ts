/**
 * Table, map, board and calendar are drawn by elements of their own. Where a list cannot be shown as one of them, its
 * records stand in rows.
 */
const OTHER_MODES = ['card-grid', 'card-map', 'kanban', 'calendar'];

export const isCards = (type: string): boolean => !OTHER_MODES.includes(type);
export const cardTypeOf = (type?: string): string => (type && isCards(type) ? type : 'card-list');

/** Cards that are a picture, a tile or a post in themselves stand on the page without a box around them. */
const OWN_BOX = /cell|media|sticky|recommendation|feed|course|battle|incentive|image|template|file/;
export const hasOwnBox = (cardType: string): boolean => OWN_BOX.test(cardType);
