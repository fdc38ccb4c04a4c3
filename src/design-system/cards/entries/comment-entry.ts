/** A comment or an answer as a row. */
import { type DateInput, relativeTimeFromNow } from '@helpers/dates';
import { unescapeMarkup } from '@helpers/escape-markup';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { compactList } from '@helpers/objects';
import { canRead } from '@helpers/read-languages';
import { words } from '@helpers/words';
import type { Mention } from '@models/mention';
import type { CardEntry, CardUser } from '../card-entry';
import { replaceMentions } from './mentions';
import { authorName } from './record-parts';
import { askForTranslation } from './translation';

export interface CommentRecord {
  user?: CardUser | null;
  userRef?: string | null;
  text?: string | null;
  mediaSrc?: string[] | null;
  date?: DateInput | null;
  _ect?: DateInput | null;
  mentions?: Mention[] | null;
  parentRef?: string | null;
  userLanguage?: string | null;
}

export function toCommentCardConfig(comment: CommentRecord): CardEntry {
  const { user, mentions, userLanguage } = comment;
  // The text was escaped when it was sent; the row shows it as it was typed.
  const text = typeof comment.text === 'string' ? unescapeMarkup(comment.text) : '';
  const [media] = compactList([comment.mediaSrc].flat() as string[]);
  const isForeign = Boolean(userLanguage) && !canRead(userLanguage);
  return {
    heading: authorName(comment),
    // A comment may have both a text and a picture or video.
    subheadings: compactList([text && replaceMentions(text, mentions), media]),
    date: relativeTimeFromNow(comment.date ?? comment._ect),
    users: user ? [user] : [],
    avatarSize: 'medium',
    avatarFrame: 'circle',
    mentions,
    allowOrientation: true,
    isCommentMedia: Boolean(media) && !text,
    isChildComment: Boolean(comment.parentRef),
    ...(isForeign && isSentence(text) && { translationCallback: () => translate(text, userLanguage) }),
  };
}

const isSentence = (text: string): boolean => Boolean(text) && !text.endsWith('.gif') && !isCloudinaryUrl(text);

function translate(text: string, userLanguage: string | null | undefined): Promise<string | undefined> {
  // A typed "<" that opens no tag can leave nothing of the text: then it is translated as it stands.
  return askForTranslation(words(text) || text, userLanguage);
}
