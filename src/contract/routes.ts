/**
 * Every address that the backend serves, with the types of its body and its answer. The client builds its calls from these
 * routes, and the backend registers exactly these: an address that is not here does not exist. `path` is relative to the
 * backend's base address; `:name` marks a parameter.
 */
import type { NotificationAnswer, PushNotification } from './notifications';
import type { CubeAnswer, CubeMeta, GifAnswer, OutsidePhoto, OutsidePlace, PhotoSearchAnswer, SocialGroup } from './outside';
import type { ScormRegistration } from './learning.procedures';
import type {
  AggregateAnswer,
  AggregateParams,
  EntityBase,
  EntityQuery,
  LongRunningJob,
  SubQuery,
  UploadAnswer,
  Where,
} from './wire';

/** Who may call: anybody, a signed-in user, or also the bearer of a temporary token from a public link. */
export type Access = 'public' | 'session' | 'external';

export interface Route<Body = unknown, Answer = unknown> {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  path: string;
  access: Access;
  /** In bytes. Without it, routes that anybody may call usually take 16 kB. */
  largestBody?: number;
  /** Carries the types of body and answer for the compiler; it is never set. */
  readonly types?: { body: Body; answer: Answer };
}

/**
 * Marked as free of side effects, so that the bundler leaves out the tables of routes that a page does not use: the login
 * loads only its own.
 */
/* @__NO_SIDE_EFFECTS__ */
function route<Body, Answer>(method: Route['method'], path: string, access: Access): Route<Body, Answer> {
  return { method, path, access };
}

/**
 * A route whose body may be larger. `largestBody` is written as a plain number, as the bundler keeps the whole table in the
 * start for a spread or a calculation.
 */
/* @__NO_SIDE_EFFECTS__ */
function withLargestBody<R extends Route>(largestBody: number, usual: R): R {
  return { ...usual, largestBody };
}

export interface LoginAnswer {
  token: string;
  user: EntityBase;
  tenant: EntityBase;
}

export interface SessionAnswer {
  data: {
    user: EntityBase;
    userId: string;
    tenant: EntityBase;
    groups: string[];
    roles: string[];
    currencies: EntityBase[];
    locations: EntityBase[];
    locationtypes: EntityBase[];
    customApps: EntityBase[];
    /** "__cld_token__=<token>;domain=<domain>": the client sets this cookie so that protected pictures and videos load. */
    cookie?: string;
  };
  /** The host of the help desk; empty without one. */
  helpDeskHost?: string;
}

/** The names of all groups and roles in the company of the caller. */
export interface CompanyLists {
  groups: Pick<EntityBase, '_id' | 'title' | 'icon'>[];
  roles: Pick<EntityBase, '_id' | 'title' | 'roleType'>[];
}

/** What the client asks before and at the login, and about the signed-in user. */
export const accountRoutes = {
  login: route<{ username: string; password: string }, LoginAnswer>('POST', 'auth/login', 'public'),
  session: route<never, SessionAnswer>('GET', 'auth/session', 'external'),
  /** Browsers keep the answer, and get it again only when it has changed. */
  lists: route<never, CompanyLists>('GET', 'auth/lists', 'external'),
  passwordReset: route<{ email: string; magicLink?: boolean }, { data: boolean }>('POST', 'auth/passwordReset', 'public'),
  passwordResetConfirm: route<{ token: string; password: string; environment?: string }, { data: boolean }>(
    'POST',
    'auth/passwordResetConfirm',
    'public',
  ),
  /** Answers the look of a tenant's login screen: `customizeUI`, `<colour>Color` …, `fontFamily`, `fontFamilyCDN`. */
  getTenantColors: route<{ tenant: string }, { data: Record<string, unknown> | null }>('POST', 'auth/getTenantColors', 'public'),
  /** Answers the names of the company's single sign-on methods, translated for the user, or null for an unknown company. */
  getTenantAdvancedLoginMethods: route<{ tenant: string }, { data: string[] | null }>(
    'POST',
    'auth/getTenantAdvancedLoginMethods',
    'public',
  ),
  /** Answers the address of a review environment, or null when there is none with this number. */
  resolveEnvironment: route<{ number: number }, { data: string | null }>('POST', 'auth/resolveEnvironment', 'public'),
  /** Leads to the identity provider, and from there back to the host in `?callback=`, with `accessToken` or `error`. */
  singleSignOn: route<never, never>('GET', 'auth/sso/:tenant/:method', 'public'),
  /** The link in a magic-link mail: signs the user in once, and leads to the client. */
  magicLink: route<never, never>('GET', 'auth/magicLink/:secret', 'public'),
  latestVersion: route<never, { data: string }>('GET', 'api/businesslogic/getLatestVersion', 'public'),
} as const;

/** Which records a call is about. `{}` as `where` means all records that the caller may read. */
export interface Selection {
  where: Where;
  subQuery?: SubQuery | SubQuery[];
}

/**
 * `:collection` is the plural or singular name of a collection, also with the suffix `_archive` (its archive) or `_store`
 * (its write history).
 */
export const collectionRoutes = {
  list: route<never, EntityBase[]>('GET', 'api/:collection', 'external'),
  query: route<EntityQuery, EntityBase[]>('POST', 'api/:collection/query', 'external'),
  byId: route<never, EntityBase>('GET', 'api/:collection/:id', 'external'),
  count: route<Partial<Selection>, number>('POST', 'api/:collection/count', 'external'),
  aggregate: route<{ params: AggregateParams }, AggregateAnswer>('POST', 'api/:collection/aggregate', 'external'),
  create: route<EntityBase | EntityBase[], EntityBase | EntityBase[]>('POST', 'api/:collection', 'external'),
  replace: route<EntityBase, EntityBase>('PUT', 'api/:collection', 'session'),
  replaceOrCreate: route<EntityBase, EntityBase>('POST', 'api/:collection/replaceOrCreate', 'session'),
  /** The body holds field values, or `$set`, `$addToSet` and `$pullAll`. */
  patch: route<Record<string, unknown>, EntityBase>('PATCH', 'api/:collection/:id', 'session'),
  patchAll: route<EntityBase[], EntityBase[]>('PATCH', 'api/:collection', 'session'),
  delete: route<never, { count: number }>('DELETE', 'api/:collection/:id', 'session'),
  deleteAll: route<Selection, { count: number }>('POST', 'api/:collection/deleteAll', 'session'),
  /** `update` holds field values, or operators such as `$addToSet`. */
  updateAll: route<Selection & { update: Record<string, unknown> }, { count: number }>(
    'POST',
    'api/:collection/updateAll',
    'session',
  ),
  archive: route<{ ids: string[] }, { count: number }>('POST', 'api/:collection/archive', 'session'),
  unarchive: route<{ ids: string[] }, { count: number }>('POST', 'api/:collection/unarchive', 'session'),
  /** Brings a deleted record back. `id` is the id of the entry in the write history that holds the record. */
  restore: route<{ id: string }, EntityBase>('POST', 'api/:collection/restore', 'session'),
  /** Answers those of the ids that no longer exist. */
  deleted: route<{ ids: string[] }, string[]>('POST', 'api/:collection/deleted', 'session'),
} as const;

/** The figure of one learner; `value` runs from 0 to 1. */
export interface LearnerFigure {
  id: string;
  value: number;
}

export interface AnalysisRequest {
  /** The address of one photo, or the addresses of all photos of a question. */
  image_url: string | string[];
  algorithm_id: string;
  mission_id?: string;
  tenant_id: string;
  /** The name of the question. */
  question_id: string;
  channel: string;
  /** When the user asked for the analysis. */
  buttonPushDate: string | null;
}

export interface ImportColumn {
  name: string;
  type: string;
  required?: boolean;
}

/** Calls that have an address of their own; all others are procedures (see `procedures.ts`). */
export const serviceRoutes = {
  procedure: route<{ params?: unknown }, { data: unknown }>('POST', 'api/businesslogic/:name', 'external'),
  incrementTags: route<
    { params: { collectionName: string; tags: string[]; groups: string[]; entity: unknown } },
    { data: number }
  >('POST', 'api/tags/incrementTags', 'session'),
  /**
   * Answers which members of the groups have confirmed that they read a post, and which have not. Only the post's author and
   * administrators may ask.
   */
  readers: route<{ feedId: string; groupIds: string[] }, { read: string[]; unread: string[] }>(
    'POST',
    'api/feeds/getReadAndNotReadUsers',
    'session',
  ),
  /** Answers the people or groups that take part in a challenge; `?ids=`, separated by commas, limits the answer to these. */
  incentiveParticipants: route<never, EntityBase[]>('GET', 'api/incentives/:id/leaderboard', 'session'),
  inviteUsers: route<Record<string, unknown>, { user: EntityBase }[]>('POST', 'api/user/invite', 'session'),
  permissionUserIds: route<{ permissionIds: string[] }, string[]>('POST', 'api/aclPermission/getAllPermissionUserIds', 'session'),
  /** Answers figures that charts cannot compute themselves: one for each learner (`LearnerFigure`), or one for all (`{ value }`). */
  figures: route<{ type: string; definition: Record<string, unknown> }, LearnerFigure[] | { value?: number }>(
    'POST',
    'api/kpis/getData',
    'session',
  ),
  sendTargetedNotification: route<{ notification: PushNotification; params?: unknown; userIds: string[] }, NotificationAnswer>(
    'POST',
    'api/notifications/sendTargetedNotification',
    'session',
  ),
  /** Answers the addresses to which the mail was sent. With the same `sendingId`, a mail is sent once. */
  sendMail: route<{ to: string | string[]; content: MailContent; sendingId?: string }, { results: string[] }>(
    'POST',
    'api/Messages/mail',
    'session',
  ),
  sendDocumentMail: route<{ to: string | string[]; content: MailContent; sendingId?: string }, { results: string[] }>(
    'POST',
    'api/Messages/mail/document',
    'session',
  ),
  unblockEmails: route<{ emails: string[] }, { data: boolean }>('POST', 'api/emailSuppressionList/unblockEmails', 'session'),
  /**
   * Starts the analysis of uploaded photos. The result arrives on `channel`; clients without a connection find it later in
   * the collection "algorithmResults", by the name of the channel.
   */
  analysePhotos: route<AnalysisRequest, Record<string, never>>('POST', 'api/algorithm/publishQueue', 'session'),
  job: route<never, LongRunningJob>('GET', 'public/jobs/:id', 'session'),
  /**
   * Imports the records of a spreadsheet, which is sent as a form with one file. `:collection` is a public name; for the
   * records of a dataset, `?custom_model_id=` names the dataset.
   */
  importRecords: route<FormData, LongRunningJob>('POST', 'public/:collection/import', 'session'),
  /** Answers the names and types of the columns that a sheet for `importRecords` has. */
  importColumns: route<never, ImportColumn[]>('GET', 'public/:collection/validations', 'session'),
  /** Answers the same for the records of one dataset. */
  datasetColumns: route<never, ImportColumn[]>('GET', 'public/:collection/:id/validations', 'session'),
  /** Writes the records into a sheet that `importRecords` can read. The finished job has its address in `data.output.data.url`. */
  exportRecords: route<
    { query?: { where?: Where; order?: string[] }; subQuery?: SubQuery | SubQuery[]; type: 'xlsx' | 'csv' },
    LongRunningJob
  >('POST', 'public/:collection/export', 'session'),
  upload: route<FormData, UploadAnswer>('POST', 'upload', 'external'),
  /** Serves uploaded files. For pictures, sizes and crops can stand between "upload/" and the file's name. */
  media: route<never, never>('GET', 'cloudinary/*', 'public'),
  /** The realtime connection, which also brings pushes to the signed-in client (see `realtime.ts`). */
  realtime: route<never, never>('GET', 'realtime', 'session'),
  /** The same for clients whom no socket reaches. */
  realtimePolling: route<never, never>('GET', 'realtime/polling', 'external'),
} as const;

/** Course packages that were made with another program, and how far learners are in them. */
export const packageRoutes = {
  /** Imports a package, which is sent as a form with one file. `courseImport` answers how far the import is. */
  importCourse: route<FormData, { jobId: string }>('POST', 'scorm/courses/import', 'session'),
  courseImport: route<never, CourseImport>('GET', 'scorm/courses/import_status/:id', 'session'),
  configureCourse: route<{ settings: unknown[] }, { data: boolean }>('POST', 'scorm/courses/:id/configuration', 'session'),
  previewCourse: route<ExitAddress, LaunchLink>('POST', 'scorm/courses/:id/preview', 'session'),
  deleteCourse: route<never, { count: number }>('DELETE', 'scorm/courses/:id', 'session'),
  register: route<ExitAddress & { courseId: string }, LaunchLink & { registrationId: string }>(
    'POST',
    'scorm/registrations',
    'session',
  ),
  /** `?courseId=&learnerId=` choose whose results are answered. Learners get only their own. */
  registrations: route<never, { registrations: ScormRegistration[] }>('GET', 'scorm/registrations', 'session'),
  registration: route<never, ScormRegistration>('GET', 'scorm/registrations/:id', 'session'),
  deleteRegistration: route<never, { count: number }>('DELETE', 'scorm/registrations/:id', 'session'),
  launchLink: route<ExitAddress, LaunchLink>('POST', 'scorm/registrations/:id/launchlink', 'session'),
  /** The page that plays a package. It has a host name of its own, because the package's scripts are foreign code. */
  packagePlayer: route<never, string>('GET', 'packages/:secret/', 'public'),
  packageScript: route<never, string>('GET', 'packages/:secret/api.js', 'public'),
  packageFile: route<never, never>('GET', 'packages/:secret/files/*', 'public'),
  packageState: withLargestBody(1_048_576, route<unknown, object>('POST', 'packages/:secret/state/:item', 'public')),
  packageClosed: route<unknown, object>('POST', 'packages/:secret/closed', 'public'),
  packageExit: route<never, never>('GET', 'packages/:secret/exit', 'public'),
} as const;

/** The address to which the player leads when the user leaves it. */
interface ExitAddress {
  redirectOnExitUrl?: string;
}
interface LaunchLink {
  launchLink: string;
}
export interface CourseImport {
  status: 'RUNNING' | 'COMPLETE' | 'ERROR';
  /** The key of a text. */
  message?: string;
  importResult?: { course: { _id: string; title: string } };
}

/** Lists from outside services. The backend has the keys to these services and passes the calls on. */
export const outsideRoutes = {
  /** `:type` is "gifs" or "stickers"; `:list` is "search" (with `?q=`) or "trending". Both take `?limit=&offset=`. */
  gifs: route<never, GifAnswer>('GET', 'external/api/giphy/:type/:list', 'external'),
  photos: route<never, OutsidePhoto[]>('GET', 'external/api/unsplash/photos', 'external'),
  photo: route<never, OutsidePhoto>('GET', 'external/api/unsplash/photos/:id', 'external'),
  searchPhotos: route<never, PhotoSearchAnswer>('GET', 'external/api/unsplash/search/photos', 'external'),
  /** Answers which figures and groupings the analysis service offers; `cubeLoad` computes those that `?query=` asks for. */
  cubeMeta: route<never, { cubes: CubeMeta[] }>('GET', 'cubejs/meta', 'session'),
  cubeLoad: route<never, CubeAnswer>('GET', 'cubejs/load', 'session'),
  /** `:request` is "autocomplete", "predictions", "nearby", "placecodes" or "geocode". */
  places: route<never, { results: OutsidePlace[] }>('GET', 'external/api/places/:request', 'external'),
  /** Answers the country of the caller's address, as two letters. */
  ipLocation: route<never, { countryCode?: string }>('GET', 'api/ip-location/json', 'external'),
  socialGroups: route<{ query: { limit: number; fields: string } }, { data: SocialGroup[] }>(
    'POST',
    'api/workplace/getGroups',
    'session',
  ),
  socialPost: route<{ groupIds: string[]; options: Record<string, unknown> }, { data: { count: number } }>(
    'POST',
    'api/workplace/post',
    'session',
  ),
} as const;

/**
 * What the operator does with whole tenants, and what administrators do with the backups of their tenant. Dates are sent as
 * ISO texts.
 */
export const administrationRoutes = {
  /**
   * Copies a tenant and moves all dates, so that the day `startingDate` of the source becomes `targetDate`. Without both,
   * the dates stay as they are.
   */
  copyTenant: route<{ copyFromId: string; copyToId: string; targetDate?: MaybeDate; startingDate?: MaybeDate }, LongRunningJob>(
    'POST',
    'api/demoManagement/CopyTenantToTenant',
    'session',
  ),
  /** Moves all dates of a demo tenant so that the demo takes place on `targetDate`, or today. */
  shiftTenantDates: route<{ tenantId: string; targetDate?: MaybeDate }, LongRunningJob>(
    'POST',
    'api/demoManagement/shiftDemoTenantDates',
    'session',
  ),
  deleteTenant: route<{ deleteTenantId: string }, LongRunningJob>('POST', 'api/demoManagement/deleteTenant', 'session'),
  /** Answers the names of the backups that were made within a day of `date`, the oldest first. */
  listBackups: route<{ clusterName: string; date?: MaybeDate }, string[]>('POST', 'api/AdminDashboard/listBackup', 'session'),
  /** Answers how many records were changed. */
  restoreBackup: route<{ s3Key: string; collections: string[] }, { count: number }>(
    'POST',
    'api/AdminDashboard/restoreBackup',
    'session',
  ),
  videoToken: route<never, { TwilioVideoToken: string }>('GET', 'api/Twilio/getToken', 'session'),
} as const;

type MaybeDate = string | Date | null;

/** Pages and answers that only a development backend has. */
export const developmentRoutes = {
  outboxPage: route<never, string>('GET', 'outbox', 'public'),
  /**
   * Answers the mails, pushes and other messages that the backend would have sent, the latest first. `?kind=mail&to=…`
   * filters them.
   */
  outboxItems: route<never, OutboxItem[]>('GET', 'outbox/items', 'public'),
  /** `userId` may also be a user name. */
  sendPush: route<{ userId: string; notification: PushNotification }, NotificationAnswer>('POST', 'outbox/push', 'public'),
  /** Serves the animated picture that the list of GIFs names. */
  gif: route<never, never>('GET', 'external/gif/:name', 'public'),
  /** Receives error reports, in the format of the library that sends them. */
  errorReports: withLargestBody(262_144, route<string, { id: string }>('POST', 'outbox/api/:project/envelope/', 'public')),
  /** `supportChat` is the script that shows the support chat; `supportMessage` takes what people write there. */
  supportChat: route<never, string>('GET', 'support-chat/:app', 'public'),
  supportMessage: route<{ text: string; user?: Record<string, unknown> }, { reply: string }>('POST', 'support-chat', 'public'),
  /** A stand-in for the outside document viewer: the page that shows a document, and the scripts that this page loads. */
  documentPage: route<never, string>('GET', 'box/:secret', 'public'),
  documentViewer: route<never, string>('GET', 'box/viewer/:file', 'public'),
  /** A stand-in for the outside service that draws figures. */
  businessView: route<never, string>('GET', 'views/:secret', 'public'),
  /** The script that shows these figures in a frame, and reports what people do there. */
  businessViewScript: route<never, string>('GET', 'views/script.js', 'public'),
  /** The page that shows administrators the backend's long-running jobs. */
  jobDashboard: route<never, string>('GET', 'views/jobs/:secret', 'public'),
  identityProvider: route<never, string>('GET', 'identity-provider', 'public'),
  identityProviderSignIn: route<{ state: string; username: string; password: string }, { address: string; token: string }>(
    'POST',
    'identity-provider',
    'public',
  ),
  health: route<never, { ready: boolean; version: string }>('GET', 'health', 'public'),
} as const;

/** All of it is plain text. */
export interface MailContent {
  title: string;
  body?: string;
  actionURL?: string;
  actionText?: string;
  action?: boolean;
  thankyou?: string;
}

export interface OutboxItem {
  _id: string;
  kind: 'mail' | 'push' | 'sms' | 'payment' | 'report' | 'event';
  to: string[];
  subject: string;
  /** The text of a mail or its `MailContent`, the notification of a push, and so on. */
  content: unknown;
  /** The links in the message that the receiver may follow, such as a magic link. */
  links: string[];
  /** The tenant that sends the message. */
  tenantId?: string;
  /** When the link in a mail ends: later than that, the mail helps nobody any more. */
  goodUntil?: string;
  sentAt: string;
}

/**
 * All routes in one table. They are put together in a call without side effects, so that the bundler leaves the table out
 * where only some routes are used.
 */
export const routes = /* @__PURE__ */ (() => ({
  ...accountRoutes,
  ...collectionRoutes,
  ...serviceRoutes,
  ...packageRoutes,
  ...outsideRoutes,
  ...administrationRoutes,
  ...developmentRoutes,
}))();
export type BodyOf<R extends Route> = NonNullable<R['types']>['body'];
export type AnswerOf<R extends Route> = NonNullable<R['types']>['answer'];
