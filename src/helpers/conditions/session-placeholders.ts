import { PERSONAL_FIELDS } from '@contract/personal-fields';
import { readSession } from '../host-bridge';
import { getAtPath } from '../objects';
import { asWritten, hasText, keysIn, withTexts } from '../texts';
import type { ConditionSession } from './condition-list';

/** Placeholders for values of the current session, in conditions, computed values and filters. */
export enum SessionPlaceholder {
  sessionUser = '#sessionUser#',
  sessionUserId = '#sessionUserId#',
  sessionUserName = '#sessionUserName#',
  sessionUserEmail = '#sessionUserEmail#',
  sessionUserFirstname = '#sessionUserFirstname#',
  sessionUserLastname = '#sessionUserLastname#',
  sessionLocation = '#sessionLocation#',
  sessionLocationId = '#sessionLocationId#',
  sessionLocationClientId = '#sessionLocationClientId#',
  sessionLocationTitle = '#sessionLocationTitle#',
  sessionLocationAddress = '#sessionLocationAddress#',
  sessionCreatorId = '#sessionCreatorId#',
  sessionCreatorName = '#sessionCreatorName#',
  sessionCreatorEmail = '#sessionCreatorEmail#',
  sessionOwnerId = '#sessionOwnerId#',
  sessionOwnerName = '#sessionOwnerName#',
  sessionOwnerEmail = '#sessionOwnerEmail#',
  sessionDateNow = '#sessionDateNow#',
}

/**
 * "#sessionLocationCustomregion#" stands for the attribute `region` of the selected store; "#sessionUserCustom…#" does the
 * same for the user.
 */
const CUSTOM_ATTRIBUTE = /^#session(Location|User)Custom(.+)#$/;

interface NamedRecord {
  _id?: string;
  [attribute: string]: unknown;
}

/** The choices of a translated form are keys in the answers. `written` gives the words of its author, `shown` those that people read. */
export interface AnswerWords {
  written(answer: string): string;
  shown(answer: string): string;
}

/** The part of the session that placeholders read. */
export interface PlaceholderSession {
  /** The backend reads those of a company; the client has its own. */
  words?: AnswerWords;
  user?: NamedRecord | null;
  userId?: string | null;
  selectedLocation?: NamedRecord | null;
  selectedMission?: object | null;
}

/** The part of the session that forms read. */
export type FormSession = ConditionSession & PlaceholderSession;

const peopleOf = ({ selectedMission }: PlaceholderSession) =>
  (selectedMission ?? {}) as { creator?: NamedRecord | null; owner?: NamedRecord | null };

const VALUES: Record<SessionPlaceholder, (session: PlaceholderSession) => unknown> = {
  [SessionPlaceholder.sessionUser]: openPartOf,
  [SessionPlaceholder.sessionUserId]: ({ userId }) => userId,
  [SessionPlaceholder.sessionUserName]: ({ user }) => user?.username,
  [SessionPlaceholder.sessionUserEmail]: ({ user }) => user?.email,
  [SessionPlaceholder.sessionUserFirstname]: ({ user }) => user?.firstName,
  [SessionPlaceholder.sessionUserLastname]: ({ user }) => user?.lastName,
  [SessionPlaceholder.sessionLocation]: ({ selectedLocation }) => selectedLocation,
  [SessionPlaceholder.sessionLocationId]: ({ selectedLocation }) => selectedLocation?._id,
  [SessionPlaceholder.sessionLocationClientId]: ({ selectedLocation }) => selectedLocation?.clientid,
  [SessionPlaceholder.sessionLocationTitle]: ({ selectedLocation }) => selectedLocation?.title,
  [SessionPlaceholder.sessionLocationAddress]: ({ selectedLocation }) => selectedLocation?.address,
  [SessionPlaceholder.sessionDateNow]: () => new Date(),
  [SessionPlaceholder.sessionCreatorId]: (session) => peopleOf(session).creator?._id ?? session.userId,
  [SessionPlaceholder.sessionCreatorName]: (session) => peopleOf(session).creator?.username ?? session.user?.username,
  [SessionPlaceholder.sessionCreatorEmail]: (session) => peopleOf(session).creator?.email ?? session.user?.email,
  // Without an owner the user's email address takes the place of the id: stored forms rely on that.
  [SessionPlaceholder.sessionOwnerId]: (session) => peopleOf(session).owner?._id ?? session.user?.email,
  [SessionPlaceholder.sessionOwnerName]: (session) => peopleOf(session).owner?.username,
  [SessionPlaceholder.sessionOwnerEmail]: (session) => peopleOf(session).owner?.email,
};

/** The user without his personal fields: forms write values of the session into answers, which the form's author reads. */
function openPartOf({ user }: PlaceholderSession): object | null | undefined {
  return user && Object.fromEntries(Object.entries(user).filter(([name]) => !PERSONAL_FIELDS.includes(name)));
}

const isFixed = (text: string): text is SessionPlaceholder => Object.hasOwn(VALUES, text);

export function isSessionPlaceholder(value: unknown): value is string {
  return typeof value === 'string' && (isFixed(value) || CUSTOM_ATTRIBUTE.test(value));
}

const OWN_WORDS: AnswerWords = {
  written: asWritten,
  // A key whose text is still on its way stays: answers are stored.
  shown: (answer) => (keysIn(answer).every(hasText) ? withTexts(answer) : answer),
};

export const wordsOf = ({ words = OWN_WORDS }: PlaceholderSession = {}): AnswerWords => words;

export const currentSession = (): PlaceholderSession => readSession<PlaceholderSession>() ?? {};

/** The session with this store as the selected one, whichever store is open. */
export function sessionAt(store: object | null | undefined): FormSession {
  const { groups, roles, tenant, userPermission, selectedMissionDescription, user, userId, selectedMission } =
    readSession<FormSession>() ?? {};
  const selectedLocation = store as FormSession['selectedLocation'];
  const ofUser = { groups, roles, tenant, userPermission, user, userId };
  return { ...ofUser, selectedMission, selectedMissionDescription, selectedLocation };
}

/** The value that a placeholder stands for, or undefined. */
export function resolveSessionPlaceholder(placeholder: string, session = currentSession()): unknown {
  if (isFixed(placeholder)) return VALUES[placeholder](session) ?? undefined;
  const [, kind, attribute] = CUSTOM_ATTRIBUTE.exec(placeholder) ?? [];
  if (!attribute) return undefined;
  return getAtPath(kind === 'Location' ? session.selectedLocation : openPartOf(session), attribute) ?? undefined;
}
