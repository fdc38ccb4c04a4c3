import type { CardEntry } from '../card-entry';
import type { OpenedParts } from './opened-parts';

/** What a region (one part of a post's card) can read of the card around it. */
export interface FeedCard extends HTMLElement {
  readonly entry: CardEntry;
  readonly modalMode: boolean;
  readonly previewMode: boolean;
  readonly detailView: boolean;
  readonly eventMode: boolean;
  readonly linkPreviewMode: boolean;
  readonly preventAutoPlayMedia?: boolean | null;
  readonly playerCommand?: string;
  readonly currentSlideIndex: number;
  /** Whether the reader has scrolled near the card. */
  readonly isVisible: boolean;
  readonly opened: OpenedParts;
  emit(name: string, detail?: unknown): unknown;
}

/** Draws one part of a post, or nothing where the post has no such part. */
export type Region = (card: FeedCard) => unknown;
