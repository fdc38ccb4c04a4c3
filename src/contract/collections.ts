/** What client and backend must know alike about the collections: their names and the rules that hold for their records. */

/** Collections with two names: plural in addresses and on the device, singular in aggregations and related queries. */
const SINGULAR_NAMES: Record<string, string> = {
  missiondescriptions: 'missiondescription',
  groups: 'group',
  feedsComments: 'feedsComment',
  questionsAnswers: 'questionsAnswer',
};
const OTHER_NAMES: Record<string, string> = {
  customforms: 'missiondescriptions',
  lessondescriptions: 'missiondescriptions',
  users: 'user',
  notificationsquelm: 'notifications',
  ...Object.fromEntries(Object.entries(SINGULAR_NAMES).map(([plural, singular]) => [singular, plural])),
};

/** One name for a collection, whichever of its names is given. */
export function pluralCollectionName(name: string): string {
  return OTHER_NAMES[name] ?? name;
}

export function singularCollectionName(name: string): string {
  const plural = pluralCollectionName(name);
  return SINGULAR_NAMES[plural] ?? plural;
}

/** Records that belong to no tenant. */
export const COLLECTIONS_WITHOUT_TENANT = [
  'tenants',
  'currencies',
  'language',
  'aclPermission',
  'icons',
  'giphy',
  'unsplash',
  'googlemaps',
];

/** Records that are saved without an access list: everybody of the tenant may read them. */
// prettier-ignore
export const COLLECTIONS_WITHOUT_ACL = [
  'tenants', 'groups', 'aclRole', 'aclPermission', 'aclPermissionList', 'currencies', 'language', 'hierarchy',
  'locationtypes', 'custommodels', 'tags', 'badges', 'coursecategories', 'missioncategories', 'tagGroups',
];

/** Records that are created by POST and replaced whole by PUT. */
export const GROUP_LIKE_COLLECTIONS = ['groups'];

/** Records whose ids are typed texts. */
export const COLLECTIONS_WITH_TEXT_IDS = ['aclPermission'];

/** Fields that never leave the backend. */
export const SECRET_FIELDS = ['password', 'passwordHash', 'token', 'accessToken', 'secret', 'resetToken'];
