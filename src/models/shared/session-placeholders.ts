/*
 * Tells whether a text stands for a value of the session and looks that value up. Fixed
 * placeholders go through a table of reader functions; other texts are matched against a pattern
 * that yields a record and an attribute path. The session is handed in with each lookup and
 * nothing is kept between calls. A text that fits neither way resolves to undefined.
 */
import { getAtPath } from '@design-system/foundation/helpers/objects';

/** Texts that conditions, computed values and filters hold in place of a value of the current session. */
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
  sessionDateNow = '#sessionDateNow#',
  sessionCreatorId = '#sessionCreatorId#',
  sessionCreatorName = '#sessionCreatorName#',
  sessionCreatorEmail = '#sessionCreatorEmail#',
  sessionOwnerId = '#sessionOwnerId#',
  sessionOwnerName = '#sessionOwnerName#',
  sessionOwnerEmail = '#sessionOwnerEmail#',
}

/** "#sessionLocationCustomregion#" stands for the attribute `region` of the selected location, and likewise for the user. */
const CUSTOM_ATTRIBUTE = /^#session(Location|User)Custom(.+)#$/;

interface NamedRecord {
  _id?: string;
  [attribute: string]: unknown;
}

/** What placeholders read of the session. */
export interface PlaceholderSession {
  user?: NamedRecord | null;
  userId?: string | null;
  selectedLocation?: NamedRecord | null;
  selectedMission?: { creator?: NamedRecord | null; owner?: NamedRecord | null } | null;
}

/**
 * The Record type makes the compiler demand a reader for each member of the enum, so a new
 * placeholder cannot be added without one. Readers run at lookup, which is why sessionDateNow
 * gives the moment of the call and not that of loading.
 */
const VALUES: Record<SessionPlaceholder, (session: PlaceholderSession) => unknown> = {
  [SessionPlaceholder.sessionUser]: ({ user }) => user,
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
  // Without a selected mission, or with a creator that has no _id, the current user stands in:
  // creator 'a' and userId 'b' give 'a', a null creator gives 'b'.
  [SessionPlaceholder.sessionCreatorId]: ({ selectedMission, userId }) => selectedMission?.creator?._id ?? userId,
  [SessionPlaceholder.sessionCreatorName]: ({ selectedMission, user }) => selectedMission?.creator?.username ?? user?.username,
  [SessionPlaceholder.sessionCreatorEmail]: ({ selectedMission, user }) => selectedMission?.creator?.email ?? user?.email,
  // Stored forms rely on the e-mail address here.
  [SessionPlaceholder.sessionOwnerId]: ({ selectedMission, user }) => selectedMission?.owner?._id ?? user?.email,
  [SessionPlaceholder.sessionOwnerName]: ({ selectedMission }) => selectedMission?.owner?.username,
  [SessionPlaceholder.sessionOwnerEmail]: ({ selectedMission }) => selectedMission?.owner?.email,
};

/**
 * An own-property test keeps inherited names such as "toString" from passing as placeholders.
 */
const isFixed = (text: string): text is SessionPlaceholder => Object.hasOwn(VALUES, text);

export function isSessionPlaceholder(value: unknown): value is string {
  return typeof value === 'string' && (isFixed(value) || CUSTOM_ATTRIBUTE.test(value));
}

/** The value that a placeholder stands for, or nothing. */
export function resolveSessionPlaceholder(placeholder: string, session: PlaceholderSession): unknown {
  // Null becomes undefined, so callers meet one sign for a missing value, while 0, false and an
  // empty text are kept.
  if (isFixed(placeholder)) return VALUES[placeholder](session) ?? undefined;
  // A text that does not match gives null; the empty array then leaves both names undefined
  // instead of making the destructuring throw.
  const [, kind, attribute] = CUSTOM_ATTRIBUTE.exec(placeholder) ?? [];
  if (!attribute) return undefined;
  return getAtPath(kind === 'Location' ? session.selectedLocation : session.user, attribute) ?? undefined;
}
