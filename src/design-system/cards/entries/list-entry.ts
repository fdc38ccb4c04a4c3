/**
 * From a record to its row, in lists, pickers and search alike. A new kind of record needs no line here: the general rule
 * finds its name, a text and a picture.
 */
import { formatDistanceKm } from '@helpers/format';
import { readSession } from '@helpers/host-bridge';
import { userDisplayName } from '@helpers/text';
import { currentLanguageCode } from '@helpers/texts';
import { asTyped } from '../../widgets/render-tag';
import type { CardEntry, CardUser } from '../card-entry';
import { getOwnershipRoleTags } from '../tags/role-tags';
import { stateTag } from '../tags/tag-parts';
import { type ChannelRecord, toChannelCardConfig } from './channel-entry';
import { toCommentCardConfig } from './comment-entry';
import { type CustomModel, customModelEntry } from './custom-model-entry';
import { documentEntry, fileEntry, folderEntry } from './document-entry';
import { batchEntry, commerceEntry, productEntry } from './goods-entry';
import { formEntry, missionEntry, missionOf } from './mission-entry';
import { contactEntry, paymentEntry, personEntry, rankEntry } from './people-entry';
import { eventEntry, memoEntry, memoListEntry, noteEntry } from './planning-entry';
import { questionRowEntry } from './question-entry';
import { type AnyRecord, type MaybeText, fallbackText, iconOf, linesOf, pictureOf, textOf } from './record-parts';
import { customerEntry, queueFigureEntry } from './queue-entry';
import { roleTitle } from './session-titles';
import { storeEntry, visitEntry } from './store-entry';
import type { Taker } from '@helpers/taker';

/** The rule for every kind of record that has none of its own. */
function anyEntry(item: AnyRecord): CardEntry {
  const { description, text, address, imageData, image, icon, background, tags, vip, distance } = item;
  return {
    heading: fallbackText(item),
    subheadings: [textOf(description) || textOf(text) || (address ? asTyped(textOf(address)) : undefined)],
    imgSrc: pictureOf(imageData, image, icon, background),
    icon: iconOf(icon),
    avatarFrame: 'square',
    tags: Array.isArray(tags) ? tags : undefined,
    vip: Boolean(vip),
    distance: formatDistanceKm(distance),
  };
}

interface Post {
  title?: MaybeText;
  description?: MaybeText;
  pollTitle?: MaybeText;
  user?: CardUser | null;
  photosSrc?: unknown[] | null;
}

/** Most posts have no title: their heading is the author's name. */
const postEntry = ({ title, description, pollTitle, user, photosSrc }: Post): CardEntry => ({
  heading: textOf(title) || userDisplayName(user),
  subheadings: [textOf(description) || textOf(pollTitle)],
  ...(photosSrc?.length ? { imgSrc: pictureOf(photosSrc[0]), avatarFrame: 'square' } : { users: [user] }),
});

const dashboardEntry = (dashboard: AnyRecord): CardEntry => ({
  ...anyEntry(dashboard),
  icon: iconOf(dashboard['icon']) ?? 'dashboard',
  avatarFrame: 'square',
  tagElements: getOwnershipRoleTags(dashboard),
});

/** Drafts and former apps stand in the same list as the one that people use, which gets a tag. */
const appEntry = (app: AnyRecord): CardEntry => ({
  heading: fallbackText(app),
  imgSrc: pictureOf(app['appIcon']),
  icon: 'layout',
  avatarFrame: 'square',
  ...(app['_id'] === readSession<{ customApp?: AnyRecord }>()?.customApp?.['_id'] && {
    tagElements: [stateTag('ISACTIVE', 'success-to-success-20')],
  }),
});

const chartTypeEntry = (type: AnyRecord): CardEntry => ({
  heading: fallbackText(type),
  subheadings: [textOf(type['description'])],
  icon: iconOf(type['icon']),
  avatarColor: textOf(type['avatarColor']) || undefined,
  avatarFrame: 'square',
});

/** A text of the company, in the reader's language. */
const translationEntry = (text: AnyRecord): CardEntry => ({
  heading: textOf(text[currentLanguageCode()]) || textOf(text['value']) || textOf(text['key']),
});

/** What somebody has answered in a lesson. */
const attemptEntry = (attempt: { missiondescription?: object | null; owner?: CardUser | null }): CardEntry => ({
  heading: fallbackText(attempt.missiondescription ?? attempt),
  subheadings: linesOf(userDisplayName(attempt.owner)),
  users: [attempt.owner],
});

/** Older roles have no title of their own. */
const roleEntry = (role: AnyRecord): CardEntry => ({ ...anyEntry(role), heading: textOf(role['title']) || roleTitle(role) });

const teamChatEntry = (channel: ChannelRecord): CardEntry => toChannelCardConfig(channel, true);

/** From the kind of record to the function that makes its row. Each function names the fields that it reads. */
const ENTRIES: Partial<Record<string, Taker<[item: object], CardEntry>>> = {
  users: personEntry,
  user: personEntry,
  videocallusers: personEntry,
  userranks: rankEntry,
  payments: paymentEntry,
  contacts: contactEntry,
  locations: storeEntry,
  visits: visitEntry,
  waitlistZuvexaVisits: customerEntry,
  waitliststats: queueFigureEntry,
  missions: missionEntry,
  missiondatas: (item: never) => missionEntry(missionOf(item, 'missiondatas')),
  lessondatas: attemptEntry,
  missiondescriptions: formEntry,
  missiondescriptiontemplates: formEntry,
  memos: memoEntry,
  memolist: memoListEntry,
  notes: noteEntry,
  calendarEvents: eventEntry,
  feeds: postEntry,
  violetproducts: commerceEntry,
  products: productEntry,
  productbatch: batchEntry,
  files: fileEntry,
  folders: folderEntry,
  filesFolders: documentEntry,
  customapps: appEntry,
  dashboards: dashboardEntry,
  charttype: chartTypeEntry,
  translations: translationEntry,
  aclRole: roleEntry,
  comments: toCommentCardConfig,
  feedsComments: toCommentCardConfig,
  questionsAnswers: toCommentCardConfig,
  questions: questionRowEntry,
  channel: (item: ChannelRecord) => toChannelCardConfig(item),
  channels: teamChatEntry,
};

export function toListEntry(item: unknown, entityType = '', customModel?: CustomModel | null): CardEntry {
  if (item === null || typeof item !== 'object') return { heading: fallbackText(item) };
  if (customModel?._id) return customModelEntry(item as AnyRecord, customModel);
  const toEntry = Object.hasOwn(ENTRIES, entityType) ? ENTRIES[entityType] : undefined;
  return toEntry ? toEntry(item) : anyEntry(item as AnyRecord);
}
