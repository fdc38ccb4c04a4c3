/**
 * Every address that the backend answers, with the form of what goes in and comes out.
 * The client builds its calls from these paths and the backend registers exactly these: what is not here does not exist.
 * `path` is relative to the server's base address; `:name` marks a parameter.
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
  /** In bytes; where anybody may call, usually 16 kB. */
  largestBody?: number;
  /** Only types; never set. */
  readonly types?: { body: Body; answer: Answer };
}

/** The login carries only the tables that it asks for: it has to be known that the others may be left out. */
/* @__NO_SIDE_EFFECTS__ */
function route<Body, Answer>(method: Route['method'], path: string, access: Access): Route<Body, Answer> {
  return { method, path, access };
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
    /** "__cld_token__=<token>;domain=<domain>", written to the document so that secured media load. */
    cookie?: string;
  };
}

/** What the client asks before somebody is in, and about who is. */
export const accountRoutes = {
  login: route<{ username: string; password: string }, LoginAnswer>('POST', 'auth/login', 'public'),
  session: route<never, SessionAnswer>('GET', 'auth/session', 'external'),
  passwordReset: route<{ email: string; magicLink?: boolean }, { data: boolean }>('POST', 'auth/passwordReset', 'public'),
  passwordResetConfirm: route<{ token: string; password: string; environment?: string }, { data: boolean }>(
    'POST',
    'auth/passwordResetConfirm',
    'public',
  ),
  /** The look of a tenant for its login screen: `customizeUI`, `<colour>Color` …, `fontFamily`, `fontFamilyCDN`. */
  getTenantColors: route<{ tenant: string }, { data: Record<string, unknown> | null }>('POST', 'auth/getTenantColors', 'public'),
  /** Names of single sign-on methods, translated for the user. */
  /** Null for a company that nobody knows. */
  getTenantAdvancedLoginMethods: route<{ tenant: string }, { data: string[] | null }>(
    'POST',
    'auth/getTenantAdvancedLoginMethods',
    'public',
  ),
  /** The address of a review environment, or nothing. */
  resolveEnvironment: route<{ number: number }, { data: string | null }>('POST', 'auth/resolveEnvironment', 'public'),
  /** Leads to the identity provider, and from there back to the host `?callback=` with `accessToken` or `error`. */
  singleSignOn: route<never, never>('GET', 'auth/sso/:tenant/:method', 'public'),
  /** The link of a magic-link mail: signs in once and leads to the client. */
  magicLink: route<never, never>('GET', 'auth/magicLink/:secret', 'public'),
  latestVersion: route<never, { data: string }>('GET', 'api/businesslogic/getLatestVersion', 'public'),
} as const;

/** Which records a call means; `{}` as `where` means all that the caller may read. */
export interface Selection {
  where: Where;
  subQuery?: SubQuery | SubQuery[];
}

/** `:collection` is a collection's plural or singular name, also with the suffix `_archive` or `_store` (its write history). */
export const collectionRoutes = {
  list: route<never, EntityBase[]>('GET', 'api/:collection', 'external'),
  query: route<EntityQuery, EntityBase[]>('POST', 'api/:collection/query', 'external'),
  byId: route<never, EntityBase>('GET', 'api/:collection/:id', 'external'),
  count: route<Partial<Selection>, number>('POST', 'api/:collection/count', 'external'),
  aggregate: route<{ params: AggregateParams }, AggregateAnswer>('POST', 'api/:collection/aggregate', 'external'),
  create: route<EntityBase | EntityBase[], EntityBase | EntityBase[]>('POST', 'api/:collection', 'external'),
  replace: route<EntityBase, EntityBase>('PUT', 'api/:collection', 'session'),
  replaceOrCreate: route<EntityBase, EntityBase>('POST', 'api/:collection/replaceOrCreate', 'session'),
  /** Field values, also `$set`, `$addToSet` and `$pullAll`. */
  patch: route<Record<string, unknown>, EntityBase>('PATCH', 'api/:collection/:id', 'session'),
  patchAll: route<EntityBase[], EntityBase[]>('PATCH', 'api/:collection', 'session'),
  delete: route<never, { count: number }>('DELETE', 'api/:collection/:id', 'session'),
  deleteAll: route<Selection, { count: number }>('POST', 'api/:collection/deleteAll', 'session'),
  /** `update` holds field values, or a document of operators such as `$addToSet`. */
  updateAll: route<Selection & { update: Record<string, unknown> }, { count: number }>(
    'POST',
    'api/:collection/updateAll',
    'session',
  ),
  archive: route<{ ids: string[] }, { count: number }>('POST', 'api/:collection/archive', 'session'),
  unarchive: route<{ ids: string[] }, { count: number }>('POST', 'api/:collection/unarchive', 'session'),
  /** Brings a deleted record back; `id` is the row of the write history that holds it. */
  restore: route<{ id: string }, EntityBase>('POST', 'api/:collection/restore', 'session'),
  /** Answers those of the ids that no longer exist. */
  deleted: route<{ ids: string[] }, string[]>('POST', 'api/:collection/deleted', 'session'),
} as const;

/** A share, from 0 to 1. */
export interface LearnerFigure {
  id: string;
  value: number;
}

export interface AnalysisRequest {
  /** One photo, or all those of a question. */
  image_url: string | string[];
  algorithm_id: string;
  mission_id?: string;
  tenant_id: string;
  /** The name of the question. */
  question_id: string;
  channel: string;
  /** When the user asked for it. */
  buttonPushDate: string | null;
}

export interface ImportColumn {
  name: string;
  type: string;
  required?: boolean;
}

/** Calls with an address of their own; the others are procedures (`procedures.ts`). */
export const serviceRoutes = {
  procedure: route<{ params?: unknown }, { data: unknown }>('POST', 'api/businesslogic/:name', 'external'),
  incrementTags: route<
    { params: { collectionName: string; tags: string[]; groups: string[]; entity: unknown } },
    { data: number }
  >('POST', 'api/tags/incrementTags', 'session'),
  /** Who of the groups has confirmed to have read a post, and who has not. Its author asks, and administrators. */
  readers: route<{ feedId: string; groupIds: string[] }, { read: string[]; unread: string[] }>(
    'POST',
    'api/feeds/getReadAndNotReadUsers',
    'session',
  ),
  /** The people or groups that take part; with `?ids=` only those, parted by commas. */
  incentiveParticipants: route<never, EntityBase[]>('GET', 'api/incentives/:id/leaderboard', 'session'),
  inviteUsers: route<Record<string, unknown>, { user: EntityBase }[]>('POST', 'api/user/invite', 'session'),
  permissionUserIds: route<{ permissionIds: string[] }, string[]>('POST', 'api/aclPermission/getAllPermissionUserIds', 'session'),
  /** Figures that charts cannot count themselves: of each learner (`LearnerFigure`), or of all (`{ value }`). */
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
  /** Answers the addresses that the mail went to. */
  sendMail: route<{ to: string | string[]; content: MailContent }, { results: string[] }>('POST', 'api/Messages/mail', 'session'),
  sendDocumentMail: route<{ to: string | string[]; content: MailContent }, { results: string[] }>(
    'POST',
    'api/Messages/mail/document',
    'session',
  ),
  unblockEmails: route<{ emails: string[] }, { data: boolean }>('POST', 'api/emailSuppressionList/unblockEmails', 'session'),
  /** Has uploaded photos analysed. The result comes on `channel`, and stands in "algorithmResults" under its name. */
  analysePhotos: route<AnalysisRequest, Record<string, never>>('POST', 'api/algorithm/publishQueue', 'session'),
  job: route<never, LongRunningJob>('GET', 'public/jobs/:id', 'session'),
  /** Takes a sheet as a form with one file. `:collection` is a public name; datasets are named by `?custom_model_id=`. */
  importRecords: route<FormData, LongRunningJob>('POST', 'public/:collection/import', 'session'),
  /** What the columns of such a sheet are named, and what they hold. */
  importColumns: route<never, ImportColumn[]>('GET', 'public/:collection/validations', 'session'),
  /** The same for the records of one dataset. */
  datasetColumns: route<never, ImportColumn[]>('GET', 'public/:collection/:id/validations', 'session'),
  /** Writes a sheet that such an import takes; `data.output.data.url` of the job leads to it. */
  exportRecords: route<
    { query?: { where?: Where; order?: string[] }; subQuery?: SubQuery | SubQuery[]; type: 'xlsx' | 'csv' },
    LongRunningJob
  >('POST', 'public/:collection/export', 'session'),
  upload: route<FormData, UploadAnswer>('POST', 'upload', 'external'),
  /** Files that were uploaded; pictures take sizes and crops between "upload/" and their name. */
  media: route<never, never>('GET', 'cloudinary/*', 'public'),
  /** The realtime connection; it carries pushes to the signed-in client. */
  realtime: route<never, never>('GET', 'realtime', 'session'),
} as const;

/** Courses that were made elsewhere: their packages, and how far everybody is in them. */
export const packageRoutes = {
  /** Takes a package, as a form with one file; how far it is, the second one says. */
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
  /** `?courseId=&learnerId=`; learners only see their own. */
  registrations: route<never, { registrations: ScormRegistration[] }>('GET', 'scorm/registrations', 'session'),
  registration: route<never, ScormRegistration>('GET', 'scorm/registrations/:id', 'session'),
  deleteRegistration: route<never, { count: number }>('DELETE', 'scorm/registrations/:id', 'session'),
  launchLink: route<ExitAddress, LaunchLink>('POST', 'scorm/registrations/:id/launchlink', 'session'),
  /** What a package is played in, under a host name of its own: its scripts are foreign. */
  packagePlayer: route<never, string>('GET', 'packages/:secret/', 'public'),
  packageScript: route<never, string>('GET', 'packages/:secret/api.js', 'public'),
  packageFile: route<never, never>('GET', 'packages/:secret/files/*', 'public'),
  packageState: { ...route<unknown, object>('POST', 'packages/:secret/state/:item', 'public'), largestBody: 1024 ** 2 },
  packageClosed: route<unknown, object>('POST', 'packages/:secret/closed', 'public'),
  packageExit: route<never, never>('GET', 'packages/:secret/exit', 'public'),
} as const;

/** Where the player leads when it is left. */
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

/** Lists of outside services. The backend holds the keys to them and passes the calls on. */
export const outsideRoutes = {
  /** `:type` is "gifs" or "stickers", `:list` "search" with `?q=` or "trending"; both take `?limit=&offset=`. */
  gifs: route<never, GifAnswer>('GET', 'external/api/giphy/:type/:list', 'external'),
  photos: route<never, OutsidePhoto[]>('GET', 'external/api/unsplash/photos', 'external'),
  photo: route<never, OutsidePhoto>('GET', 'external/api/unsplash/photos/:id', 'external'),
  searchPhotos: route<never, PhotoSearchAnswer>('GET', 'external/api/unsplash/search/photos', 'external'),
  /** `:request` is "autocomplete", "predictions", "nearby", "placecodes" or "geocode". */
  /** What the semantic layer has, and what it counts: `query` in the address says which of it. */
  cubeMeta: route<never, { cubes: CubeMeta[] }>('GET', 'cubejs/meta', 'session'),
  cubeLoad: route<never, CubeAnswer>('GET', 'cubejs/load', 'session'),
  places: route<never, { results: OutsidePlace[] }>('GET', 'external/api/places/:request', 'external'),
  /** In which country the caller is, as two letters. */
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

/** What the operator does with whole tenants, and administrators with the backups of theirs. Dates travel as ISO texts. */
export const administrationRoutes = {
  /** The day `startingDate` of the source becomes the `targetDate`; without them all dates stay. */
  copyTenant: route<{ copyFromId: string; copyToId: string; targetDate?: MaybeDate; startingDate?: MaybeDate }, LongRunningJob>(
    'POST',
    'api/demoManagement/CopyTenantToTenant',
    'session',
  ),
  /** Without a `targetDate` the demo is made for today. */
  shiftTenantDates: route<{ tenantId: string; targetDate?: MaybeDate }, LongRunningJob>(
    'POST',
    'api/demoManagement/shiftDemoTenantDates',
    'session',
  ),
  deleteTenant: route<{ deleteTenantId: string }, LongRunningJob>('POST', 'api/demoManagement/deleteTenant', 'session'),
  /** Names of those that were made within a day of the date, the oldest first. */
  listBackups: route<{ clusterName: string; date?: MaybeDate }, string[]>('POST', 'api/AdminDashboard/listBackup', 'session'),
  /** Answers how many records changed. */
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
  /** `?kind=mail&to=…`: what "left the house", latest first. */
  outboxItems: route<never, OutboxItem[]>('GET', 'outbox/items', 'public'),
  /** `userId` may be a user name too. */
  sendPush: route<{ userId: string; notification: PushNotification }, NotificationAnswer>('POST', 'outbox/push', 'public'),
  /** The moving picture of a name that the list of GIFs gave. */
  gif: route<never, never>('GET', 'external/gif/:name', 'public'),
  /** Takes the reports of errors, in the envelopes of the library that sends them. */
  errorReports: {
    ...route<string, { id: string }>('POST', 'outbox/api/:project/envelope/', 'public'),
    largestBody: 256 * 1024,
  },
  /** The support chat: the script that draws it, and what people write in it. */
  supportChat: route<never, string>('GET', 'support-chat/:app', 'public'),
  supportMessage: route<{ text: string; user?: Record<string, unknown> }, { reply: string }>('POST', 'support-chat', 'public'),
  /** The page that shows a document in the place of the outside viewer, and the scripts that it loads. */
  documentPage: route<never, string>('GET', 'box/:secret', 'public'),
  documentViewer: route<never, string>('GET', 'box/viewer/:file', 'public'),
  /** Figures in the place of the service that draws them. */
  businessView: route<never, string>('GET', 'views/:secret', 'public'),
  /** Draws them in a frame, and tells what people do there. */
  businessViewScript: route<never, string>('GET', 'views/script.js', 'public'),
  /** The backend's long work, for administrators. */
  jobDashboard: route<never, string>('GET', 'views/jobs/:secret', 'public'),
  identityProvider: route<never, string>('GET', 'identity-provider', 'public'),
  identityProviderSignIn: route<{ state: string; username: string; password: string }, { address: string; token: string }>(
    'POST',
    'identity-provider',
    'public',
  ),
  health: route<never, { ready: boolean; version: string }>('GET', 'health', 'public'),
} as const;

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
  /** Text or markup of a mail, the notification of a push … */
  content: unknown;
  /** Links that the receiver may follow, such as a magic link. */
  links: string[];
  /** The company that sends it. */
  tenantId?: string;
  sentAt: string;
}

/** A function, so that whoever needs some of them does not carry all. */
export const routes = /* @__PURE__ */ (() => ({
  ...accountRoutes,
  ...collectionRoutes,
  ...serviceRoutes,
  ...packageRoutes,
  ...outsideRoutes,
  ...administrationRoutes,
  ...developmentRoutes,
}))();
export type RouteName = keyof typeof routes;
export type BodyOf<R extends Route> = NonNullable<R['types']>['body'];
export type AnswerOf<R extends Route> = NonNullable<R['types']>['answer'];
