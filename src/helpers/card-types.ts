/** The ways to show the records of a list. Some types of cards have a name, but no element yet. */
import { cards } from '../../.generated/cards';

/** Table, map, board and calendar, which have elements of their own. */
const OTHER_MODES = ['card-grid', 'card-map', 'kanban', 'calendar'];

export const isCards = (type: string): boolean => !OTHER_MODES.includes(type);
/** Whether there is an element for this type; others are not offered to anybody. */
export const canBeShown = (type: string): boolean => !isCards(type) || cards.includes(`zux-${type}`);
/** Records whose type of card does not exist are shown as rows. */
export const cardTypeOf = (type?: string): string => (type && isCards(type) && canBeShown(type) ? type : 'card-list');
