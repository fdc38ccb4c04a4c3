/** A stack of cards that are swiped to one of two sides. The answer says which cards have been swiped, and to which side. */
import { mixedBy } from '@helpers/mix';

export type SwipeMode = 'text' | 'image' | 'textimage';
export type Side = 0 | 1;

export interface SwipeCard {
  key: string;
  /** The text that stands for the card in the answer. */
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
  /** For each side the cards that belong there. */
  answer?: readonly (readonly string[])[] | null;
}

const isAddress = (text: string | undefined): boolean => /^(https?|data|blob|file):/.test(text ?? '');
const fileNameOf = (address: string): string => address.split(/[?#]/)[0]?.split('/').at(-1) ?? '';

/**
 * The cards of a game. In the answer, pictures are named in the same way as in the correct answers: by their address or by
 * their file name.
 */
export function cardsOf({ mode, values, images, answer }: Deck): SwipeCard[] {
  const usesAddresses = isAddress(answer?.flat().find(Boolean));
  const pictures = (mode === 'text' ? [] : (images ?? [])).map(({ _downloadURL, _filename }) => {
    const image = _downloadURL ?? '';
    if (mode === 'image') return { image, value: usesAddresses ? image : fileNameOf(image) };
    const value = _filename ?? '';
    // A picture without a text has its own address as text, which is not shown.
    return { image, value, text: value === image ? '' : value };
  });
  const texts = (values ?? []).map((value) => ({ value: value ?? '', text: value ?? '' }));
  const cards: Omit<SwipeCard, 'key'>[] = pictures.length ? pictures : texts;
  return cards.map((card, at) => ({ ...card, key: String(at) }));
}

/** An empty card, which nobody could assign to a side. */
export const isEmptyCard = ({ text, image }: SwipeCard): boolean => !text?.trim() && !image;

/** The side to which each card was swiped, according to the answer. Cards that are missing are still in the stack. */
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

/** Mixes the cards. The order is the same whenever the question is opened. */
export const mixCards = (cards: readonly SwipeCard[]): SwipeCard[] => mixedBy(cards, ({ value, key }) => `${value} ${key}`);

/**
 * The side to which a released card goes. `progress` is the position of its middle, as a share of the width. Undefined when
 * the card returns to the stack.
 */
export const sideOfThrow = (progress: number): Side | undefined => (progress < 0.3 ? 0 : progress > 0.7 ? 1 : undefined);

/** Whether a card is among the expected ones. An address also matches if one of the two contains the other; texts have to be equal. */
export const isExpected = (entry: string, expected: readonly string[]): boolean =>
  expected.some(
    (right) => right === entry || (isAddress(entry) && entry.includes(right)) || (isAddress(right) && right.includes(entry)),
  );
