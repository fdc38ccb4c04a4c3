/** Questions and articles of the wiki, as cards of the feed and as rows. */
import { roleName } from '@helpers/role-name';
import { type DateInput, relativeTimeFromNow } from '@helpers/dates';
import { getFeedMedia } from '@helpers/feed-media';
import { userDisplayName } from '@helpers/text';
import type { CardEntry, CardUser } from '../card-entry';
import { attachmentIcon, documentsOf, hasFeedAttachment, isOfflineRecord, raiser, topLeftBadge, unsentLines } from './feed-parts';
import { type AnyRecord, fallbackText, textOf } from './record-parts';
import { askForTranslation, isTranslatable } from './translation';

export interface QuestionRecord {
  _id?: string;
  _ect?: DateInput | null;
  date?: DateInput | null;
  title?: string | null;
  user?: CardUser | null;
  isWiki?: boolean | null;
  version?: number | string | null;
  tags?: string[] | null;
  document?: AnyRecord | null;
  documents?: AnyRecord[] | null;
  enableTranslation?: boolean | null;
  userLanguage?: string | null;
}

/**
 * Two signatures, so that a caller who surely has a question gets an entry without checking for
 * undefined.
 */
export function questionToCardEntry(question: QuestionRecord, host?: Element | null): CardEntry;
export function questionToCardEntry(question: QuestionRecord | null | undefined, host?: Element | null): CardEntry | undefined;
export function questionToCardEntry(question: QuestionRecord | null | undefined, host?: Element | null): CardEntry | undefined {
  if (!question) return undefined;
  const { user, userLanguage } = question;
  // Read once, because the heading text, the check for a translation and the text sent for
  // translation must be the same.
  const title = textOf(question.title);
  const { type, mediaSrc } = getFeedMedia(question);
  // Tapping the attachment icon raises an event from `host` that asks 'app-questions' to open the
  // 'question-dialog' with this question as `feed`.
  const open = raiser(host, 'question-dialog', 'app-questions', { feed: question });
  return {
    type: 'card-feed',
    heading: user?._id ? userDisplayName(user) : '',
    subheadings: [subheadingOf(question), ...unsentLines(question)],
    title,
    tags: question.tags,
    user,
    mediaSrc,
    mediaType: type,
    documents: documentsOf(question),
    mediaIcons: hasFeedAttachment(question) ? [attachmentIcon(open)] : [],
    mediaBadges: isOfflineRecord(question) ? [topLeftBadge('PENDINGOFFLINE', 'stable-light')] : [],
    ...(isTranslatable(question, title) && {
      // The callback exists only for questions that can be translated; otherwise the spread adds
      // nothing. The markup helpers are loaded when it is first called, not with the card.
      translationCallback: async () => {
        const { escapeMarkup, linkifyUrls } = await import('@helpers/markup');
        // Escaping comes first: after `linkifyUrls` it would also escape the markup of the links.
        return askForTranslation(linkifyUrls(escapeMarkup(title), true), userLanguage);
      },
    }),
  };
}

function subheadingOf({ user, _ect, isWiki, version }: QuestionRecord): string {
  const role = user?.role ? `${roleName(user.role)} • ` : '';
  // A question without `_ect` reads as if written just now. The version is shown for wiki articles
  // alone, version 3 as '• v3', and a version of 0 or none is left out.
  return `${role}${relativeTimeFromNow(_ect ?? new Date())} ${isWiki && version ? ` • v${version}` : ''}`;
}

/**
 * Rows take their heading from `fallbackText`, so a question without a title still gets one where
 * it can.
 */
export function questionRowEntry(question: QuestionRecord): CardEntry {
  const { type, mediaSrc } = getFeedMedia(question);
  // The first source may be missing or not a text, in which case the row has no picture or film
  // address. The type then decides which of the two fields takes it; other types fill neither.
  const media = typeof mediaSrc[0] === 'string' ? mediaSrc[0] : undefined;
  const { user } = question;
  return {
    heading: fallbackText(question),
    users: user ? [user] : [],
    date: relativeTimeFromNow(question.date ?? question._ect),
    tags: question.tags,
    ...(type === 'video' && { rightVideoSrc: media }),
    ...(type === 'photo' && { rightImageSrc: media }),
  };
}
