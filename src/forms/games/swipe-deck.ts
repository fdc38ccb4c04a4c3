/** A stack of cards, each of which is thrown to one of two sides. The answer tells which have been thrown, and where. */
import { mixedBy } from '@design-system/foundation/helpers/mix';

export type SwipeMode = 'text' | 'image' | 'textimage';
export type Side = 0 | 1;

export interface SwipeCard {
  key: string;
  /** As it is reported. */
  value: string;
  text?: string;
  image?: string;
}

export interface CardPicture {
  _downloadURL?: string | null;
  _filename?: string | null;
}

export interface Deck {
  mode: SwipeMode;
  values?: readonly (string | null)[] | null;
  images?: readonly CardPicture[] | null;
  /** The right cards of each side. */
  answer?: readonly (readonly string[])[] | null;
}

const isAddress = (text: string | undefined): boolean => /^(https?|data|blob|file):/.test(text ?? '');
const fileNameOf = (address: string): string => address.split(/[?#]/)[0]?.split('/').at(-1) ?? '';

/** Pictures are reported as the right cards name them: by their address, or by the name of their file. */
export function cardsOf({ mode, values, images, answer }: Deck): SwipeCard[] {
  const usesAddresses = isAddress(answer?.flat().find(Boolean));
  const pictures = (mode === 'text' ? [] : (images ?? [])).map(({ _downloadURL, _filename }) => {
    const image = _downloadURL ?? '';
    if (mode === 'image') return { image, value: usesAddresses ? image : fileNameOf(image) };
    const value = _filename ?? '';
    // A picture without a text bears its own address.
    return { image, value, text: value === image ? '' : value };
  });
  const texts = (values ?? []).map((value) => ({ value: value ?? '', text: value ?? '' }));
  const cards: Omit<SwipeCard, 'key'>[] = pictures.length ? pictures : texts;
  return cards.map((card, at) => ({ ...card, key: String(at) }));
}

/** What nobody can read or see cannot be sorted. */
export const isEmptyCard = ({ text, image }: SwipeCard): boolean => !text?.trim() && !image;

/** Where each card lies by the answer; those that are missing wait in the stack. */
export function sidesOf(cards: readonly SwipeCard[], answer: unknown): Map<string, Side> {
  const sides = new Map<string, Side>();
  const lists = Array.isArray(answer) ? (answer as unknown[]) : [];
  for (const side of [0, 1] as const) {
    for (const value of [lists[side] ?? []].flat()) {
      const card = cards.find((one) => one.value === value && !sides.has(one.key));
      if (card) sides.set(card.key, side);
    }
  }
  return sides;
}

export function answerOfSides(cards: readonly SwipeCard[], sides: ReadonlyMap<string, Side>): string[][] | null {
  const thrownTo = (side: Side): string[] => cards.filter(({ key }) => sides.get(key) === side).map(({ value }) => value);
  return sides.size ? [thrownTo(0), thrownTo(1)] : null;
}

/** Mixed, and the same when the question is opened again. */
export const mixCards = (cards: readonly SwipeCard[]): SwipeCard[] => mixedBy(cards, ({ value, key }) => `${value} ${key}`);

/** To which side a card flies that is let go there; its middle has come to this share of the width. */
export const sideOfThrow = (progress: number): Side | undefined => (progress < 0.3 ? 0 : progress > 0.7 ? 1 : undefined);

/** Addresses are compared by what they contain, texts as a whole. */
export const isExpected = (entry: string, expected: readonly string[]): boolean =>
  expected.some(
    (right) => right === entry || (isAddress(entry) && entry.includes(right)) || (isAddress(right) && right.includes(entry)),
  );
