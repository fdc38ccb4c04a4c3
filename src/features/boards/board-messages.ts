/** What the members of a board tell each other in its channel, and what it makes of the board. */
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { BacklogGroup, Board, KanbanCard, KanbanColumn } from './board-types';

/** By the name of each action, what travels with it. */
export interface BoardActions {
  boardCreated: Board;
  boardChanged: undefined;
  cardChanged: undefined;
  cardAdded: KanbanCard | undefined;
  cardDeleted: KanbanCard;
  cardArchived: KanbanCard;
  cardFinished: KanbanCard;
  cardUnarchived: undefined;
  /** A column was copied; the copy follows the one with the id `after`. */
  cardDuplicated: { after: string; data: KanbanColumn };
  columnAdded: KanbanColumn;
  /** Its id. */
  columnDeleted: string;
  /** One of them, or all in their new order. */
  columnChanged: KanbanColumn | KanbanColumn[];
  columnFieldChanged: string | undefined;
  backlogGroupCreated: BacklogGroup;
  backlogChanged: undefined;
}

export type KanbanStateAction = keyof BoardActions;

export type KanbanStateMessage = {
  [Action in KanbanStateAction]: { action: Action; data: BoardActions[Action]; clientUid?: string };
}[KanbanStateAction];

export const channelOf = (boardId: string): string => `kanban_${boardId}`;

/** Messages are short: rich texts and files of a card are read when it is opened. */
const LONGEST = 20_000;

export function shortCard(card: KanbanCard): KanbanCard {
  if (JSON.stringify(card).length < LONGEST) return card;
  const { _id, title, user, userRef, duedate, kanbanColumnId, mission, missiondescription } = card as KanbanCard &
    Record<string, unknown>;
  return { _id, title, user, userRef, duedate, kanbanColumnId, mission, missiondescription } as KanbanCard;
}

/**
 * The columns after a message; the same list when it says nothing about them. Others may have changed them in the same
 * second, so messages name columns by their ids.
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

/** Behind the original, or last when that is gone by now. */
export function withCopy(columns: KanbanColumn[], after: string, copy: KanbanColumn): KanbanColumn[] {
  const at = columns.findIndex(({ _id }) => _id === after);
  return columns.toSpliced(at < 0 ? columns.length : at + 1, 0, copy);
}

/** Only this of a column is stored and told. */
export const storedColumn = ({ _id, title, color }: KanbanColumn): KanbanColumn => ({ _id, title, ...(color && { color }) });

export const copyOf = (column: KanbanColumn): KanbanColumn => ({ ...storedColumn(column), _id: generateUniqueId() });
