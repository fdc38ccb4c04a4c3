/** What a post shows, and in which order: one list of regions for each place where it stands. */
import type { CardEntry } from '../card-entry';

/** "some-attachments" shows only the first of them. */
export type RegionName =
  | ('block-overlay' | 'scheduled-date' | 'title' | 'description' | 'feed-tags' | 'feed-translate' | 'media' | 'ui-fields')
  | ('middle-actions' | 'shared-feed' | 'shared-event' | 'feed-icons' | 'top-actions' | 'chart' | 'poll' | 'link-previews')
  | ('bottom-actions' | 'first-comment' | 'footer-actions' | 'attachment' | 'some-attachments');

export interface FeedView {
  modalMode: boolean;
  detailView: boolean;
}

/** While a post waits for its release, its `body` is left out. */
interface View {
  head?: RegionName[];
  body: RegionName[];
  foot?: RegionName[];
}

const WORDS: RegionName[] = ['scheduled-date', 'title', 'description'];
const FOOT: RegionName[] = ['bottom-actions', 'first-comment', 'footer-actions'];

/** A post with photos, a video or a sound, in a list. */
const normal = (hasText: boolean): View => ({
  // prettier-ignore
  body: [
    ...WORDS,
    ...(hasText
      ? (['feed-tags', 'feed-translate', 'media', 'ui-fields'] as const)
      : (['feed-translate', 'media', 'ui-fields', 'feed-tags'] as const)),
    'middle-actions', 'shared-feed', 'feed-icons', 'top-actions', 'chart',
  ],
  foot: FOOT,
});

/** The same post in a dialog. */
const MODAL: View = {
  // prettier-ignore
  body: [
    ...WORDS, 'feed-tags', 'feed-translate', 'media', 'link-previews', 'ui-fields', 'middle-actions', 'shared-feed', 'feed-icons',
    'top-actions', 'chart', 'poll',
  ],
  foot: [...FOOT, 'attachment'],
};

const plain = (isModal: boolean, hasLinks: boolean): View => ({
  body: [...WORDS, 'link-previews', 'feed-tags'],
  // prettier-ignore
  foot: [
    'ui-fields', 'feed-translate', 'chart',
    ...(isModal ? (['poll'] as const) : hasLinks ? [] : (['some-attachments'] as const)),
    'shared-event', 'shared-feed', 'middle-actions', 'feed-icons', 'top-actions', ...FOOT,
    ...(isModal ? (['attachment'] as const) : []),
  ],
});

/** A post beside its picture, which fills the rest of the screen. */
const DETAIL: View = {
  body: [],
  // prettier-ignore
  foot: [
    ...WORDS, 'ui-fields', 'feed-tags', 'feed-translate', 'shared-event', 'middle-actions', 'shared-feed', 'feed-icons',
    'top-actions', 'first-comment', 'bottom-actions', 'footer-actions',
  ],
};

/** Parts that are left out while a post waits: all that can be done with it then is to release or reject it. */
const NOT_WHILE_WAITING: RegionName[] = ['middle-actions', 'feed-icons'];

export function regionsOf(entry: CardEntry, { modalMode, detailView }: FeedView): RegionName[] {
  if (detailView) return DETAIL.foot ?? [];
  const hasText = Boolean(entry.description || entry.title);
  const view = !entry.mediaSrc?.length
    ? plain(modalMode, Boolean(entry.linkPreviews?.length))
    : modalMode
      ? MODAL
      : normal(hasText);
  const { foot = [] } = view;
  return entry.showBottomActionsOnly ? foot.filter((name) => !NOT_WHILE_WAITING.includes(name)) : [...view.body, ...foot];
}
