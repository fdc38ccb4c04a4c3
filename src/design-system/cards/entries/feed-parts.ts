/** What the cards of posts and of questions share. */
import { getFeedMedia } from '@helpers/feed-media';
import { dispatchGlobalEvent } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import type { MediaBadge, MediaIcon } from '../card-entry';

interface Attached {
  document?: unknown;
  documents?: readonly unknown[] | null;
  event?: { documents?: readonly unknown[] | null } | null;
  question?: unknown;
  plan?: unknown;
  videoSrc?: unknown;
  videoData?: unknown;
  audioSrc?: unknown;
}

/** The carousel shows media of one kind only: a video or sound beside photos is listed among the documents. */
export function documentsOf(item: Attached): object[] {
  const { mediaSrc } = getFeedMedia(item);
  const beside = (key: string, address: unknown): object | undefined =>
    item.event || !address || mediaSrc.includes(address) ? undefined : { _filename: translateKey(key), _downloadURL: address };
  const media = [beside('VIDEO', item.videoSrc ?? item.videoData), beside('AUDIO', item.audioSrc)];
  return [item.document, ...(item.documents ?? []), ...media].filter(Boolean) as object[];
}

export const hasFeedAttachment = (item: Attached | null | undefined): boolean =>
  Boolean(item && (item.event?.documents?.length || item.question || item.plan || documentsOf(item).length));

export const isOfflineRecord = ({ _id, isOffline }: { _id?: string | null; isOffline?: unknown }): boolean =>
  isOffline === true || (typeof _id === 'string' && _id.startsWith('offline_'));

/** Badges stand on pictures. Without one, the line below the author's name says that a post is not sent yet. */
export const unsentLines = (item: Attached & { _id?: string | null }): string[] =>
  isOfflineRecord(item) && !getFeedMedia(item).mediaSrc.length ? [translateKey('PENDINGOFFLINE')] : [];

export const topLeftBadge = (key: string, color: string): MediaBadge => ({
  text: translateKey(key),
  color,
  position: { top: true, left: true },
});

/** Makes a handler that sends an event to the pages. Without a host, the event starts from the clicked element. */
export function raiser(host: Element | null | undefined, type: string, eventTarget: string, params: object) {
  return (event?: Event): void => {
    const element = host ?? event?.target;
    if (element instanceof Element) dispatchGlobalEvent('_globalEvent', element, { type, eventTarget, params });
  };
}

export const attachmentIcon = (raise: (event?: Event) => void): MediaIcon => ({
  name: 'attachment',
  size: 'medium',
  position: { bottom: true, left: true },
  tag: true,
  handler: (event) => {
    event?.stopPropagation();
    raise(event);
  },
});
