/** Puts cards into the columns of a board. */
import { storedValueOf, titleOfChoice } from '@design-system/foundation/fields/choices';
import { FormFieldType } from '@helpers/field-types';
import { getAtPath, isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { isYesOrNoField } from '@forms/rules/filter-form';
import type { FormField, Workflow } from '@models/form-definition/definition';
import type { GridItem } from '../state/grid-types';

export interface BoardColumn {
  _id?: string;
  title: string;
  color?: string;
  /** For columns that come from a field: the answer of their cards; missing in the column for cards without an answer. */
  value?: unknown;
  /** The cards of the column, in their order. */
  item: GridItem[];
  itemsOrder: string[];
}

/** A column in the form in which boards store it. */
export type StoredColumn = Pick<BoardColumn, '_id' | 'color'> & { title?: string };

export interface BoardParts {
  columns?: StoredColumn[] | null;
  workflow?: Workflow | null;
  boardFields?: FormField[] | null;
  /** The name of the field whose answers are the columns. */
  columnField?: string | null;
  items?: GridItem[] | null;
  suffix?: string;
}

/** The titles of new boards. They are text keys; people may call a column "FAQ", which is one, too. */
const GIVEN = ['TODO2', 'INPROGRESS', 'ZUVEXADONE'];
export const columnTitle = (title = ''): string => (GIVEN.includes(title) ? translateKey(title) : translateStoredText(title));

type Head = Omit<BoardColumn, 'item' | 'itemsOrder'>;

export const isPerson = ({ type }: FormField): boolean => type === FormFieldType.user;

/** The field whose answers are the columns until somebody chooses another one. People are used only if no other field fits. */
export const firstField = (fields: readonly FormField[]): FormField | undefined =>
  fields.find((field) => !isPerson(field)) ?? fields[0];

export function arrangeCards(board: BoardParts): BoardColumn[] {
  const { items, columnField, workflow, columns, suffix = '' } = board;
  const heads = headsOf(board);
  const placeOf = (card: GridItem): number => {
    if (columnField) {
      const answer = storedValueOf(getAtPath(card, `${columnField}${suffix}`));
      return heads.findIndex(({ value }) => storedValueOf(value) === answer);
    }
    const id: unknown = columns?.length || !workflow ? card.kanbanColumnId : stepOf(card);
    return Math.max(
      0,
      heads.findIndex(({ _id }) => _id === id),
    );
  };
  const cards = heads.map((): GridItem[] => []);
  const others: GridItem[] = [];
  for (const card of items ?? []) (cards[placeOf(card)] ?? others).push(card);
  const arranged = heads.map((head, at) => withCards(head, cards[at]));
  // Without a single column, nobody could add the first card.
  const isBare = Boolean(columnField) && !heads.length;
  return others.length || isBare ? [...arranged, withCards({ title: translateKey('WITHOUTVALUE') }, others)] : arranged;
}

/** Remembers the order of cards that people have moved by hand, for each column. */
export class CardOrder {
  private readonly columns = new Map<string, string[]>();

  keep(column: BoardColumn): void {
    this.columns.set(keyOf(column), column.itemsOrder);
  }

  /** New cards stand before those that were moved. */
  apply(board: BoardColumn[]): BoardColumn[] {
    return board.map((column) => {
      const order = this.columns.get(keyOf(column));
      if (!order) return column;
      const placeOf = ({ _id }: GridItem): number => order.indexOf(String(_id));
      const cards = column.item.toSorted((one, other) => placeOf(one) - placeOf(other));
      return withCards(column, cards);
    });
  }
}

export const keyOf = ({ _id, value, title }: Head): string => _id ?? `${String(value)} ${title}`;

const withCards = (head: Head, item: GridItem[]): BoardColumn => ({
  ...head,
  item,
  itemsOrder: item.map(({ _id }) => String(_id)),
});

function headsOf({ columns, workflow, boardFields, columnField, items, suffix = '' }: BoardParts): Head[] {
  if (!columnField) {
    const stored: StoredColumn[] = columns?.length ? columns : (workflow?.steps ?? []);
    return stored.map(({ _id, title, color }) => ({ _id, title: columnTitle(title), color }));
  }
  const field = boardFields?.find(({ name }) => name === columnField);
  if (field && isPerson(field)) return peopleOn(items ?? [], `${columnField}${suffix}`);
  if (field && isYesOrNoField(field)) {
    return [true, false].map((value) => ({ title: translateKey(value ? 'ZUVEXAYES' : 'ZUVEXANO'), value }));
  }
  const colors = field?.valuesColor ?? [];
  return (field?.values ?? []).flatMap((choice: unknown) => {
    const value = storedValueOf(choice);
    const color = colors.find(({ key }) => key === value)?.value;
    return isEmptyValue(value) ? [] : { title: titleOfChoice(choice, field?.translate), value, color };
  });
}

/** All people who are assigned to a card, sorted by name. */
function peopleOn(cards: readonly GridItem[], path: string): Head[] {
  const columns = new Map<string, Head>();
  for (const card of cards) {
    const person = getAtPath<{ _id?: string } | null>(card, path);
    if (person?._id) columns.set(person._id, { _id: person._id, title: titleOfChoice(person), value: person });
  }
  return [...columns.values()].sort((one, other) => one.title.localeCompare(other.title));
}

const stepOf = (card: GridItem): unknown => (card.workflowState ?? card.mission?.workflowState)?.stepId;
