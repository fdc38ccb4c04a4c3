/** Posts of the news, and the event that a post announces. */
import { html } from 'lit';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { type DateInput, formatDate, isDateAfter, relativeTimeFromNow } from '@helpers/dates';
import { getFeedMedia } from '@helpers/feed-media';
import { readPermissions, readSession, sendHostRequest } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { ANSWERS, EVENT_ANSWERS, countAnswers, hasAnswered } from '@helpers/event-answers';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Mention } from '@models/mention';
import type { CardEntry, CardUser, MediaBadge } from '../card-entry';
import { attachmentIcon, documentsOf, hasFeedAttachment, isOfflineRecord, raiser, topLeftBadge, unsentLines } from './feed-parts';
import { replaceMentions } from './mentions';
import { type AnyRecord, authorName, pictureOf } from './record-parts';
import { groupTitles } from './session-titles';
import { askForTranslation, isTranslatable } from './translation';

interface Broadcast {
  date?: DateInput | null;
  finalViewCountList?: unknown[] | null;
  bambuserPayload?: { type?: string; preview?: string } | null;
}

interface Poll {
  poll?: { title?: string | null } | null;
  pollIsLong?: boolean | null;
  pollTitle?: string | null;
  pollQuestion1?: string;
  pollQuestion2?: string;
  pollQuestion3?: string;
  pollQuestion4?: string;
  pollQuestion5?: string;
  pollChartDefinition?: unknown;
  pollChartConfig?: unknown;
  pollTotal?: number;
  pollBarTotal?: number;
}

export interface PostRecord extends Poll {
  _id?: string;
  _ect?: DateInput | null;
  date?: DateInput | null;
  startDate?: DateInput | null;
  postType?: string | null;
  userRef?: string | null;
  validated?: boolean | null;
  user?: CardUser | null;
  missiondescription?: { title?: string | null; icon?: unknown } | null;
  color?: string | null;
  isOnline?: boolean | null;
  description?: string | null;
  descriptionTranslated?: string | null;
  enableTranslation?: boolean | null;
  userLanguage?: string | null;
  tags?: string[] | null;
  mentions?: Mention[] | null;
  linkPreviews?: unknown[] | null;
  /**
   * Turned into a card entry of its own by the same function. If only sharedFeedRef is set, the
   * card gets null instead, which keeps a share whose post is absent apart from a post that shares
   * nothing (undefined).
   */
  sharedFeed?: PostRecord | null;
  sharedFeedRef?: string | null;
  document?: AnyRecord | null;
  documents?: AnyRecord[] | null;
  question?: AnyRecord | null;
  plan?: AnyRecord | null;
  isLikedByMe?: boolean | null;
  firstComment?: AnyRecord | null;
  group?: string[] | null;
  unvalidatedGroup?: string[] | null;
  mediaDimension?: unknown;
  broadcast?: Broadcast | null;
  event?: (FeedEvent & { _id?: string }) | null;
}

/** `detailView` is for the opened post, not for its card in a list. */
export function feedToCardEntry(post: PostRecord, host?: Element | null, detailView?: boolean): CardEntry;
export function feedToCardEntry(
  post: PostRecord | null | undefined,
  host?: Element | null,
  detailView?: boolean,
): CardEntry | undefined;
export function feedToCardEntry(
  post: PostRecord | null | undefined,
  host?: Element | null,
  detailView = false,
): CardEntry | undefined {
  if (!post) return undefined;
  const { user, missiondescription: form, group } = post;
  const isWaiting = waitsForValidation(post);
  // Both conditions are needed: once the start date has passed, a post of type 'schedule' loses
  // the scheduled mark and gets its usual subheading.
  const isScheduled = post.postType === 'schedule' && isDateAfter(post.startDate, new Date());
  const { type, mediaSrc } = getFeedMedia(post);
  // Built before the entry because its title serves twice: it is spread into the card as
  // pollTitle, and textOfPost needs it to know whether the question is already shown.
  const poll = pollOf(post, isWaiting, detailView);
  // The nested entry for a shared post is built without host and detailView, so its clicks start
  // from the clicked element and a long poll in it appears as in a list. A post with an event gets
  // eventConfigs in place of description and translation, never both.
  return {
    type: 'card-feed',
    heading: (user?._id ? userDisplayName(user) : translateStoredText(form?.title)) || (post.userRef ? authorName(post) : ''),
    headingColor: post.color ?? undefined,
    subheadings: [subheadingOf(post, isScheduled), ...unsentLines(post)],
    scheduledDate: isScheduled ? formatDate(post.startDate, 'L LT') : undefined,
    user,
    isOnline: post.isOnline ?? undefined,
    icon: user?._id ? undefined : pictureOf(form?.icon),
    feedRef: post._id,
    groups: groupTitles(group?.length ? group : post.unvalidatedGroup),
    tags: post.tags,
    mentions: post.mentions,
    linkPreviews: post.linkPreviews ?? undefined,
    isLikedByMe: post.isLikedByMe ?? undefined,
    firstComment: post.validated === false ? undefined : post.firstComment,
    firstCommentHandler: raiser(host, 'feed-comment', 'app-feeds', { feed: post }),
    mediaSrc,
    mediaType: type,
    mediaDimension: post.mediaDimension,
    question: post.question,
    plan: post.plan,
    documents: documentsOf(post),
    sharedFeed: post.sharedFeedRef && !post.sharedFeed ? null : feedToCardEntry(post.sharedFeed),
    ...mediaMarks(post, isWaiting, host),
    extraClass: post.broadcast ? 'broadcast' : '',
    chartDefinition: post.pollChartDefinition,
    chartConfig: post.pollChartConfig,
    chartTotal: post.pollTotal,
    chartBarTotal: post.pollBarTotal,
    showBottomActionsOnly: isWaiting,
    pollIsLong: post.pollIsLong ?? undefined,
    ...poll,
    title: openQuestionOf(post, isWaiting),
    // The texts of an event stand in the event's own block.
    ...(post.event ? { eventConfigs: { ...eventPart(post.event) } } : textOfPost(post, poll.pollTitle, isWaiting, detailView)),
  };
}

/** Only its author and those who release posts are told that a post still waits for its release. */
function waitsForValidation({ _id, validated, userRef }: PostRecord): boolean {
  if (_id === 'draft' || validated !== false) return false;
  // Without the check of userRef, a post with no author would count as the reader's own when the
  // session has no userId either, since undefined equals undefined.
  const isOwn = Boolean(userRef) && userRef === readSession<{ userId?: string }>()?.userId;
  return isOwn || Boolean(readPermissions()['canCreateFeedNoValidation']);
}

function subheadingOf({ broadcast, date, startDate, _ect }: PostRecord, isScheduled: boolean): string {
  if (isScheduled) return translateKey('SCHEDULED');
  if (broadcast?.bambuserPayload?.type === 'live') return translateKey('LIVENOW');
  // The first filled date wins; with none at all the current time is used, so the post appears as
  // brand new.
  return relativeTimeFromNow(date || startDate || _ect || new Date());
}

function mediaMarks(post: PostRecord, isWaiting: boolean, host?: Element | null): Pick<CardEntry, 'mediaBadges' | 'mediaIcons'> {
  const { broadcast } = post;
  // A broadcast leaves early, so the badges for offline or waiting posts and the attachment icon
  // do not appear on it. Its play icon has a handler that does nothing.
  if (broadcast?.bambuserPayload) {
    const tags = broadcastBadges(broadcast);
    return {
      mediaBadges: [{ position: { top: true, left: true }, tags }],
      mediaIcons: [{ name: 'play', size: 'extra-large', position: { middle: true }, handler: () => undefined }],
    };
  }
  // Nothing is sent yet: raiser returns a handler, and attachmentIcon stops the click from
  // bubbling before calling it, so that elements around the icon do not react as well.
  const open = raiser(host, 'feed-dialog', 'app-feeds', { feed: post, scrollToCommentOnOpen: true });
  return {
    mediaBadges: compactList([
      isOfflineRecord(post) ? topLeftBadge('PENDINGOFFLINE', 'stable-light') : null,
      isWaiting ? topLeftBadge('PENDINGVALIDATION', 'danger') : null,
    ]),
    mediaIcons: hasFeedAttachment(post) ? [attachmentIcon(open)] : [],
  };
}

function broadcastBadges({ bambuserPayload, date, finalViewCountList }: Broadcast): MediaBadge[] {
  if (bambuserPayload?.type === 'live') return [topLeftBadge('LIVE2', 'danger')];
  const position = { top: true, left: true };
  const views = html`
    <zux-icon slot="start" size="small" name="eye"></zux-icon>
    ${finalViewCountList?.length ?? 0}
  `;
  return [
    { text: relativeTimeFromNow(date), color: 'danger', position },
    { text: views, color: 'dark', position },
  ];
}

/** Where nobody can answer the poll, the card shows its title and answers as text. */
function pollOf(post: PostRecord, isWaiting: boolean, detailView: boolean): Pick<CardEntry, 'pollTitle' | 'pollAnswers'> {
  const { poll, pollIsLong, pollTitle, pollChartDefinition } = post;
  // A post that neither waits nor is a draft adds nothing here if its poll is short or the post is
  // opened. A long poll in a list goes on to the next line and shows its title as text.
  if (!isWaiting && post._id !== 'draft' && (!pollIsLong || detailView)) return {};
  // A long poll with a title gives only that, even when a chart exists, because this check comes
  // before the one for the chart.
  if (pollIsLong && poll?.title) return { pollTitle: poll.title };
  if (pollChartDefinition) return {};
  const { pollQuestion1, pollQuestion2, pollQuestion3, pollQuestion4, pollQuestion5 } = post;
  // The list has five places whatever the poll holds; unused ones are undefined, so an answer
  // keeps the position of its field.
  return {
    pollTitle: pollTitle ?? undefined,
    pollAnswers: [pollQuestion1, pollQuestion2, pollQuestion3, pollQuestion4, pollQuestion5],
  };
}

/** The question of a poll, as the title of a post that has a text of its own. Once there is a chart, the chart's heading shows it. */
function openQuestionOf(post: PostRecord, isWaiting: boolean): string | undefined {
  const { _id, description, pollTitle, pollIsLong, pollChartDefinition } = post;
  // With no description, textOfPost may use the question as the text itself, and a title would
  // repeat it. The result may be a string or an object, so only its truthiness counts.
  const isShownElsewhere = isWaiting || _id === 'draft' || !description || pollIsLong || pollChartDefinition;
  return isShownElsewhere ? undefined : (translateStoredText(pollTitle) ?? undefined);
}

function textOfPost(
  post: PostRecord,
  shownPollTitle: string | undefined,
  isWaiting: boolean,
  detailView: boolean,
): Pick<CardEntry, 'description' | 'descriptionTranslated' | 'translationCallback'> {
  const { pollTitle, mentions, userLanguage } = post;
  const descriptionTranslated = post.descriptionTranslated ?? undefined;
  // True when the card shows the question in a poll block of its own. A waiting short poll titled
  // "Lunch?" without chart or description then keeps an empty text instead of showing "Lunch?"
  // twice.
  const hasPollBlock = (isWaiting || post._id === 'draft') && Boolean(shownPollTitle);
  let text = post.description || '';
  // An opened long poll takes its title from here because pollOf returns nothing for it unless it
  // waits or is a draft; in a list, the next branch uses the title that pollOf did return.
  if (!text && post.pollIsLong && detailView) text = post.poll?.title || pollTitle || '';
  else if (!text && !hasPollBlock) text = shownPollTitle || (post.pollChartDefinition ? '' : pollTitle) || '';
  if (!text.includes('<iframe')) text = translateStoredText(text);
  // Mentions are replaced last, so the tags go into the wording that is shown, and isTranslatable
  // judges the text with its tags.
  const description = replaceMentions(text, mentions);
  // A text borrowed from the poll's title gets no translation callback: the second test looks at
  // the stored description, not at the text built above.
  if (!isTranslatable(post, description) || (!post.description && pollTitle)) return { description, descriptionTranslated };
  return {
    description,
    descriptionTranslated,
    // A stored translation is returned at once. Otherwise the markup helper is imported only now,
    // so building the card does not load it, and the text sent for translation is the one with its
    // mention tags.
    translationCallback: async () => {
      if (descriptionTranslated) return descriptionTranslated;
      const { linkifyUrls } = await import('@helpers/markup');
      return askForTranslation(linkifyUrls(description, true), userLanguage);
    },
  };
}

interface FeedEvent {
  allDay?: boolean | null;
  title?: string | null;
  eventType?: string | null;
  tags?: string[] | null;
  startDate?: DateInput | null;
  endDate?: DateInput | null;
  /**
   * Preferred over startDate when set; an empty string also counts as set, because the choice uses
   * ??.
   */
  startDay?: string | null;
  endDay?: string | null;
  address?: string | null;
  description?: string | null;
  eventInfo?: unknown;
  documents?: unknown[] | null;
  totalUserCount?: number | null;
  creator?: CardUser | null;
  type?: string | null;
  location?: unknown;
  virtualRoomUrl?: string | null;
}

/** The block of a post that shows its event. */
export interface CalendarEventConfig extends FeedEvent {
  /**
   * Required here though optional in FeedEvent: feedEventToCalendarEvent fills in 'public' for
   * null, undefined and the empty string.
   */
  eventType: string;
  actions?: ButtonConfig[] | null;
  eventHandler?: (event?: Event) => unknown;
}

/** The event with a button for each answer, which says how many people gave it; the reader's own answer is marked. */
function eventPart(event: NonNullable<PostRecord['event']>): CalendarEventConfig {
  const userId = readSession<{ userId?: string }>()?.userId;
  const actions = ANSWERS.map((answer): ButtonConfig => {
    const [text, icon] = EVENT_ANSWERS[answer];
    const isChosen = hasAnswered(event as CalendarEvent, answer, userId);
    return {
      text: `${translateKey(text)} (${countAnswers(event as CalendarEvent, answer)})`,
      icon,
      cssClass: 'button event',
      color: isChosen ? 'app-color' : 'light',
      iconColor: isChosen ? 'light' : 'dark',
      // A click only sends the request. Counts and colours were computed from the event when the
      // entry was built, so they change once an entry is built from an updated event.
      handler: () => sendHostRequest({ type: 'answer-event', params: { event, answer } }),
    };
  });
  return feedEventToCalendarEvent(event, actions, () => sendHostRequest({ type: 'event-guests', params: { event } }));
}

export function feedEventToCalendarEvent(
  event: FeedEvent,
  actions?: ButtonConfig[] | null,
  eventHandler?: CalendarEventConfig['eventHandler'],
): CalendarEventConfig {
  // Fields are picked one by one, so extras such as the event's _id stay out of the block; the
  // handlers in eventPart keep the whole event for their requests.
  const { allDay, title, tags, address, description, eventInfo, documents } = event;
  const { totalUserCount, creator, type, location, virtualRoomUrl } = event;
  return {
    allDay,
    title,
    tags,
    startDate: event.startDay ?? event.startDate,
    endDate: event.endDay ?? event.endDate,
    address,
    description,
    eventInfo,
    documents,
    totalUserCount,
    creator,
    type,
    location,
    virtualRoomUrl,
    actions,
    eventHandler,
    eventType: event.eventType || 'public',
  };
}
