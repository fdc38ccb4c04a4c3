/** What the members of a board tell each other in its channel, and what it makes of the board. */
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { BacklogGroup, Board, KanbanCard, KanbanColumn } from './board-types';

/** By the name of each action, what travels with it. */
export interface BoardActions {
  boardCreated: Board;
  boardChanged: undefined;
  cardChanged: undefined;
  cardAdded: KanbanCard | undefined;
  cardLocked: string;
  cardUnlocked: string;
  cardDeleted: KanbanCard;
  cardArchived: KanbanCard;
  cardFinished: KanbanCard;
  cardUnarchived: undefined;
  /** A column was copied; the copy follows the one at `index`. */
  cardDuplicated: { index: number; data: KanbanColumn };
  columnAdded: KanbanColumn;
  columnDeleted: number;
  columnChanged: { index: number; data: KanbanColumn } | KanbanColumn[];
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

/** The columns after a message; the same list when it says nothing about them. */
export function columnsAfter(columns: KanbanColumn[], message: KanbanStateMessage): KanbanColumn[] {
  const { action, data } = message;
  switch (action) {
    case 'columnAdded':
      return columns.some(({ _id }) => _id === data._id) ? columns : [...columns, data];
    case 'columnDeleted':
      return data >= 0 ? columns.filter((_, at) => at !== data) : columns;
    case 'columnChanged':
      return Array.isArray(data) ? data : columns.map((column, at) => (at === data.index ? data.data : column));
    case 'cardDuplicated':
      return columns.toSpliced(data.index + 1, 0, data.data);
    default:
      return columns;
  }
}

/** Only this of a column is stored and told. */
export const storedColumn = ({ _id, title, color }: KanbanColumn): KanbanColumn => ({ _id, title, ...(color && { color }) });

export const copyOf = (column: KanbanColumn): KanbanColumn => ({ ...storedColumn(column), _id: generateUniqueId() });
