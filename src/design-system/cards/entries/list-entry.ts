/**
 * From a record to its row, in lists, pickers and search alike. A new kind of record needs no line here: the general rule
 * finds its name, a text and a picture.
 */
import { type DateInput, formatDate, formatPeriod, relativeTimeFromNow } from '../../foundation/helpers/dates';
import { fileIconFromExtension, getFileColor, isImageFile, isVideoFile } from '../../foundation/helpers/file-types';
import { designSystemPipes, formatDistanceKm } from '../../foundation/helpers/format';
import { readSession } from '../../foundation/helpers/host-bridge';
import { videoPosterUrl } from '../../foundation/helpers/media-url';
import { compactList } from '../../foundation/helpers/objects';
import { participationBadge } from '../../foundation/helpers/participation';
import { userDisplayName } from '../../foundation/helpers/text';
import { currentLanguageCode, translateKey } from '../../foundation/helpers/texts';
import { asTyped } from '../../widgets/render-tag';
import type { CardEntry, CardUser, LocationKpiValue } from '../card-entry';
import { type BatchRecord, getProductBatchStatusTag } from '../tags/batch-tags';
import { getMissionValidationTag, type MissionState } from '../tags/mission-tags';
import { getAclRoleTags, getOwnershipRoleTags } from '../tags/role-tags';
import { type ChannelRecord, toChannelCardConfig } from './channel-entry';
import { toCommentCardConfig } from './comment-entry';
import { type CustomModel, customModelEntry } from './custom-model-entry';
import { formEntry, missionEntry, missionOf } from './mission-entry';
import { questionRowEntry } from './question-entry';
import { type AnyRecord, fallbackText, iconOf, pictureOf, textOf } from './record-parts';

type MaybeText = string | null;

/** Lines that people typed; empty ones are left out. */
const lines = (...texts: unknown[]): CardEntry['subheadings'] => compactList(texts.map(textOf)).map(asTyped);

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

type Person = CardUser & { aclRole?: { title?: MaybeText } | null };

function personEntry(user: Person): CardEntry {
  const name = userDisplayName(user);
  return {
    heading: name || fallbackText(user),
    users: [user],
    subheadings: name === user.email ? [] : lines(user.email),
    tagElements: getAclRoleTags(user),
  };
}

const rankEntry = ({
  user,
  rank,
  points,
}: {
  user?: Person | null;
  rank?: number | null;
  points?: number | null;
}): CardEntry => ({
  ...(user ? personEntry(user) : {}),
  rank,
  points,
});

const contactEntry = (contact: CardUser & { company?: MaybeText; telephone?: MaybeText }): CardEntry => ({
  heading: userDisplayName(contact) || fallbackText(contact),
  users: [contact],
  subheadings: lines(contact.company, contact.telephone),
});

interface Store {
  title?: MaybeText;
  address?: MaybeText;
  imageData?: MaybeText;
  type?: { title?: MaybeText } | null;
  kpiData?: unknown;
  vip?: boolean | null;
  distance?: unknown;
  /** When the user was there. */
  lastVisit?: DateInput | null;
  /** What the user can do there. */
  availableMissions?: number | null;
}

function storeEntry(store: Store): CardEntry {
  const type = textOf(store.type?.title);
  const { lastVisit, availableMissions: total } = store;
  return {
    heading: fallbackText(store),
    place: textOf(store.address),
    imgSrc: pictureOf(store.imageData),
    icon: 'store',
    avatarFrame: 'square',
    subheadings: lastVisit ? [translateKey('VISITEDON', { date: formatDate(lastVisit, 'L') })] : undefined,
    tagElements: [
      ...(total ? [{ innerHTML: translateKey('MISSIONSTODO', { total }), color: 'app-color' }] : []),
      ...(type ? [{ innerHTML: asTyped(type), color: 'stable-to-stable-20' }] : []),
    ],
    kpiData: Array.isArray(store.kpiData) ? (store.kpiData as LocationKpiValue[]) : undefined,
    vip: Boolean(store.vip),
    distance: formatDistanceKm(store.distance),
  };
}

type Visit = MissionState & { location?: Store | null; finishedDate?: DateInput | null; endTime?: DateInput | null };

const visitEntry = (visit: Visit): CardEntry => ({
  heading: textOf(visit.location?.title) || fallbackText(visit),
  imgSrc: pictureOf(visit.location?.imageData),
  icon: 'store',
  avatarFrame: 'square',
  tagElements: [
    ...(visit.finishedDate ? [{ innerHTML: formatPeriod(visit.finishedDate, visit.endTime), isDate: true }] : []),
    ...(typeof visit.validated === 'boolean' ? [getMissionValidationTag(visit)] : []),
  ],
});

interface Memo {
  _id?: string | string[];
  duedate?: DateInput | null;
  done?: number | null;
  total?: number | null;
  users?: CardUser[] | null;
}

const memoEntry = (memo: Memo): CardEntry => ({
  heading: fallbackText(memo),
  icon: 'todo',
  avatarFrame: 'square',
  tagElements: memo.duedate ? [{ innerHTML: formatDate(memo.duedate, 'L'), isDate: true }] : [],
  usersInline: memo.users,
});

const memoListEntry = ({ _id, done, total, users }: Memo): CardEntry => ({
  heading: textOf([_id].flat()[0]),
  icon: 'todo',
  avatarFrame: 'square',
  progress: total ? `${done ?? 0}/${total}` : undefined,
  usersInline: users,
});

const noteEntry = (note: { text?: MaybeText; user?: CardUser | null; date?: DateInput | null; _ect?: DateInput }): CardEntry => ({
  heading: textOf(note.text) || fallbackText(note),
  users: [note.user],
  subheadings: lines(userDisplayName(note.user)),
  date: relativeTimeFromNow(note.date ?? note._ect),
});

interface CalendarEvent {
  participantStatus?: MaybeText;
  startDate?: DateInput | null;
  endDate?: DateInput | null;
  allDay?: boolean | null;
  address?: MaybeText;
  imageData?: unknown;
  creator?: CardUser | null;
}

function eventEntry(event: CalendarEvent): CardEntry {
  const { title, color } = participationBadge(event, readSession<{ userId?: string }>()?.userId);
  return {
    heading: fallbackText(event),
    place: textOf(event.address),
    imgSrc: pictureOf(event.imageData),
    // Who invites is seen where the event has no picture.
    ...(event.creator && !pictureOf(event.imageData) ? { users: [event.creator] } : { icon: 'calendar', avatarFrame: 'square' }),
    tagElements: [
      { innerHTML: formatPeriod(event.startDate, event.endDate, event.allDay), isDate: true },
      { innerHTML: translateKey(title), color },
    ],
  };
}

interface Post {
  title?: MaybeText;
  description?: MaybeText;
  user?: CardUser | null;
  photosSrc?: unknown[] | null;
}

/** Most posts have no title: then it is theirs who write them. */
const postEntry = ({ title, description, user, photosSrc }: Post): CardEntry => ({
  heading: textOf(title) || userDisplayName(user),
  subheadings: [textOf(description)],
  ...(photosSrc?.length ? { imgSrc: pictureOf(photosSrc[0]), avatarFrame: 'square' } : { users: [user] }),
});

interface Product {
  reference?: MaybeText;
  price?: number | null;
  image?: unknown;
  outofstock?: boolean | null;
}

const productEntry = (product: Product): CardEntry => ({
  heading: fallbackText(product),
  subheadings: lines(product.reference, designSystemPipes.currency.transform(product.price)),
  imgSrc: pictureOf(product.image),
  icon: 'product',
  avatarFrame: 'square',
  tagElements: product.outofstock ? [{ innerHTML: translateKey('OUTOFSTOCK'), color: 'danger-to-danger-20' }] : [],
});

function batchEntry(batch: BatchRecord & { product?: Product | null; productTitle?: MaybeText; productReference?: MaybeText }) {
  const { product } = batch;
  return {
    heading: (product && fallbackText(product)) || textOf(batch.productTitle) || fallbackText(batch),
    subheadings: lines(product?.reference ?? batch.productReference),
    imgSrc: pictureOf(product?.image),
    icon: 'product',
    avatarFrame: 'square',
    tagElements: compactList([getProductBatchStatusTag(batch)]),
  } satisfies CardEntry;
}

interface StoredFile {
  _filename?: MaybeText;
  _downloadURL?: MaybeText;
  size?: number | null;
  mimeType?: MaybeText;
  _lmt?: DateInput;
  _ect?: DateInput;
}

function fileEntry(file: StoredFile): CardEntry {
  const { _downloadURL: url, size } = file;
  const date = formatDate(file._lmt ?? file._ect, 'L');
  return {
    heading: textOf(file._filename) || fallbackText(file),
    subheadings: [compactList([typeof size === 'number' ? designSystemPipes.fileSize.transform(size) : '', date]).join(' • ')],
    imgSrc: previewOf(file),
    icon: url || file.mimeType === 'wiki' ? fileIconFromExtension(file) : 'file',
    avatarColor: getFileColor(file),
    avatarFrame: 'square',
  };
}

/** Pictures show themselves, videos a still. */
export function previewOf(file: StoredFile): string | undefined {
  const address = pictureOf(file._downloadURL);
  if (!address) return undefined;
  if (isVideoFile(file)) return videoPosterUrl(address);
  return isImageFile(file) ? address : undefined;
}

interface StoredFolder {
  name?: MaybeText;
  count?: number | null;
}

function folderEntry(folder: StoredFolder): CardEntry {
  const { count } = folder;
  return {
    heading: fallbackText(folder),
    subheadings: typeof count === 'number' ? [translateKey('FILECOUNT', { smart_count: count })] : [],
    icon: 'folder',
    avatarFrame: 'square',
  };
}

/** Of a list that holds both. */
const documentEntry = (row: StoredFile & StoredFolder & { fftype?: string }): CardEntry =>
  row.fftype === 'folder' ? folderEntry(row) : fileEntry(row);

const dashboardEntry = (dashboard: AnyRecord): CardEntry => ({
  ...anyEntry(dashboard),
  icon: iconOf(dashboard['icon']) ?? 'dashboard',
  avatarFrame: 'square',
  tagElements: getOwnershipRoleTags(dashboard),
});

const chartTypeEntry = (type: AnyRecord): CardEntry => ({
  heading: fallbackText(type),
  subheadings: [textOf(type['description'])],
  icon: iconOf(type['icon']),
  avatarColor: textOf(type['avatarColor']) || undefined,
  avatarFrame: 'square',
});

/** A text of the tenant, as its reader's language has it. */
const translationEntry = (text: AnyRecord): CardEntry => ({
  heading: textOf(text[currentLanguageCode()]) || textOf(text['value']) || textOf(text['key']),
});

const teamChatEntry = (channel: ChannelRecord): CardEntry => toChannelCardConfig(channel, true);

/** Each row knows what it reads of its records. */
const ENTRIES: Partial<Record<string, (item: never) => CardEntry>> = {
  ...{ users: personEntry, user: personEntry, videocallusers: personEntry, userranks: rankEntry, contacts: contactEntry },
  ...{ locations: storeEntry, visits: visitEntry },
  ...{ missions: missionEntry, missiondatas: (item: never) => missionEntry(missionOf(item, 'missiondatas')) },
  ...{ missiondescriptions: formEntry, missiondescriptiontemplates: formEntry },
  ...{ memos: memoEntry, memolist: memoListEntry, notes: noteEntry, calendarEvents: eventEntry, feeds: postEntry },
  ...{ products: productEntry, productbatch: batchEntry, files: fileEntry, folders: folderEntry, filesFolders: documentEntry },
  ...{ dashboards: dashboardEntry, charttype: chartTypeEntry, translations: translationEntry },
  ...{
    comments: toCommentCardConfig,
    feedsComments: toCommentCardConfig,
    questionsAnswers: toCommentCardConfig,
    questions: questionRowEntry,
  },
  ...{ channel: (item: ChannelRecord) => toChannelCardConfig(item), channels: teamChatEntry },
};

export function toListEntry(item: unknown, entityType = '', customModel?: CustomModel | null): CardEntry {
  if (item === null || typeof item !== 'object') return { heading: fallbackText(item) };
  if (customModel?._id) return customModelEntry(item as AnyRecord, customModel);
  const toEntry = Object.hasOwn(ENTRIES, entityType) ? ENTRIES[entityType] : undefined;
  return toEntry ? toEntry(item as never) : anyEntry(item as AnyRecord);
}
