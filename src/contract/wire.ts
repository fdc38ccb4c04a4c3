/** The forms that travel between client and backend: records, queries, answers, errors, headers. */

/** What every record carries; the backend fills all but `_acl.groups`, `group` and `tags`. */
export interface EntityBase {
  _id: string;
  _ect?: string | Date;
  _lmt?: string | Date;
  _tenantRef?: string;
  _acl?: Acl;
  group?: string[];
  tags?: string[];
  [field: string]: unknown;
}

/** Any record, for code that only hands it on. */
export interface AnyRecord {
  _id: string;
}

export interface Acl {
  groups: { r: string[]; w: string[] };
  creator: string | null;
}

/** Conditions: `{field: value}`, `{field: {operator: operand}}`, `{and: […]}`, `{or: […]}`. `{}` means every record. */
export type Where = Record<string, unknown>;

// prettier-ignore
export const WHERE_OPERATORS = [
  'eq', 'neq', 'ne', 'inq', 'in', 'nin', 'all', 'gt', 'gte', 'lt', 'lte',
  'between', 'exists', 'like', 'nlike', 'regex', 'options', 'size', 'nearSphere',
] as const;
export type WhereOperator = (typeof WHERE_OPERATORS)[number];

/** Keeps the records whose `field` is among the `values` of the related records that match `where`. */
export interface SubQuery {
  collectionName: string;
  where: Where;
  field: string;
  values: string;
  leftJoin?: unknown;
  exclude?: boolean;
}

export type Include = string | { relation: string; scope?: { fields?: string[] } };

export interface EntityQuery {
  skip?: number;
  limit?: number;
  /** Clauses such as "title ASC". */
  order?: string[];
  where: Where;
  fields?: string[];
  include?: Include[];
  subQuery?: SubQuery | SubQuery[];
  hint?: unknown;
}

export type PipelineStage = Record<string, unknown>;

export interface AggregateParams {
  collectionName: string;
  includeCount?: boolean;
  where?: Where;
  options: PipelineStage[];
  subQuery?: SubQuery | SubQuery[] | null;
  streaming?: boolean;
}

/** With `includeCount`, `data` holds one `{count, data}`; else the rows. */
export interface AggregateAnswer {
  data: unknown[];
}

/** A filter longer than this travels in the body of a POST to `<collection>/query`. */
export const MAX_ADDRESS_LENGTH = 8000;

export type ErrorName =
  | 'LOGOUT'
  | 'InvalidCredentials'
  | 'OnlySsoLoginAllowed'
  | 'AuthorizationRequired'
  | 'ValidationError'
  | 'NotFound'
  | 'PayloadTooLarge'
  | 'TooManyRequests'
  | 'InternalError'
  | (string & {});

/** The message, also a key, for people whose company may not use the service any more. */
export const COMPANY_SWITCHED_OFF = 'COMPANYSWITCHEDOFF';

/** Parameters of the text that the client has under the name of the error. */
export interface ErrorDetails {
  parent?: string;
  child?: string;
}

/** The body of every failed answer. */
export interface ErrorBody {
  error: { name: ErrorName; message: string } & ErrorDetails;
}

export const HEADERS = {
  applicationId: 'X-Application-Id',
  clientVersion: 'Zuvexa-Client-Version',
  platform: 'Zuvexa-Platform',
  app: 'Zuvexa-App',
  appName: 'Zuvexa-AppName',
  looseCount: 'x-loose-count',
  temporaryToken: 'token',
  renewedToken: 'X-Renewed-Token',
  totalCount: 'X-Total-Count',
} as const;

/** What the access token says about its bearer. */
export interface TokenPayload {
  _id: string;
  _tenantRef: string;
  _tenantName: string;
  /** The administrator who acts as the user `_id`. */
  impersonator?: string;
}

/** Answer of an upload; pictures and videos come with their size, sound and videos with their duration. */
export interface UploadAnswer {
  url: string;
  cloudinary: { width?: number; height?: number; duration?: number };
}

export interface JobError {
  details: { key: string; params?: Record<string, unknown> };
}

/** A row that was not taken in. `message` is the key of a text, `data` its parameters. */
export interface ImportRowError {
  /** As the spreadsheet program counts. */
  row_number: number;
  message: string;
  data: Record<string, string>;
}

/** A job that goes on after its request was answered; `progress` runs from 0 to 1. */
export interface LongRunningJob {
  _id: string;
  progress: number;
  data?: {
    output?: {
      data?: unknown;
      errors?: (JobError | ImportRowError)[];
      error?: { download_url?: string };
    };
  };
}
