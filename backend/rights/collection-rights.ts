/**
 * Who may write in which collection. The access list of a record decides who reads it; most records are changed only
 * by whoever is responsible for them, some are common work.
 */
import { COLLECTIONS_WITHOUT_ACL, COLLECTIONS_WITHOUT_TENANT } from '@contract/collections';

/**
 * - `readers`: common work; whoever may read a record may change it.
 * - `owners`: creator, owner, listed editors and the groups with write access.
 * - `managers`: master data of the tenant, kept by managers.
 * - `administrators`: accounts, rights and settings.
 */
export type Writers = 'readers' | 'owners' | 'managers' | 'administrators';

// prettier-ignore
const WRITERS: Record<Exclude<Writers, 'owners'>, string[]> = {
  readers: [
    'aisles', 'calendarEvents', 'channel', 'channels', 'contacts', 'custommodelinstances', 'liveshoppings', 'memos',
    'photos', 'productbatch', 'productbatchdailydata', 'timesheets', 'waitlistZuvexaCustomers', 'waitlistZuvexaVisits',
  ],
  managers: [
    'armodel', 'badges', 'campaignfilters', 'catalogs', 'coursecategories', 'geofilters', 'locations',
    'locations_geocode', 'locationtypes', 'missioncategories', 'salesdata', 'tagGroups', 'translations',
  ],
  administrators: [
    'aclPermissionList', 'customapps', 'custommodels', 'emailSuppressionList', 'hierarchy', 'htmltemplates',
    'internalIssues', 'payments', 'pointtransactions', 'user', 'userPasswordChange',
    ...COLLECTIONS_WITHOUT_ACL,
  ],
};

const writers = new Map<string, Writers>();
for (const [who, names] of Object.entries(WRITERS)) for (const name of names) writers.set(name, who as Writers);

/** Roles that keep a collection in order: they may change and delete what others have written. */
const MODERATORS: Record<string, string[]> = {
  custommodels: ['creator'],
  feedsComments: ['quelm_manager'],
  questions: ['quelm_manager'],
  questionsAnswers: ['quelm_manager'],
};
export const moderatorsOf = (collectionName: string): string[] => MODERATORS[collectionName] ?? [];

/** Lists inside a record to which every reader adds entries of the own, such as the replies to a comment. */
const SHARED_LISTS: Record<string, string> = { feedsComments: 'comments', questionsAnswers: 'comments' };
export const sharedListOf = (collectionName: string): string | undefined => SHARED_LISTS[collectionName];

export const writersOf = (collectionName: string): Writers => writers.get(collectionName) ?? 'owners';

/** Only administrators read these. */
const READ_BY_ADMINISTRATORS = new Set([
  'emailEvents',
  'emailSuppressionList',
  'internalIssues',
  'operation',
  'publicAPITokens',
  'samlResponse',
  'userPasswordChange',
]);
export const isForAdministrators = (collectionName: string): boolean => READ_BY_ADMINISTRATORS.has(collectionName);

const withoutTenant = new Set(COLLECTIONS_WITHOUT_TENANT);
const withoutAcl = new Set(COLLECTIONS_WITHOUT_ACL);
export const hasTenant = (collectionName: string): boolean => !withoutTenant.has(collectionName);
export const hasAcl = (collectionName: string): boolean => !withoutAcl.has(collectionName);
