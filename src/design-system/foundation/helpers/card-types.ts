/** Ways to show the records of a list. Some are named already that nobody has built yet. */
import { cards } from '../../../../.generated/cards';

/** Table, map, board and calendar are drawn by elements of their own. */
const OTHER_MODES = ['card-grid', 'card-map', 'kanban', 'calendar'];

export const isCards = (type: string): boolean => !OTHER_MODES.includes(type);
/** Nobody is offered the others. */
export const canBeShown = (type: string): boolean => !isCards(type) || cards.includes(`zux-${type}`);
/** Records for which there is no such card stand in rows. */
export const cardTypeOf = (type?: string): string => (type && isCards(type) && canBeShown(type) ? type : 'card-list');
