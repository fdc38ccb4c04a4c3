/**
 * Who reads and writes which collection, and which of its fields are not everybody's to set. A collection without a row is
 * closed. Whatever comes from outside obeys: `rights.ts` asks for the record, `records/guards.ts` for its fields.
 */
import { COLLECTIONS_WITHOUT_ACL, COLLECTIONS_WITHOUT_TENANT, type StoredCollectionName } from '@contract/collections';
import { hasPermission, SERVING, type StaffPermission } from '@contract/permissions';
import { OPERATOR_FIELDS } from '@contract/tenant-fields';
import { QUEUE_STATUS } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { RESPONSIBLE } from '../database/named-readers';
import { isAhead } from '../features/news/post-day';

/**
 * Who reads a record. Administrators read all of their tenant.
 * - `listed`: the people and groups in its access list (`_acl`), which is filled as `Source` says; without a list the whole
 *   tenant.
 * - `mission`: the same, and whoever reads the mission that it belongs to.
 * - `subject`: whoever reads the record that it is about, such as the post of a comment; see `subjects.ts`.
 * - `members`: the members of a chat; see `chats.ts`.
 * - `tenant`: everybody of the tenant, whatever the access list says.
 * - `company`: the record is a tenant, and its people read it.
 * - `learner`: the learner whose result it is, managers, and whoever may change the course.
 */
type Readers = 'listed' | 'subject' | 'mission' | 'members' | 'tenant' | 'company' | 'learner' | 'administrators' | 'nobody';

/**
 * Where the readers in an access list come from: `readers.ts` works them out at every write. A collection without any source
 * leaves them to whoever makes the record.
 * - `group`: the groups and people that were chosen in the record.
 * - `workflow`: those who have a part in its steps.
 * - the name of a reference: the readers of that store or dataset, unless groups were chosen.
 */
export const PARENTS = { locationRef: 'locations', notableRef: 'locations', custommodelRef: 'custommodels' } as const;
type Source = 'group' | 'workflow' | keyof typeof PARENTS;

/** The folder, or another place, in which a record lies. A new record is for the same groups, unless others are chosen. */
export const PLACES = {
  aisleRef: 'aisles',
  catalogRef: 'catalogs',
  folder: 'folders',
  groups: 'groups',
  parent: 'folders',
} as const;

/**
 * Who changes a record, and makes new ones where `make` says nothing else.
 * - `readers`: whoever may read it. This is called common work.
 * - `owners`: its creator and owner, the editors that it names, and the groups with write access.
 * - `askers`: the same people, until somebody else continues the mission that it belongs to.
 * - `plan`: whoever may change the course that it belongs to. The backend alone makes new ones.
 * - `parts`: whoever serves customers, and only the fields of `only`. The backend makes the records and deletes them.
 * - `canKeepStores`: whoever has the permission of that name.
 * - `administrators`: accounts, settings and master data, which the client offers in its console alone.
 * - `admin`: rights, which those who run a tenant leave to the role "admin".
 * - `operator`: what all tenants share.
 * - `backend`: nobody from outside.
 */
export type Writers =
  'readers' | 'owners' | 'askers' | 'plan' | 'parts' | 'canKeepStores' | 'administrators' | 'admin' | 'operator' | 'backend';

/**
 * Who makes new records, where not everybody does who changes them.
 * - `announcers`: whoever may broadcast, on a channel that nobody else has.
 * - `fillers`: whoever fills in the mission that it belongs to.
 * - `leaders`: whoever leads others; see `ledBy`.
 * - `filers`: whoever keeps documents. Files that are attached to posts and answers are made by everybody.
 * - `translators`: whoever may change the form that shows the text.
 * - `canCreateCourse`, `canCreateIncentives`: whoever has the permission of that name.
 */
export type Makers =
  ('operator' | 'announcers' | 'fillers' | 'leaders' | 'filers' | 'translators') | ('canCreateCourse' | 'canCreateIncentives');

/**
 * Who deletes and archives a record, of those who may change it.
 * - `makers`: whoever made it, and whoever leads others; see `ledBy`.
 * - `planners`: whoever planned the mission, as long as it is not done. `missionPlanners`: the same for what belongs to it.
 * - `judges`: whoever may judge the work that it shows, and whoever made it.
 * - `authors`: its owner and editors, and not those who only publish or translate it. `owners`: its owner alone.
 * - `formAuthors`: whoever writes the form that shows the text, and not those who only publish or translate it.
 * - `reporters`: where it gets the reports of a store, whoever may say who gets them.
 * - `chatLeaders`: whoever leads the chat.
 * - `canDeleteQuestion`: whoever has the permission of that name, and whoever has asked the question.
 * - `others`: administrators, but nobody deletes himself. `nobody`: companies are deleted with all that is theirs, by a job.
 */
export type Removers =
  | ('makers' | 'planners' | 'missionPlanners' | 'judges' | 'authors' | 'formAuthors' | 'owners')
  | ('reporters' | 'chatLeaders' | 'canDeleteQuestion')
  | ('administrators' | 'admin' | 'others' | 'nobody');

/** Who changes a record beside those whom `write` names; `rights.ts` says of each when he may. */
export type Involved =
  'himself' | 'inviter' | 'finder' | 'filler' | 'storeLeader' | 'translator' | 'learner' | 'planner' | 'incentiveOwner';

/**
 * Who sets a field. When somebody else sends it, it stays as it was, and a new record lacks it.
 * - `judges`: whoever may validate missions.
 * - `owner`: the owner of the record, and whoever makes a new one.
 * - `author`: whoever has written it, and not even administrators: nobody puts words into another's mouth.
 * - `once`: whoever makes the record, and nobody later.
 * - `writers`: whoever may change the record. Without this, a field that says whose it is can be set by its owner alone.
 * - `campaigners`: whoever makes campaigns for others.
 * - `makerOrAdministrators`: whoever makes the record, and administrators later.
 * - `moderators`: whoever keeps the collection in order; see `moderators` below.
 */
export type Setter =
  | 'judges'
  | 'owner'
  | 'author'
  | 'once'
  | 'writers'
  | 'campaigners'
  | 'makerOrAdministrators'
  | 'moderators'
  | 'administrators'
  | 'operator'
  | 'backend';

type CollectionRights = Rights & (ListedReaders | { read: Exclude<Readers, ListedReaders['read']>; follows?: undefined });

interface ListedReaders {
  read: 'listed' | 'mission';
  follows: readonly Source[];
}

interface Rights {
  write: Writers;
  also?: readonly Involved[];
  /** Only people with one of these permissions read the collection. */
  needs?: readonly StaffPermission[];
  /** The store or dataset whose readers also read this record: those of the time when it was made, and those who join them later. */
  sharedWith?: keyof typeof PARENTS;
  /**
   * The fields that name the place in which the record lies, and what happens to one that is written when its place was deleted meanwhile. It goes
   * `up` to the nearest place above that is left, or a new one is `refused`.
   */
  within?: Partial<Record<keyof typeof PLACES, 'up' | 'refused'>>;
  make?: Makers;
  /** The owner may hand it over to a colleague if he has one of these permissions. Without a list nobody hands it over. */
  given?: readonly StaffPermission[];
  remove?: Removers;
  /**
   * In common work, whoever has this permission, or all of these, leads others: he may delete and move what they have made.
   * Without a name here `canValidate`.
   */
  ledBy?: StaffPermission | readonly StaffPermission[];
  /** Everybody who uses custom apps reads these records, because they are parts of such apps. */
  ofApps?: true;
  /** The translations of its texts are records of their own. */
  hasTexts?: true;
  /** The poll of a post that waits is read by whoever releases the post. */
  ofPosts?: true;
  /**
   * Whether the records are accounts of people. Those of administrators are changed by administrators alone, not by others who run a
   * tenant.
   */
  areAccounts?: true;
  /** Types of roles that sort the records of others by tags, and change nothing else of them. */
  taggedBy?: readonly string[];
  /** Whoever has this permission keeps the collection in order: he may change and delete the records of others. */
  moderators?: StaffPermission;
  /** … but only those for which this holds. */
  moderated?: (record: Partial<EntityBase>) => boolean;
  /** … and of what others have said no more than these fields: nobody puts words or pictures into another's mouth. */
  decides?: readonly string[];
  /** Moderators also read these records, whomever they are for. */
  moderatorsSee?: true;
  /** Whether the whole tenant reads the record, though its access list names nobody. */
  isForAll?: (record: EntityBase) => boolean;
  /** Whether everybody of the tenant reads the record who knows its id. Lists show people only their own ones. */
  isNamed?: (record: Partial<EntityBase>) => boolean;
  /** Whether only those who are responsible for the record, or for what it is about, see it, and administrators. */
  isHidden?: (record: EntityBase) => boolean;
  /** … and whoever has one of the permissions that this names. */
  shownTo?: (record: EntityBase) => readonly StaffPermission[];
  /** The field that names whoever has written it. */
  author?: string;
  /** A post that tells of an event names the creator of the event as its author, whoever shares it. */
  ofEvents?: true;
  /** The field that names whoever has ticked the task. */
  doer?: string;
  /** A list inside the record to which every reader adds entries of his own, such as the replies to a comment. */
  sharedList?: string;
  fields?: Partial<Record<Setter, readonly string[]>>;
  /** The only fields that can be set from outside. */
  only?: readonly string[];
}

const VERDICT = ['validated', 'validatedByRef'];
/** What a photo shows, who took it and for what, and what he has noted on it. Notes and tags of others are common work. */
const PROOF = [
  ...['value', 'type', 'date', 'userRef', 'ownerRef', 'missionRef', 'missiondescriptionRef', 'missiondataRef', 'locationRef'],
  ...['title', 'address', 'comments'],
];
/** The fields that mark an answer as the right one, and so a question as answered. */
const MARK = ['isVerified', 'verifiedByRef'];
/** A text that belongs to no form, such as a reason for sending back, is for everybody unless groups were chosen. */
const isSharedText = ({ missionDescriptionRef, group, _acl }: EntityBase): boolean =>
  !missionDescriptionRef && ![group, _acl?.groups.r].some((readers) => Array.isArray(readers) && readers.length);
/** Posts of others are released or declined; once they are out, they are their author's. */
const isPending = ({ validated }: Partial<EntityBase>): boolean => validated === false;
/** Actions by which people say something to everybody who reads the record: that they like it, or come to an event. */
const ANSWERS = ['like', 'join', 'maybe', 'decline'];
const isSilent = ({ action }: Partial<EntityBase>): boolean => !ANSWERS.includes(String(action));
/** Lists of people show how many posts each has seen, and dashboards show who has opened them. */
const viewsOf = ({ action, entityName }: Partial<EntityBase>): readonly StaffPermission[] => {
  if (action !== 'view') return [];
  return entityName === 'dashboards' ? ['canCreateDashboard'] : ['canViewUsers', 'canViewUsersOrStores'];
};
/** Fields that say who has assigned or planned a mission, and who has done his part of it. */
const ASSIGNED = [
  ...['isAssigned', 'assignedByRef', 'assigneeOwnerRef', 'assigneeOwnerDisplayName', 'needsRebooking'],
  ...['scheduledByRef', 'partsDoneByRef', 'guestsRef', 'bookedFromRef'],
];
/** What a comment or an answer says. */
const WORDS = ['text', 'mentions', 'mediaSrc', 'imageData', 'videoData'];
/** What learners say of a course themselves. */
const OPINION = ['rating', 'ratingComment', 'scormRegistrations'];
/**
 * Whether a file belongs to the post, article or answer that names it, and not to the documents of the company. Campaigns and courses take
 * their icons and covers from the pictures that everybody has.
 */
const isAttached = ({ origin, mimeType }: Partial<EntityBase>): boolean =>
  origin !== 'document' && !(origin === 'all' && /^image\//.test(String(mimeType)));
/**
 * Who makes documents also keeps those of others in order. Pictures of posts and answers are files, too, and stay their owner's.
 */
const FILING = {
  moderators: 'canCreateDocument',
  moderated: (file: Partial<EntityBase>) => file['fftype'] === 'folder' || !isAttached(file),
  fields: { once: ['origin', 'fftype'] },
} satisfies Partial<Rights>;
/** Names and phone numbers of customers are open to those who serve them, and to those who analyse the queue. */
const CUSTOMERS = [...SERVING, 'canViewWaitlistAnalytics', 'canViewVirtualShoppingAnalytics'] as const;

// prettier-ignore
const RIGHTS: Record<StoredCollectionName, CollectionRights> = {
  aclPermission:               { read: 'tenant', write: 'operator' },
  aclPermissionList:           { read: 'tenant', write: 'admin' },
  aclRole:                     { read: 'tenant', write: 'admin' },
  activity:                    { read: 'subject', write: 'backend', isHidden: isSilent, shownTo: viewsOf },
  aisles:                      { read: 'listed', follows: ['locationRef'], write: 'readers', ledBy: ['canValidate', 'canEditAisle'] },
  algorithmResults:            { read: 'listed', follows: [], write: 'backend' },
  arexperience:                { read: 'tenant', write: 'administrators' },
  armodel:                     { read: 'tenant', write: 'administrators' },
  autorenewConfig:             { read: 'listed', follows: [], write: 'owners' },
  badges:                      { read: 'tenant', write: 'administrators' },
  battledescriptions:          { read: 'listed', follows: [], write: 'backend' },
  broadcasts:                  { read: 'listed', follows: ['group'], write: 'owners', make: 'announcers', author: 'userRef', fields: { once: ['channelId'], backend: ['watchersRef'] } },
  calendarEvents:              { read: 'listed', follows: ['group'], write: 'owners', fields: { backend: ['eventInfo'] } },
  campaignfilters:             { read: 'listed', follows: [], write: 'administrators' },
  catalogs:                    { read: 'listed', follows: ['group'], write: 'administrators' },
  channel:                     { read: 'members', write: 'readers', remove: 'chatLeaders', fields: { writers: ['usersRef'] } },
  channels:                    { read: 'members', write: 'readers', remove: 'chatLeaders', fields: { writers: ['usersRef'] } },
  chartdefinitions:            { read: 'listed', follows: [], write: 'owners' },
  comments:                    { read: 'subject', write: 'owners', author: 'userRef', fields: { once: ['entityType', 'entityRef', 'parentRef'], author: WORDS } },
  contacts:                    { read: 'listed', follows: ['locationRef'], write: 'readers', remove: 'reporters' },
  coursecategories:            { read: 'listed', follows: ['group'], write: 'administrators', fields: { backend: ['count'] } },
  courses:                     { read: 'tenant', write: 'plan', also: ['learner'], only: OPINION, fields: { owner: OPINION } },
  currencies:                  { read: 'tenant', write: 'operator' },
  customFormFields:            { read: 'listed', follows: ['group'], write: 'owners' },
  customapps:                  { read: 'administrators', write: 'administrators', remove: 'admin' },
  custommodelinstances:        { read: 'listed', follows: ['custommodelRef'], write: 'readers', remove: 'makers', ledBy: 'hasDataset', fields: { once: ['custommodelRef', 'missionRef'] } },
  custommodels:                { read: 'listed', follows: ['group'], write: 'administrators', ofApps: true, hasTexts: true, moderators: 'hasDataset' },
  customviews:                 { read: 'listed', follows: ['group'], write: 'owners' },
  dashboards:                  { read: 'listed', follows: [], write: 'owners', given: ['canCreateDashboard', 'canViewManagerHome'], remove: 'owners', fields: { backend: ['viewsCount', 'isViewedByMe'] } },
  deep_learning_json_files:    { read: 'tenant', write: 'administrators' },
  emailEvents:                 { read: 'administrators', write: 'backend', remove: 'administrators' },
  emailSuppressionList:        { read: 'administrators', write: 'backend' },
  feeds:                       { read: 'listed', follows: ['group'], write: 'owners', author: 'userRef', ofEvents: true, moderators: 'canCreateFeedNoValidation', moderated: isPending, decides: ['validated'], moderatorsSee: true, isHidden: isAhead },
  feedsComments:               { read: 'subject', write: 'owners', author: 'userRef', sharedList: 'comments', fields: { once: ['feedRef'], author: WORDS } },
  files:                       { read: 'listed', follows: ['group'], within: { folder: 'up' }, write: 'owners', make: 'filers', isNamed: isAttached, ...FILING },
  filesFolders:                { read: 'listed', follows: ['group'], within: { folder: 'up', parent: 'up' }, write: 'owners', make: 'filers', ...FILING },
  folders:                     { read: 'listed', follows: ['group'], within: { parent: 'up' }, write: 'owners', make: 'filers', moderators: FILING.moderators, fields: { backend: ['subfolderCount'] } },
  geofilters:                  { read: 'tenant', write: 'administrators' },
  gridstate:                   { read: 'listed', follows: ['group'], write: 'owners' },
  groups:                      { read: 'tenant', within: { groups: 'up' }, write: 'administrators' },
  hashtags:                    { read: 'listed', follows: [], write: 'owners' },
  hierarchy:                   { read: 'tenant', write: 'administrators' },
  htmltemplates:               { read: 'tenant', write: 'administrators' },
  incentives:                  { read: 'listed', follows: ['group'], write: 'owners', given: ['canCreateIncentives'], make: 'canCreateIncentives' },
  incentivesKpi:               { read: 'subject', write: 'owners', also: ['incentiveOwner'], fields: { writers: ['ownerRef'], once: ['incentiveRef'] } },
  internalIssues:              { read: 'administrators', write: 'backend', remove: 'administrators' },
  language:                    { read: 'tenant', write: 'operator' },
  lessondatas:                 { read: 'learner', write: 'plan', only: [] },
  lessons:                     { read: 'learner', write: 'plan', only: [] },
  liveshoppings:               { read: 'tenant', write: 'administrators', moderators: 'canManageLiveShopping' },
  locations:                   { read: 'listed', follows: ['group'], write: 'canKeepStores', also: ['storeLeader'], remove: 'administrators', fields: { backend: [...QUEUE_STATUS, 'kpiData'] } },
  locations_geocode:           { read: 'listed', follows: ['group'], write: 'administrators' },
  locationtypes:               { read: 'listed', follows: ['group'], write: 'administrators', fields: { backend: ['count'] } },
  memos:                       { read: 'listed', follows: ['group'], write: 'readers', ledBy: 'canViewDatabase', doer: 'ownerRef', fields: { backend: ['finishedDate'] } },
  messages:                    { read: 'listed', follows: [], write: 'owners' },
  mirrordata:                  { read: 'tenant', isNamed: () => true, write: 'owners' },
  missioncategories:           { read: 'listed', follows: ['group'], write: 'administrators' },
  missiondatas: {
    read: 'mission', follows: [], sharedWith: 'locationRef', write: 'askers', also: ['filler'], make: 'fillers', remove: 'missionPlanners',
    fields: { judges: [...VERDICT, 'status', 'date', 'score', 'extraScores', 'userRef', 'userDisplayname'], once: ['missionRef', 'missiondescriptionRef'] },
  },
  missiondescriptions:         { read: 'listed', follows: ['group', 'workflow'], write: 'owners', given: ['canViewCampaigns'], also: ['planner'], remove: 'authors', ofApps: true, ofPosts: true, hasTexts: true, fields: { campaigners: ['isExternal', 'workflow', 'hasWorkflow'], administrators: ['price'], backend: ['campaignStats'] } },
  missiondescriptiontemplates: { read: 'listed', follows: ['group'], write: 'owners', hasTexts: true, moderators: 'canEditWorkflow', fields: { administrators: ['price'] } },
  missions: {
    read: 'listed', follows: [], sharedWith: 'locationRef', write: 'owners', also: ['finder'], remove: 'planners',
    fields: {
      judges: [
        ...VERDICT, 'validatedBy', 'validatedByUser', 'validatedDate', 'unvalidatedReason', 'unvalidatedReasonKey', 'rating',
        'autoRenew', 'autoRenewOnBooking',
      ],
      // Otherwise whoever publishes a campaign could decide what is paid for it, and that nobody checks the work.
      administrators: ['price', 'skipValidation'],
      once: ['type', 'hasWorkflow', 'descriptionRef', 'originalMissionId'],
      writers: ['ownerRef'],
      backend: [
        'score', 'extraScores', 'pricedByRef',
        'workflowState', 'workflowHistory', 'workflowAssignedFieldUsers', 'workflowAssignedManagerGroups', ...ASSIGNED,
      ],
    },
  },
  notes:                       { read: 'listed', follows: ['group', 'notableRef'], write: 'owners' },
  notifications:               { read: 'listed', follows: [], write: 'backend', remove: 'administrators' },
  operation:                   { read: 'administrators', write: 'backend' },
  payments:                    { read: 'listed', follows: [], write: 'administrators' },
  photos:                      { read: 'listed', follows: [], sharedWith: 'locationRef', write: 'readers', make: 'leaders', remove: 'judges', fields: { judges: VERDICT, once: PROOF } },
  plans:                       { read: 'listed', follows: ['group'], write: 'owners', given: ['canCreateCourse'], make: 'canCreateCourse', remove: 'owners', hasTexts: true, fields: { backend: ['missiondescriptionsRef', 'users'] } },
  plans_recommendations:       { read: 'listed', follows: [], write: 'backend' },
  pointtransactions:           { read: 'tenant', write: 'administrators' },
  productbatch:                { read: 'listed', follows: ['locationRef'], within: { aisleRef: 'refused' }, write: 'readers', ledBy: ['canValidate', 'canViewProductBatch'] },
  productbatchdailydata:       { read: 'listed', follows: ['locationRef'], write: 'backend' },
  products:                    { read: 'listed', follows: ['group'], within: { catalogRef: 'up' }, write: 'owners' },
  publicAPITokens:             { read: 'administrators', write: 'backend', remove: 'administrators' },
  questions:                   { read: 'listed', follows: ['group'], write: 'owners', also: ['planner'], remove: 'canDeleteQuestion', author: 'userRef', moderators: 'canVerifyQuestion', decides: MARK, fields: { owner: ['title', 'description', 'tags', 'imageData', 'videoData', 'documentRef'], moderators: MARK, backend: ['likesCount'] } },
  questionsAnswers:            { read: 'subject', write: 'owners', author: 'userRef', sharedList: 'comments', moderators: 'canVerifyQuestion', decides: MARK, fields: { once: ['questionRef'], author: WORDS, moderators: MARK } },
  salesaihistory:              { read: 'nobody', write: 'backend' },
  salesairecommandation:       { read: 'nobody', write: 'backend' },
  salesairecommandationstopsku:   { read: 'nobody', write: 'backend' },
  salesairecommandationstopstore: { read: 'nobody', write: 'backend' },
  salesdata:                   { read: 'listed', follows: ['locationRef'], write: 'administrators' },
  samlResponse:                { read: 'administrators', write: 'backend', remove: 'administrators' },
  scorms:                      { read: 'listed', follows: [], write: 'owners' },
  tagGroups:                   { read: 'listed', follows: ['group'], write: 'administrators' },
  tags:                        { read: 'listed', follows: [], write: 'owners' },
  tenants:                     { read: 'company', write: 'administrators', make: 'operator', remove: 'nobody', fields: { operator: OPERATOR_FIELDS } },
  timesheets:                  { read: 'listed', follows: [], write: 'readers' },
  translations:                { read: 'listed', follows: ['group'], isForAll: isSharedText, write: 'administrators', also: ['translator'], make: 'translators', remove: 'formAuthors', fields: { makerOrAdministrators: ['key', 'missionDescriptionRef'] } },
  user: {
    read: 'listed', follows: [], write: 'administrators', also: ['himself', 'inviter'], remove: 'others',
    areAccounts: true, taggedBy: ['EDITOR', 'ADMIN'],
    fields: {
      // Money is sent to this address, so everybody verifies his own.
      backend: ['paypalEmail', 'lastSeen', 'hasAccess'],
      administrators: ['_acl', 'roles', 'role', 'aclRole', 'aclRoleRef', 'group', 'groups', 'managerGroups', 'isBlocked', 'archived'],
    },
  },
  userPasswordChange:          { read: 'administrators', write: 'backend' },
  violet:                      { read: 'listed', needs: CUSTOMERS, follows: [], write: 'backend' },
  waitlistZuvexaCustomers:     { read: 'listed', needs: CUSTOMERS, follows: [], write: 'backend' },
  waitlistZuvexaVisits:        { read: 'listed', needs: CUSTOMERS, follows: ['locationRef'], write: 'parts', only: ['violetId'] },
};

const CLOSED: CollectionRights = { read: 'nobody', write: 'backend' };
const rights = new Map<string, CollectionRights>(Object.entries(RIGHTS));

/** Whether somebody with these roles is a moderator of the collection, and of this record. */
export function isModerator(roles: readonly string[], collectionName: string, record?: Partial<EntityBase>): boolean {
  const { moderators, moderated } = rightsOf(collectionName);
  const isModerated = !moderated || (record !== undefined && moderated(record));
  return isModerated && moderators !== undefined && hasPermission(roles, moderators);
}

/**
 * The fields that say whose a record is (`people`), and whom it is for and what it is part of (`meant`). Only those whose it was
 * before change them. Fields for which the row of the collection names somebody else are left out.
 */
export function belongingOf(collectionName: string): Record<'people' | 'meant', string[]> {
  const { follows = [], sharedWith, within = {}, doer, fields = {} } = rightsOf(collectionName);
  const { once: _, ...others } = fields;
  const said = [doer, ...Object.values(others).flat()];
  const unsaid = (names: readonly (string | undefined)[]) => names.flatMap((name) => (name && !said.includes(name) ? name : []));
  const parents = follows.filter((source) => source !== 'workflow');
  const places = follows.includes('group') ? Object.keys(within) : [];
  return {
    people: unsaid(['_acl', ...RESPONSIBLE, 'viewersRef']),
    meant: unsaid(['usersRef', 'sharedWithUsersRef', 'missionRef', ...parents, sharedWith, ...places]),
  };
}

/** The rights for a collection, by its plain name. */
export const rightsOf = (collectionName: string): CollectionRights => rights.get(collectionName) ?? CLOSED;
export const isOpen = (collectionName: string): boolean => rights.has(collectionName);

const withoutTenant = new Set(COLLECTIONS_WITHOUT_TENANT);
const withoutAcl = new Set(COLLECTIONS_WITHOUT_ACL);
export const hasTenant = (collectionName: string): boolean => !withoutTenant.has(collectionName);
export const hasAcl = (collectionName: string): boolean => !withoutAcl.has(collectionName);
