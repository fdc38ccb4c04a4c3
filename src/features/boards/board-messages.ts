/** The messages that members of a board send each other in its channel, and the changes that follow from them. */
import { generateUniqueId } from '@helpers/ids';
import type { BacklogGroup, Board, KanbanCard, KanbanColumn } from './board-types';

/** For each action, the data that is sent with it. */
export interface BoardActions {
  boardCreated: Board;
  boardChanged: undefined;
  cardChanged: undefined;
  cardAdded: KanbanCard | undefined;
  cardDeleted: KanbanCard;
  cardArchived: KanbanCard;
  cardFinished: KanbanCard;
  cardUnarchived: undefined;
  /** A column was copied. The copy comes after the column with the id `after`. */
  cardDuplicated: { after: string; data: KanbanColumn };
  columnAdded: KanbanColumn;
  /** The id of the column. */
  columnDeleted: string;
  /** One column, or all of them in their new order. */
  columnChanged: KanbanColumn | KanbanColumn[];
  columnFieldChanged: string | undefined;
  backlogGroupCreated: BacklogGroup;
  backlogChanged: undefined;
}

export type KanbanStateAction = keyof BoardActions;

export type KanbanStateMessage = {
  [Action in KanbanStateAction]: { action: Action; data: BoardActions[Action]; clientUid?: string };
}[KanbanStateAction];

/** Messages must be short: long texts and files of a card are read when the card is opened. */
const LONGEST = 20_000;

export function shortCard(card: KanbanCard): KanbanCard {
  if (JSON.stringify(card).length < LONGEST) return card;
  const { _id, title, user, userRef, duedate, kanbanColumnId, mission, missiondescription } = card as KanbanCard &
    Record<string, unknown>;
  return { _id, title, user, userRef, duedate, kanbanColumnId, mission, missiondescription } as KanbanCard;
}

/**
 * The columns after a message; the same list when the message does not concern them. Messages name columns by their ids, since others may
 * have changed the list in the same second.
 */
export function columnsAfter(columns: KanbanColumn[], message: KanbanStateMessage): KanbanColumn[] {
  const { action, data } = message;
  switch (action) {
    case 'columnAdded':
      return columns.some(({ _id }) => _id === data._id) ? columns : [...columns, data];
    case 'columnDeleted':
      return columns.filter(({ _id }) => _id !== data);
    case 'columnChanged':
      return Array.isArray(data) ? data : columns.map((column) => (column._id === data._id ? data : column));
    case 'cardDuplicated':
      return withCopy(columns, data.after, data.data);
    default:
      return columns;
  }
}

/** The columns with a copy after the original, or at the end when the original was deleted meanwhile. */
export function withCopy(columns: KanbanColumn[], after: string, copy: KanbanColumn): KanbanColumn[] {
  const at = columns.findIndex(({ _id }) => _id === after);
  return columns.toSpliced(at < 0 ? columns.length : at + 1, 0, copy);
}

/** The fields of a column that are stored and sent. */
export const storedColumn = ({ _id, title, color }: KanbanColumn): KanbanColumn => ({ _id, title, ...(color && { color }) });

export const copyOf = (column: KanbanColumn): KanbanColumn => ({ ...storedColumn(column), _id: generateUniqueId() });
