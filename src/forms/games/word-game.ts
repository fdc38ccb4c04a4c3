/** The rules of games in which words are put into slots. Words that are in no slot are free. */
import { mixedBy } from '@helpers/mix';

export interface WordGame {
  /** All words of the game. A word may occur twice. */
  words: readonly string[];
  slots: readonly (readonly string[])[];
  /** How many words fit into each slot. */
  room: readonly number[];
  /** The slots in the order in which they stand, where it is another one. */
  order?: readonly number[];
}

/** A word and where it is now: in a slot, or free. */
export interface PlacedWord {
  text: string;
  slot?: number;
  /** The index within the slot, or within all words if the word is free. */
  at: number;
}

/** The free words, with their indexes within all words. */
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

const orderOf = ({ slots, order }: WordGame): readonly number[] => order ?? slots.map((_, slot) => slot);

/** Whether all words have been placed, or all slots are full. */
export const isComplete = (game: WordGame): boolean =>
  !freeWords(game).length || game.slots.every((_, slot) => isFull(game, slot));

export const canBePlayed = ({ words, room }: WordGame): boolean => words.length > 0 && room.some((count) => count > 0);

/** The slots after a word was moved to another slot, or back to the free ones. Undefined when it cannot be moved there. */
export function moveWord(game: WordGame, { text, slot, at }: PlacedWord, to?: number): string[][] | undefined {
  if (slot === to || !takes(game, to)) return undefined;
  const slots = game.slots.map((words) => [...words]);
  if (slot !== undefined) slots[slot]?.splice(at, 1);
  if (to !== undefined) slots[to]?.push(text);
  return slots;
}

/**
 * The slot to which an arrow key moves a word: the next one with room in that direction. Undefined means the free words,
 * which come before the first slot.
 */
export function slotBeside(game: WordGame, slot: number | undefined, step: 1 | -1): number | undefined {
  const order = orderOf(game);
  for (let at = order.indexOf(slot ?? -1) + step; at >= 0 && at < order.length; at += step)
    if (!isFull(game, order[at])) return order[at];
  return step > 0 ? slot : undefined;
}

export const firstFreeSlot = (game: WordGame): number | undefined => orderOf(game).find((slot) => !isFull(game, slot));

/**
 * The answer of a game with one word in each slot: all words in the order of the slots, with empty texts for empty slots.
 * Null when no word has been placed.
 */
export const answerOfSlots = (slots: readonly (readonly string[])[]): string[] | null =>
  slots.some(({ length }) => length) ? slots.map(([word = '']) => word) : null;

export const slotsOfAnswer = (answer: unknown, count: number): string[][] => {
  const words = Array.isArray(answer) ? (answer as unknown[]) : [];
  return Array.from({ length: count }, (_, index) => (words[index] ? [String(words[index])] : []));
};

/** The words that are offered, with the correct words added that are missing or needed more often. */
export function offeredWords(values: readonly string[] | null | undefined, answer: readonly string[]): string[] {
  const offered = [...(values ?? [])].filter(Boolean);
  const missing = freeWords({ words: answer.filter(Boolean), slots: [offered] });
  return [...offered, ...missing.map(({ text }) => text)];
}

/** Answers 1 when two of the texts are equal, else 0. */
export function hasDuplicateValues(texts: readonly string[]): 0 | 1 {
  const shown = texts.map((text) => text.trim());
  return new Set(shown).size < shown.length ? 1 : 0;
}

/** A part of a sentence: a text, or for a gap the index of its word in the answer. */
export type SentencePiece = string | number;

/**
 * Cuts a sentence into texts and gaps. Missing words are marked as in "It is ((so))". In a translated sentence the gaps may
 * have another order: each gap belongs to the answer whose word it contains, and otherwise to the next one that is left.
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

/** Mixes entries into an order that is the same each time, but not the original one. */
export function shuffled<Entry>(entries: readonly Entry[], textOf: (entry: Entry) => string = String): Entry[] {
  const mixed = mixedBy(entries, (entry, at) => `${textOf(entry)} ${at}`);
  const isAsGiven = mixed.length > 1 && mixed.every((entry, at) => entry === entries[at]);
  return isAsGiven ? [...mixed.slice(1), mixed[0] as Entry] : mixed;
}
