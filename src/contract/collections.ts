/** What client and backend must both know about the collections: their names, and the rules for their records. */

export interface CollectionRules {
  /** The collection's name in aggregations, related queries and archives. */
  singular?: string;
  /** The collection's name in the public API. */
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
  /** The ids are texts that people type. */
  textIds?: true;
  /** The records come from an outside service, not from the backend's database. */
  outside?: true;
  /** The name of the picture that an empty list shows; it also serves as another name of the records. */
  picture?: string;
  /** The icon beside the records where a user chooses among them. */
  icon?: string;
  /**
   * How the keys of the texts for choosing records end: "USER" and "USERS" for "SELECTUSER", "SELECTUSERS", "SELECTEDUSER"
   * and "SELECTEDUSERS".
   */
  words?: readonly [one: string, several: string];
  /** The field with the record's name, where that is neither `title` nor `name`. */
  titleField?: string;
  /** The device keeps a copy of the records for work without a network. A list names the fields whose files are copied, too. */
  onDevice?: true | readonly string[];
  /**
   * Where the client keeps notes for itself: in the whole collection, or in these fields. Nothing that people see is read anew
   * because of them.
   */
  notes?: true | readonly string[];
  /** The device copies only this many records: the latest ones by this date field. */
  newest?: readonly [count: number, by: string];
}

const USER_NOTES = [
  ...['pendingBadges', 'homeWidgets', 'notificationSettings', 'useAutosave', 'timeLastShownTransition', 'termsOfAcceptanceDate'],
  ...[
    'target',
    'device',
    'platform',
    'uuid',
    'version',
    'mobileVersion',
    'isLowEndDevice',
    'timezone',
    'isTeam',
    'invited',
    'language',
  ],
  ...['oneSignalId', 'oneSignalAppIds', '_geoloc', '_lmt'],
];

/**
 * The rules of every collection. `{}` means: the records have a tenant, an access list and tags, and cannot be imported. Who
 * may read and write them is defined in `backend/rights/collection-rights.ts`.
 */
// prettier-ignore
const RULES = {
  aclPermission:                  { noTenant: true, noAcl: true, noTags: true, textIds: true },
  aclPermissionList:              { noTags: true },
  aclRole:                        { noAcl: true, noTags: true },
  activity:                       { notes: true },
  aisles:                         { onDevice: true },
  algorithmResults:               {},
  arexperience:                   {},
  armodel:                        {},
  autorenewConfig:                {},
  badges:                         {},
  battledescriptions:             {},
  broadcasts:                     {},
  calendarEvents:                 { picture: 'calendar' },
  campaignfilters:                {},
  catalogs:                       { import: true, icon: 'catalogue', words: ['CATALOG', 'CATALOGS'], onDevice: true },
  channel:                        { picture: 'chat' },
  channels:                       { picture: 'chat', titleField: 'name' },
  chartdefinitions:               {},
  comments:                       {},
  contacts:                       { picture: 'contact', onDevice: ['imageData'] },
  coursecategories:               {},
  courses:                        {},
  currencies:                     { noTenant: true, noAcl: true, noTags: true },
  customapps:                     { noAcl: true },
  customFormFields:               {},
  custommodelinstances:           { noTags: true, import: true, publicName: 'custom-model-instances', picture: 'custommodels' },
  custommodels:                   { noTags: true, onDevice: true },
  customviews:                    {},
  dashboards:                     { picture: 'dashboard' },
  deep_learning_json_files:       {},
  emailEvents:                    { noAcl: true },
  emailSuppressionList:           {},
  feeds:                          { picture: 'feed', onDevice: ['photosSrc'], newest: [50, 'date'] },
  feedsComments:                  { singular: 'feedsComment', titleField: 'text' },
  files:                          { picture: 'file', icon: 'file', words: ['FILE', 'FILES'], titleField: '_filename' },
  filesFolders:                   { onDevice: true },
  folders:                        { picture: 'folder', titleField: 'name' },
  geofilters:                     { import: true },
  giphy:                          { outside: true, noTenant: true, noAcl: true, noTags: true },
  googlemaps:                     { outside: true, noTenant: true, noAcl: true, icon: 'map', words: ['ADDRESS', 'ADDRESSES'], titleField: 'address' },
  gridstate:                      {},
  groups:                         { singular: 'group', groupLike: true, noAcl: true, import: true, picture: 'group', icon: 'group', words: ['GROUP', 'GROUPS'], onDevice: true },
  hashtags:                       {},
  hierarchy:                      { noTags: true, import: true, icon: 'categories' },
  htmltemplates:                  {},
  icons:                          { outside: true, noTenant: true, noAcl: true, noTags: true, icon: 'image' },
  incentives:                     { picture: 'incentives' },
  incentivesKpi:                  { noTags: true, import: true, publicName: 'incentive-sales', picture: 'incentives' },
  internalIssues:                 {},
  language:                       { noTenant: true, noAcl: true, noTags: true },
  lessondatas:                    {},
  lessons:                        {},
  liveshoppings:                  {},
  locations:                      { import: true, picture: 'location', icon: 'store', words: ['STORE', 'STORES'], onDevice: ['imageData'] },
  locations_geocode:              {},
  locationtypes:                  { import: true, onDevice: true },
  memos:                          { words: ['MEMO', 'MEMOS'], onDevice: ['imageData', 'imageEdit.drawings'] },
  messages:                       {},
  mirrordata:                     {},
  missioncategories:              {},
  missiondatas:                   {},
  missiondescriptions:            { singular: 'missiondescription', picture: 'campaign', icon: 'campaign' },
  missiondescriptiontemplates:    {},
  missions:                       { import: true, picture: 'mission' },
  notes:                          { picture: 'note', onDevice: ['imageData'] },
  notifications:                  { picture: 'notification' },
  operation:                      { noTenant: true, noAcl: true },
  payments:                       {},
  photos:                         { import: true, picture: 'photo' },
  plans:                          { icon: 'courses', words: ['COURSE', 'COURSES'] },
  plans_recommendations:          {},
  pointtransactions:              {},
  productbatch:                   { onDevice: true },
  productbatchdailydata:          {},
  products:                       { import: true, picture: 'inventory', icon: 'catalogue', words: ['PRODUCT', 'PRODUCTS'], onDevice: ['image'] },
  publicAPITokens:                { noAcl: true },
  questions:                      { import: true, icon: 'todo-quelm', onDevice: true },
  questionsAnswers:               { singular: 'questionsAnswer', import: true },
  salesaihistory:                 { noAcl: true, noTags: true },
  salesairecommandation:          { noAcl: true, noTags: true },
  salesairecommandationstopsku:   {},
  salesairecommandationstopstore: {},
  salesdata:                      { import: true },
  samlResponse:                   { noAcl: true },
  scorms:                         {},
  tagGroups:                      {},
  tags:                           { picture: 'tag', icon: 'tag', words: ['TAG', 'TAGS'] },
  tenants:                        { noTenant: true, noAcl: true, noTags: true, icon: 'company', words: ['COMPANY', 'COMPANIES'] },
  timesheets:                     {},
  translations:                   { import: true, onDevice: true },
  unsplash:                       { outside: true, noTenant: true, noAcl: true, noTags: true },
  user:                           { import: true, picture: 'user', icon: 'user', words: ['USER', 'USERS'], onDevice: true, notes: USER_NOTES },
  userPasswordChange:             {},
  violet:                         {},
  violetproducts:                 { outside: true, noTenant: true, noAcl: true },
  waitlistZuvexaCustomers:        {},
  waitlistZuvexaVisits:           {},
  workplace_groups:               { outside: true, noTenant: true, noAcl: true },
} satisfies Record<string, CollectionRules>;

type Rules = typeof RULES;
export type CollectionName = keyof Rules;
/** The collections that the backend stores itself, without those of outside services. */
export type StoredCollectionName = {
  [Name in CollectionName]: Rules[Name] extends { outside: true } ? never : Name;
}[CollectionName];

/** The rules of all collections, by their plural names. */
export const COLLECTION_RULES: ReadonlyMap<string, CollectionRules> = new Map(Object.entries(RULES));

/** The names of all collections that the backend serves. */
export const COLLECTION_NAMES: readonly string[] = [...COLLECTION_RULES]
  .flatMap(([name, { outside }]) => (outside ? [] : name))
  .sort();

/** Other names that callers use for some collections. */
const ALIASES = {
  customforms: 'missiondescriptions',
  lessondescriptions: 'missiondescriptions',
  users: 'user',
  notificationsquelm: 'notifications',
};
export type CollectionAlias = keyof typeof ALIASES;

const pluralNames = new Map(Object.entries(ALIASES));
for (const [plural, { singular }] of COLLECTION_RULES) if (singular) pluralNames.set(singular, plural);

/** The plural name of a collection, whichever of its names is given. */
export const pluralCollectionName = (name: string): string => pluralNames.get(name) ?? name;

/** The collection that is meant, also where its archive or its history of changes is named. */
export const baseCollectionName = (name: string): string => pluralCollectionName(name.replace(/_(store|archive)$/, ''));

/** The rules of a collection, whichever of its names is given. */
export const rulesOf = (name = ''): CollectionRules | undefined => COLLECTION_RULES.get(pluralCollectionName(name));

export function singularCollectionName(name: string): string {
  const plural = pluralCollectionName(name);
  return COLLECTION_RULES.get(plural)?.singular ?? plural;
}

const collectionsWith = (rule: keyof CollectionRules): string[] =>
  [...COLLECTION_RULES].filter(([, rules]) => rules[rule]).map(([name]) => name);

export const COLLECTIONS_WITHOUT_TENANT = collectionsWith('noTenant');

/** Records that are saved without an access list: everybody of the tenant may read them. */
export const COLLECTIONS_WITHOUT_ACL = collectionsWith('noAcl');

export const GROUP_LIKE_COLLECTIONS = collectionsWith('groupLike');

/** Fields that never leave the backend. */
export const SECRET_FIELDS = ['password', 'passwordHash', 'token', 'accessToken', 'secret', 'resetToken'];
