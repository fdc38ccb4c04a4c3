/**
 * Who reads and writes which collection, and which of its fields are not everybody's to set. A collection without a row is
 * closed. Whatever comes from outside obeys: `rights.ts` asks for the record, `records/guards.ts` for its fields.
 */
import { COLLECTIONS_WITHOUT_ACL, COLLECTIONS_WITHOUT_TENANT, type StoredCollectionName } from '@contract/collections';
import { hasPermission, SERVING, type StaffPermission } from '@contract/permissions';
import { OPERATOR_FIELDS } from '@contract/tenant-fields';
import { QUEUE_STATUS } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { isAhead } from '../news/post-day';

/**
 * - `listed`: whom the record's access list names, which follows what `Source` says; without a list everybody of the tenant.
 *   What belongs to an app that the tenant has built is read by everybody, too.
 * - `subject`: whoever reads the record that it is about; `subjects.ts` says which that is.
 * - `mission`: also whoever reads its mission.
 * - `members`: whom a chat names; `chats.ts` says who else lets people in and out.
 * - `named`: everybody of the tenant who knows its id. Nobody is shown a list but of his own.
 * - `tenant`: everybody of the tenant, whatever the record's access list says. `company`: the tenant itself.
 * - `learner`: whose it is, managers, and whoever may change its plan.
 */
type Readers =
  'listed' | 'subject' | 'mission' | 'members' | 'named' | 'tenant' | 'company' | 'learner' | 'administrators' | 'nobody';

/**
 * What an access list follows: `readers.ts` keeps it so at every write. Without any, whoever makes the record names its readers.
 * - `group`: the groups and people that the record is for.
 * - `workflow`: those who have a part in its steps.
 * - a record that it belongs to: whoever reads that one.
 */
export const PARENTS = { locationRef: 'locations', notableRef: 'locations', custommodelRef: 'custommodels' } as const;
type Source = 'group' | 'workflow' | keyof typeof PARENTS;

/** Where a record lies. It is for the same groups, unless it names others. */
export const PLACES = { catalogRef: 'catalogs', folder: 'folders', parent: 'folders' } as const;

/**
 * - `readers`: common work; whoever may read a record may change it.
 * - `owners`: creator, owner, listed editors and the groups with write access.
 * - `askers`: these, until somebody else has gone on with the mission.
 * - `plan`: whoever may change the plan of courses; learners their own course. New ones come from the backend alone.
 * - `parts`: whoever may read a record sets the fields of `only`; the backend makes the records and takes them away.
 * - `canKeepStores`: whoever has the permission of that name.
 * - `administrators`: accounts, settings and master data, which the client offers in its console alone.
 * - `admin`: rights, which those who run a tenant leave to the role "admin".
 * - `operator`: what all tenants share.
 * - `backend`: nobody from outside.
 */
export type Writers =
  'readers' | 'owners' | 'askers' | 'plan' | 'parts' | 'canKeepStores' | 'administrators' | 'admin' | 'operator' | 'backend';

/**
 * - `leaders`: whoever leads others. - `filers`: whoever keeps documents; pictures of posts and answers are everybody's.
 * - `fillers`: whoever fills in their mission. - `translators`: whoever may change the form that shows the text.
 * - The others have the permission of that name.
 */
export type Makers =
  ('operator' | 'announcers' | 'fillers' | 'leaders' | 'filers' | 'translators') | ('canCreateCourse' | 'canCreateIncentives');

/**
 * - `makers`: whoever made it, and who leads others. - `planners`: whoever planned the work, before it is done; `missionPlanners`: of
 *   its mission. - `judges`: who may judge the work that it shows, and whoever made it.
 * - `authors`: not who only publishes or translates. - `owners`: nor who only edits. - `chatLeaders`: who leads a chat.
 * - `others`: administrators, but nobody takes away himself. - `operator`: but not the company in which he works.
 * - `canDeleteQuestion`: whoever has the permission of that name, and whoever has asked.
 */
export type Removers =
  | ('makers' | 'planners' | 'missionPlanners' | 'judges' | 'authors' | 'owners' | 'chatLeaders' | 'canDeleteQuestion')
  | ('administrators' | 'admin' | 'others' | 'operator');

/** Who has a part in a record that lets him change it, too. */
export type Involved =
  'himself' | 'inviter' | 'finder' | 'filler' | 'storeLeader' | 'translator' | 'learner' | 'planner' | 'incentiveOwner';

/** The fields that name those who are responsible for a record, in every collection: they read and change it. */
export const RESPONSIBLE = ['ownerRef', 'userRef', 'editorsRef', 'publishersRef'] as const;
/** … and those who help with it or look on: they read it. */
export const HELPERS = ['usersRef', 'viewersRef', 'sharedWithUsersRef'] as const;

/**
 * Who sets a field. For everybody else it stays as it was, and a new record lacks it.
 * - `judges`: those who may validate missions.
 * - `owner`: whoever the record belongs to; in a new one everybody.
 * - `author`: whoever says it; nobody puts words into another's mouth, not even who keeps order.
 * - `once`: whoever makes the record, and nobody later.
 * - `writers`: whoever may change the record, as far as the rules of its collection let him.
 * - `campaigners`: whoever makes campaigns for others, and not for himself alone.
 * - `makerOrAdministrators`: whoever makes the record, and administrators later.
 * - `moderators`: who keeps the collection in order.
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
  /** Who reads it at all: whoever has one of these permissions. */
  needs?: readonly StaffPermission[];
  /** The record to whose readers it was opened when it was made. While it is open to them all, it is open to whoever joins them. */
  sharedWith?: keyof typeof PARENTS;
  /** The field that says where it lies. */
  within?: keyof typeof PLACES;
  /** Who makes new ones, where not everybody does who writes. */
  make?: Makers;
  /** Whose it is may give it to a colleague, with one of these permissions. Else nobody's name gets into what others have made. */
  given?: readonly StaffPermission[];
  /** Who takes one away, where not everybody does who changes it. */
  remove?: Removers;
  /** Common work is changed by everybody, record by record. Whoever has this permission clears it away, too; else `canValidate`. */
  ledBy?: StaffPermission;
  /** What belongs to an app is read by everybody who uses apps. */
  ofApps?: true;
  /** Its texts are translated beside it. */
  hasTexts?: true;
  /** The poll of a post that waits is read by whoever releases the post. */
  ofPosts?: true;
  /** Those of administrators are in their own hands, not in those of others who run a tenant. */
  areAccounts?: true;
  /** Types of roles that sort the records of others by tags, and change nothing else of them. */
  taggedBy?: readonly string[];
  /** Whoever has this permission keeps the collection in order: he may change and delete the records of others. */
  moderators?: StaffPermission;
  /** … but only those for which this holds. */
  moderated?: (record: Partial<EntityBase>) => boolean;
  /** … and of what others have said no more than these fields: nobody puts words or pictures into another's mouth. */
  decides?: readonly string[];
  /** Those they see, too, whomever they are for. */
  moderatorsSee?: true;
  /** What only those see who are responsible for the record, or for what it is about, and administrators. */
  isHidden?: (record: EntityBase) => boolean;
  /** … and whoever has one of the permissions that this names. */
  shownTo?: (record: EntityBase) => readonly StaffPermission[];
  /** The field that says who speaks. */
  author?: string;
  /** One that tells of an event is its creator's, whoever shares it. */
  ofEvents?: true;
  /** The field that says who has done it: whoever ticks it. */
  doer?: string;
  /** A list inside the record to which every reader adds entries of the own, such as the replies to a comment. */
  sharedList?: string;
  fields?: Partial<Record<Setter, readonly string[]>>;
  /** Nobody sets any other field from outside. */
  only?: readonly string[];
}

const VERDICT = ['validated', 'validatedByRef'];
/** What a photo shows, who took it for what, and what he has said with it. Notes and tags are common work. */
const PROOF = [
  ...['value', 'type', 'date', 'userRef', 'ownerRef', 'missionRef', 'missiondescriptionRef', 'missiondataRef', 'locationRef'],
  ...['title', 'address', 'comments'],
];
/** Which answer is right, and so which question has one. */
const MARK = ['isVerified', 'verifiedByRef'];
/** Posts of others are released or declined; once they are out, they are their author's. */
const isPending = ({ validated }: Partial<EntityBase>): boolean => validated === false;
/** What people say with it is for everybody who reads the record: that they like it, or come to an event. */
const ANSWERS = ['like', 'join', 'maybe', 'decline'];
const isSilent = ({ action }: Partial<EntityBase>): boolean => !ANSWERS.includes(String(action));
/** Lists of people tell how many posts each has seen, those of dashboards who has opened one. */
const viewsOf = ({ action, entityName }: Partial<EntityBase>): readonly StaffPermission[] => {
  if (action !== 'view') return [];
  return entityName === 'dashboards' ? ['canCreateDashboard'] : ['canViewUsers', 'canViewUsersOrStores'];
};
/** Who has given a mission to whom, who has planned it, and who has done his part. */
const ASSIGNED = [
  ...['isAssigned', 'assignedByRef', 'assigneeOwnerRef', 'assigneeOwnerDisplayName', 'needsRebooking'],
  ...['scheduledByRef', 'partsDoneByRef', 'guestsRef', 'bookedFromRef'],
];
/** What a comment or an answer says. */
const WORDS = ['text', 'mentions', 'mediaSrc', 'imageData', 'videoData'];
/** What learners say of a course themselves. */
const OPINION = ['rating', 'ratingComment', 'scormRegistrations'];
/** Who makes documents also keeps those of others in order. Pictures of posts and answers are files, too, and stay their owner's. */
const FILING = {
  moderators: 'canCreateDocument',
  moderated: ({ fftype, origin }: Partial<EntityBase>) => fftype === 'folder' || ['document', 'all'].includes(String(origin)),
  fields: { once: ['origin', 'fftype'] },
} satisfies Partial<Rights>;
/** Names and numbers of customers are for those who serve them, and those who look at how that went. */
const CUSTOMERS = [...SERVING, 'canViewWaitlistAnalytics', 'canViewVirtualShoppingAnalytics'] as const;

// prettier-ignore
const RIGHTS: Record<StoredCollectionName, CollectionRights> = {
  aclPermission:               { read: 'tenant', write: 'operator' },
  aclPermissionList:           { read: 'tenant', write: 'admin' },
  aclRole:                     { read: 'tenant', write: 'admin' },
  activity:                    { read: 'subject', write: 'backend', isHidden: isSilent, shownTo: viewsOf },
  aisles:                      { read: 'listed', follows: ['locationRef'], write: 'readers' },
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
  contacts:                    { read: 'listed', follows: ['locationRef'], write: 'readers' },
  coursecategories:            { read: 'listed', follows: ['group'], write: 'administrators' },
  courses:                     { read: 'tenant', write: 'plan', also: ['learner'], only: OPINION, fields: { owner: OPINION } },
  currencies:                  { read: 'tenant', write: 'operator' },
  customFormFields:            { read: 'listed', follows: ['group'], write: 'owners' },
  customapps:                  { read: 'administrators', write: 'administrators', remove: 'admin' },
  custommodelinstances:        { read: 'listed', follows: ['custommodelRef'], write: 'readers', remove: 'makers', ledBy: 'hasDataset', fields: { once: ['custommodelRef', 'missionRef'] } },
  custommodels:                { read: 'listed', follows: ['group'], write: 'administrators', ofApps: true, hasTexts: true, moderators: 'hasDataset' },
  customviews:                 { read: 'listed', follows: ['group'], write: 'owners' },
  dashboards:                  { read: 'listed', follows: [], write: 'owners', given: ['canCreateDashboard', 'canViewManagerHome'], remove: 'owners' },
  deep_learning_json_files:    { read: 'tenant', write: 'administrators' },
  emailEvents:                 { read: 'administrators', write: 'backend', remove: 'administrators' },
  emailSuppressionList:        { read: 'administrators', write: 'backend' },
  feeds:                       { read: 'listed', follows: ['group'], write: 'owners', author: 'userRef', ofEvents: true, moderators: 'canCreateFeedNoValidation', moderated: isPending, decides: ['validated'], moderatorsSee: true, isHidden: isAhead },
  feedsComments:               { read: 'subject', write: 'owners', author: 'userRef', sharedList: 'comments', fields: { once: ['feedRef'], author: WORDS } },
  files:                       { read: 'listed', follows: ['group'], within: 'folder', write: 'owners', make: 'filers', ...FILING },
  filesFolders:                { read: 'listed', follows: ['group'], write: 'owners', make: 'filers', ...FILING },
  folders:                     { read: 'listed', follows: ['group'], within: 'parent', write: 'owners', make: 'filers', moderators: FILING.moderators },
  geofilters:                  { read: 'tenant', write: 'administrators' },
  gridstate:                   { read: 'listed', follows: ['group'], write: 'owners' },
  groups:                      { read: 'tenant', write: 'administrators' },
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
  locationtypes:               { read: 'listed', follows: ['group'], write: 'administrators' },
  memos:                       { read: 'listed', follows: ['group'], write: 'readers', ledBy: 'canViewDatabase', doer: 'ownerRef' },
  messages:                    { read: 'listed', follows: [], write: 'owners' },
  mirrordata:                  { read: 'named', write: 'owners' },
  missioncategories:           { read: 'listed', follows: ['group'], write: 'administrators' },
  missiondatas: {
    read: 'mission', follows: [], sharedWith: 'locationRef', write: 'askers', also: ['filler'], make: 'fillers', remove: 'missionPlanners',
    fields: { judges: [...VERDICT, 'status', 'date', 'score', 'extraScores', 'userRef', 'userDisplayname'], once: ['missionRef', 'missiondescriptionRef'] },
  },
  missiondescriptions:         { read: 'listed', follows: ['group', 'workflow'], write: 'owners', given: ['canViewCampaigns'], also: ['planner'], remove: 'authors', ofApps: true, ofPosts: true, hasTexts: true, fields: { campaigners: ['isExternal', 'workflow', 'hasWorkflow'], administrators: ['price'] } },
  missiondescriptiontemplates: { read: 'listed', follows: ['group'], write: 'owners', hasTexts: true, moderators: 'canEditWorkflow', fields: { administrators: ['price'] } },
  missions: {
    read: 'listed', follows: [], sharedWith: 'locationRef', write: 'owners', also: ['finder'], remove: 'planners',
    fields: {
      judges: [
        ...VERDICT, 'validatedBy', 'validatedByUser', 'validatedDate', 'unvalidatedReason', 'unvalidatedReasonKey', 'rating',
        'autoRenew', 'autoRenewOnBooking',
      ],
      // What is paid, and without a look: else whoever publishes a campaign says so.
      administrators: ['price', 'skipValidation'],
      once: ['type', 'hasWorkflow', 'descriptionRef'],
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
  productbatch:                { read: 'listed', follows: ['locationRef'], write: 'readers' },
  productbatchdailydata:       { read: 'listed', follows: ['locationRef'], write: 'backend' },
  products:                    { read: 'listed', follows: ['group'], within: 'catalogRef', write: 'owners' },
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
  tenants:                     { read: 'company', write: 'administrators', make: 'operator', remove: 'operator', fields: { operator: OPERATOR_FIELDS } },
  timesheets:                  { read: 'listed', follows: [], write: 'readers' },
  translations:                { read: 'listed', follows: ['group'], write: 'administrators', also: ['translator'], make: 'translators', fields: { makerOrAdministrators: ['key', 'missionDescriptionRef'] } },
  user: {
    read: 'listed', follows: [], write: 'administrators', also: ['himself', 'inviter'], remove: 'others',
    areAccounts: true, taggedBy: ['EDITOR', 'ADMIN'],
    fields: {
      // Money goes there: everybody verifies his own address.
      backend: ['paypalEmail', 'lastSeen'],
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

/** Whether somebody with these roles keeps the collection in order, and this record of it. */
export function isModerator(roles: readonly string[], collectionName: string, record?: Partial<EntityBase>): boolean {
  const { moderators, moderated } = rightsOf(collectionName);
  const isModerated = !moderated || (record !== undefined && moderated(record));
  return isModerated && moderators !== undefined && hasPermission(roles, moderators);
}

/**
 * … and only those whose it was before change them: `people` are whose it is, `meant` whom it is for and what it is part of.
 * Where a row says who sets one of them, that holds.
 */
export function belongingOf(collectionName: string): Record<'people' | 'meant', string[]> {
  const { follows = [], sharedWith, within, doer, fields = {} } = rightsOf(collectionName);
  const { once: _, ...others } = fields;
  const said = [doer, ...Object.values(others).flat()];
  const unsaid = (names: readonly (string | undefined)[]) => names.flatMap((name) => (name && !said.includes(name) ? name : []));
  const parents = follows.filter((source) => source !== 'workflow');
  return {
    people: unsaid(['_acl', ...RESPONSIBLE, 'viewersRef']),
    meant: unsaid(['usersRef', 'sharedWithUsersRef', 'missionRef', ...parents, sharedWith, within]),
  };
}

/** By the plain name of the collection. */
export const rightsOf = (collectionName: string): CollectionRights => rights.get(collectionName) ?? CLOSED;
export const isOpen = (collectionName: string): boolean => rights.has(collectionName);

const withoutTenant = new Set(COLLECTIONS_WITHOUT_TENANT);
const withoutAcl = new Set(COLLECTIONS_WITHOUT_ACL);
export const hasTenant = (collectionName: string): boolean => !withoutTenant.has(collectionName);
export const hasAcl = (collectionName: string): boolean => !withoutAcl.has(collectionName);
