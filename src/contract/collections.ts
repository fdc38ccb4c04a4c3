/** What client and backend must know alike about the collections: their names and the rules that hold for their records. */

export interface CollectionRules {
  /** The name in aggregations, related queries and archives. */
  singular?: string;
  /** The name on the public API. */
  publicName?: string;
  /** The records belong to no tenant. */
  noTenant?: true;
  /** The records are saved without an access list. */
  noAcl?: true;
  noTags?: true;
  /** The records can be imported from a file. */
  import?: true;
  /** The records are created by POST and replaced whole by PUT. */
  groupLike?: true;
  /** The ids are typed texts. */
  textIds?: true;
  /** Another service answers in the collection's place. */
  outside?: true;
  /** Picture of an empty list, and another name of the records. */
  picture?: string;
}

/** A collection without a row has tenant, access list and tags, and cannot be imported. */
// prettier-ignore
const RULES: Record<string, CollectionRules> = {
  aclPermission:        { noTenant: true, noAcl: true, noTags: true, textIds: true },
  aclPermissionList:    { noTags: true },
  aclRole:              { noAcl: true, noTags: true },
  catalogs:             { import: true },
  currencies:           { noTenant: true, noAcl: true, noTags: true },
  customapps:           { noAcl: true },
  custommodelinstances: { noTags: true, import: true, publicName: 'custom-model-instances' },
  custommodels:         { noTags: true },
  dashboards:           { picture: 'dashboard' },
  emailEvents:          { noAcl: true },
  feeds:                { picture: 'feed' },
  feedsComments:        { singular: 'feedsComment' },
  files:                { picture: 'file' },
  geofilters:           { import: true },
  giphy:                { outside: true, noTenant: true, noAcl: true, noTags: true },
  googlemaps:           { outside: true, noTenant: true, noAcl: true },
  groups:               { singular: 'group', groupLike: true, noAcl: true, import: true },
  hierarchy:            { noTags: true },
  icons:                { outside: true, noTenant: true, noAcl: true, noTags: true },
  language:             { noTenant: true, noAcl: true, noTags: true },
  locations:            { import: true, picture: 'location' },
  locationtypes:        { import: true },
  missiondescriptions:  { singular: 'missiondescription', picture: 'campaign' },
  missions:             { import: true, picture: 'mission' },
  notes:                { picture: 'note' },
  operation:            { noTenant: true, noAcl: true },
  photos:               { import: true, picture: 'photo' },
  products:             { import: true },
  publicAPITokens:      { noAcl: true },
  questions:            { import: true },
  questionsAnswers:     { singular: 'questionsAnswer', import: true },
  salesdata:            { import: true },
  samlResponse:         { noAcl: true },
  tenants:              { noTenant: true, noAcl: true, noTags: true },
  translations:         { import: true },
  unsplash:             { outside: true, noTenant: true, noAcl: true, noTags: true },
  user:                 { import: true, picture: 'user' },
  violetproducts:       { outside: true, noTenant: true, noAcl: true },
  workplace_groups:     { outside: true, noTenant: true, noAcl: true },
};

/** The collections whose records need no rules of their own. */
// prettier-ignore
const PLAIN_COLLECTIONS = [
  'activity', 'aisles', 'algorithmResults', 'arexperience', 'armodel', 'autorenewConfig', 'badges', 'battledescriptions',
  'broadcasts', 'calendarEvents', 'campaignfilters', 'channel', 'channels', 'chartdefinitions', 'comments', 'contacts',
  'coursecategories', 'courses', 'customFormFields', 'customviews', 'deep_learning_json_files',
  'emailSuppressionList', 'filesFolders', 'folders', 'gridstate', 'hashtags', 'htmltemplates', 'incentives',
  'incentivesKpi', 'internalIssues', 'lessondatas', 'lessons', 'liveshoppings', 'locations_geocode', 'memos', 'messages',
  'mirrordata', 'missioncategories', 'missiondatas', 'missiondescriptiontemplates', 'notifications', 'payments', 'plans',
  'plans_recommendations', 'pointtransactions', 'productbatch', 'productbatchdailydata', 'salesairecommandation',
  'salesairecommandationstopsku', 'salesairecommandationstopstore', 'scorms', 'tagGroups', 'tags', 'timesheets',
  'userPasswordChange', 'violet', 'waitlistZuvexaCustomers', 'waitlistZuvexaVisits',
];

/** Every collection that the backend serves. */
export const COLLECTION_NAMES: readonly string[] = [
  ...PLAIN_COLLECTIONS,
  ...Object.keys(RULES).filter((name) => !RULES[name]?.outside),
].sort();

/** Further names that callers use. */
const ALIASES = {
  customforms: 'missiondescriptions',
  lessondescriptions: 'missiondescriptions',
  users: 'user',
  notificationsquelm: 'notifications',
};

/** The rules of the collections that have any, by their plural names. */
export const COLLECTION_RULES: ReadonlyMap<string, CollectionRules> = new Map(Object.entries(RULES));

const pluralNames = new Map(Object.entries(ALIASES));
for (const [plural, { singular }] of COLLECTION_RULES) if (singular) pluralNames.set(singular, plural);

/** One name for a collection, whichever of its names is given. */
export const pluralCollectionName = (name: string): string => pluralNames.get(name) ?? name;

export function singularCollectionName(name: string): string {
  const plural = pluralCollectionName(name);
  return COLLECTION_RULES.get(plural)?.singular ?? plural;
}

const collectionsWith = (rule: keyof CollectionRules): string[] =>
  [...COLLECTION_RULES].filter(([, rules]) => rules[rule]).map(([name]) => name);

/** Records that belong to no tenant. */
export const COLLECTIONS_WITHOUT_TENANT = collectionsWith('noTenant');

/** Records that are saved without an access list: everybody of the tenant may read them. */
export const COLLECTIONS_WITHOUT_ACL = collectionsWith('noAcl');

/** Records that are created by POST and replaced whole by PUT. */
export const GROUP_LIKE_COLLECTIONS = collectionsWith('groupLike');

/** Records whose ids are typed texts. */
export const COLLECTIONS_WITH_TEXT_IDS = collectionsWith('textIds');

/** Fields that never leave the backend. */
export const SECRET_FIELDS = ['password', 'passwordHash', 'token', 'accessToken', 'secret', 'resetToken'];
