/**
 * What a reader has opened in a post: the whole text, its translation, another photo. A list removes the cards of posts
 * that are out of sight; it keeps this for when they are drawn again.
 */
import { closestElement } from '@helpers/dom';

export interface OpenedParts {
  isExpanded?: boolean;
  /** The text that was translated: another one needs another translation. */
  translatedFrom?: string;
  translatedText?: string;
  isTranslationShown?: boolean;
  slide?: number;
}

const lists = new WeakMap<Element, Map<string, OpenedParts>>();

export function openedPartsOf(card: Element, id: string | undefined): OpenedParts {
  if (!id) return {};
  const list = closestElement(card, 'zux-grid') ?? card;
  const posts = lists.get(list) ?? new Map<string, OpenedParts>();
  lists.set(list, posts);
  const parts = posts.get(id) ?? {};
  posts.set(id, parts);
  return parts;
}
