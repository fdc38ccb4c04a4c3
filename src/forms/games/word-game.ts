/** Who lies where in a game of words: slots hold some, and what they do not hold is free. */
import { mixedBy } from '@design-system/foundation/helpers/mix';

export interface WordGame {
  /** Those that are offered; a word may be there twice. */
  words: readonly string[];
  slots: readonly (readonly string[])[];
  /** How many words each slot takes. */
  room: readonly number[];
}

/** A word where it lies now: in a slot, or among the free ones. */
export interface PlacedWord {
  text: string;
  slot?: number;
  /** Its place in the slot. */
  at: number;
}

/** The free words, each with its place among those that are offered. */
export function freeWords({ words, slots }: Pick<WordGame, 'words' | 'slots'>): PlacedWord[] {
  const placed = new Map<string, number>();
  for (const word of slots.flat()) placed.set(word, (placed.get(word) ?? 0) + 1);
  return words.flatMap((text, at) => {
    const count = placed.get(text) ?? 0;
    placed.set(text, count - 1);
    return count > 0 ? [] : { text, at };
  });
}

const isFull = ({ slots, room }: WordGame, slot: number): boolean => (slots[slot]?.length ?? 0) >= (room[slot] ?? 0);

export const takes = (game: WordGame, slot: number | undefined): boolean => slot === undefined || !isFull(game, slot);

/** Nothing is left to place, or there is no place left. */
export const isComplete = (game: WordGame): boolean =>
  !freeWords(game).length || game.slots.every((_, slot) => isFull(game, slot));

export const canBePlayed = ({ words, room }: WordGame): boolean => words.length > 0 && room.some((count) => count > 0);

/** The slots after a word went to another one, or back to the free ones; nothing when it stays. */
export function moveWord(game: WordGame, { text, slot, at }: PlacedWord, to?: number): string[][] | undefined {
  if (slot === to || !takes(game, to)) return undefined;
  const slots = game.slots.map((words) => [...words]);
  if (slot !== undefined) slots[slot]?.splice(at, 1);
  if (to !== undefined) slots[to]?.push(text);
  return slots;
}

/** The next slot with room on the way of an arrow key; behind the first one lie the free words. */
export function slotBeside(game: WordGame, slot: number | undefined, step: 1 | -1): number | undefined {
  for (let to = (slot ?? -1) + step; to >= 0 && to < game.slots.length; to += step) if (!isFull(game, to)) return to;
  return step > 0 ? slot : undefined;
}

export const firstFreeSlot = (game: WordGame): number | undefined => {
  const slot = game.slots.findIndex((_, index) => !isFull(game, index));
  return slot < 0 ? undefined : slot;
};

/** One word a slot, as answers are stored: all places in their order, empty ones too. Nothing placed is no answer. */
export const answerOfSlots = (slots: readonly (readonly string[])[]): string[] | null =>
  slots.some(({ length }) => length) ? slots.map(([word = '']) => word) : null;

export const slotsOfAnswer = (answer: unknown, count: number): string[][] => {
  const words = Array.isArray(answer) ? (answer as unknown[]) : [];
  return Array.from({ length: count }, (_, index) => (words[index] ? [String(words[index])] : []));
};

/** Each right word is offered as often as it is needed, also where a stored list names it once. */
export function offeredWords(values: readonly string[] | null | undefined, answer: readonly string[]): string[] {
  const offered = [...(values ?? [])].filter(Boolean);
  const missing = freeWords({ words: answer.filter(Boolean), slots: [offered] });
  return [...offered, ...missing.map(({ text }) => text)];
}

/** 1 when two of the shown texts are the same, else 0. */
export function hasDuplicateValues(texts: readonly string[]): 0 | 1 {
  const shown = texts.map((text) => text.trim());
  return new Set(shown).size < shown.length ? 1 : 0;
}

/** A text of the sentence, or the place in the answer that a gap stands for. */
export type SentencePiece = string | number;

/**
 * Cuts a sentence at its marked words, "((so))". In another language the gaps may stand in another order: each belongs to
 * the answer that it marks, and only where none fits does the order decide.
 */
export function cutSentence(sentence: string, answer: readonly string[] = []): SentencePiece[] {
  const parts = sentence.split(/\(\((.*?)\)\)/s);
  const marked = parts.filter((_, index) => index % 2).map((word) => word.trim());
  const places: (number | undefined)[] = marked.map(() => undefined);
  answer.forEach((word, place) => {
    const gap = marked.findIndex((text, index) => places[index] === undefined && text === word.trim());
    if (gap >= 0) places[gap] = place;
  });
  const count = Math.max(marked.length, answer.length);
  const left = Array.from({ length: count }, (_, place) => place).filter((place) => !places.includes(place));
  return parts.flatMap((part, index) => {
    if (index % 2) return places[(index - 1) / 2] ?? (left.shift() as number);
    return part ? part : [];
  });
}

/** An order that is the same at each drawing, and not the one in which they are given. */
export function shuffled<Entry>(entries: readonly Entry[], textOf: (entry: Entry) => string = String): Entry[] {
  const mixed = mixedBy(entries, (entry, at) => `${textOf(entry)} ${at}`);
  const isAsGiven = mixed.length > 1 && mixed.every((entry, at) => entry === entries[at]);
  return isAsGiven ? [...mixed.slice(1), mixed[0] as Entry] : mixed;
}
