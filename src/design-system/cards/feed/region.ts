import type { CardEntry } from '../card-entry';
import type { OpenedParts } from './opened-parts';

/** What a region sees of the card that it stands in. */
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
  /** The reader has come near it. */
  readonly isVisible: boolean;
  readonly opened: OpenedParts;
  emit(name: string, detail?: unknown): unknown;
}

/** Draws nothing where the post has nothing for it. */
export type Region = (card: FeedCard) => unknown;
