/** The pictures, videos or sounds that a post or question shows. */
import { compactList } from './objects';

export interface FeedMedia {
  type: '' | 'photo' | 'video' | 'audio';
  mediaSrc: unknown[];
}

interface EventMedia {
  photosSrc?: unknown[];
  photo?: unknown;
  audiosSrc?: unknown[];
  videosSrc?: unknown[];
}

interface Entry {
  event?: EventMedia | null;
  photosSrc?: unknown[];
  imageData?: unknown;
  videoData?: unknown;
  image?: { _downloadURL?: unknown } | null;
  videoSrc?: unknown;
  audioSrc?: unknown;
  broadcast?: { bambuserPayload?: { preview?: unknown } } | null;
  plan?: { background?: { _downloadURL?: unknown } } | null;
  question?: { imageData?: unknown; videoData?: unknown } | null;
}

type Candidate = [type: FeedMedia['type'], source: unknown];

/**
 * A list counts by its length alone: an empty one lets the search go on to the next candidate, but
 * `[null]` would end it.
 */
const isThere = ([, source]: Candidate): boolean => (Array.isArray(source) ? source.length > 0 : Boolean(source));

/**
 * An event shows only its own media. With `includePlanOrQuestion`, a post without media shows those of the course or
 * question that it announces.
 */
export function getFeedMedia(entry: object | null | undefined, includePlanOrQuestion = false): FeedMedia {
  const item = (entry ?? {}) as Entry;
  // An event without media gives the empty type and an empty list even where the entry has
  // `photosSrc`, as the fields beside the event are not looked at.
  const [type, source] = (item.event ? mediaOfEvent(item.event) : mediaOfEntry(item, includePlanOrQuestion)) ?? ['', []];
  // One address and a list of them take the same shape here: `'a'` becomes `['a']`, and `['a',
  // 'b']` stays flat.
  return { type, mediaSrc: compactList([source].flat()) };
}

/**
 * The order decides, as the first candidate with content wins: an event with both a video and
 * photos shows the video.
 */
const mediaOfEvent = ({ photosSrc, photo, audiosSrc, videosSrc }: EventMedia): Candidate | undefined =>
  (
    [
      ['video', videosSrc],
      ['audio', audiosSrc],
      ['photo', photo],
      ['photo', photosSrc],
    ] satisfies Candidate[]
  ).find(isThere);

function mediaOfEntry(item: Entry, includePlanOrQuestion: boolean): Candidate | undefined {
  const { plan, question } = item;
  // Here `photosSrc` comes first: `['a']` beside a `videoData` gives the photo, while an empty
  // list passes the turn to `imageData`.
  const own: Candidate[] = [
    ['photo', item.photosSrc],
    ['photo', item.imageData],
    ['video', item.videoData],
    ['photo', item.image?._downloadURL],
    ['video', item.videoSrc],
    ['audio', item.audioSrc],
    ['photo', item.broadcast?.bambuserPayload?.preview],
  ];
  const found = own.find(isThere);
  if (found || !includePlanOrQuestion || !(plan || question)) return found;
  return ['photo', plan?.background?._downloadURL || question?.imageData || question?.videoData];
}
