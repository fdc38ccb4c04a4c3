/** The types of what client and backend send each other: records, queries, answers, errors, headers. */

/** The fields that every record has. The backend sets all of them but `_acl.groups`, `group` and `tags`. */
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

/** For code that handles any record without looking into it. */
export interface AnyRecord {
  _id: string;
}

export interface Acl {
  groups: { r: string[]; w: string[] };
  creator: string | null;
}

/**
 * Conditions: `{field: value}`, `{field: {operator: operand}}`, `{and: […]}`, `{or: […]}`. `{}` means every record. `{days: [first, last]}`
 * finds days that people have chosen, in whatever time zone; a bound that is null is open.
 */
export type Where = Record<string, unknown>;

// prettier-ignore
export const WHERE_OPERATORS = [
  'eq', 'neq', 'ne', 'inq', 'in', 'nin', 'all', 'gt', 'gte', 'lt', 'lte',
  'between', 'exists', 'like', 'nlike', 'regex', 'options', 'size', 'nearSphere', 'days',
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
  /** Looks among the archived records as well. */
  withArchived?: boolean;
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

/** With `includeCount`, `data` has one entry `{count, data}`; otherwise it holds the rows. */
export interface AggregateAnswer {
  data: unknown[];
}

/** A query whose address would be longer than this is sent in the body of a POST to `<collection>/query`. */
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

/** The error message (also the key of a text) for users whose company has been switched off. */
export const COMPANY_SWITCHED_OFF = 'COMPANYSWITCHEDOFF';

/** Parameters for the text that the client shows for the error; the error's name is the text's key. */
export interface ErrorDetails {
  parent?: string;
  child?: string;
  /** When somebody who has asked for too much can go on. */
  seconds?: number;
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
  /** The collections to which the request has written, separated by commas. */
  written: 'X-Written',
  /** For how many milliseconds the record that is sent has waited on the device. */
  sentAgo: 'x-sent-ago',
} as const;

/** The content of an access token: whose it is. */
export interface TokenPayload {
  _id: string;
  _tenantRef: string;
  _tenantName: string;
  /** The id of the administrator who acts as the user `_id`. */
  impersonator?: string;
  impersonatorName?: string;
}

/** The answer to an upload: pictures and videos have a size, sounds and videos a duration. */
export interface UploadAnswer {
  url: string;
  cloudinary: { width?: number; height?: number; duration?: number };
}

export interface JobError {
  details: { key: string; params?: Record<string, unknown> };
}

/** A row that was not imported. `message` is the key of a text, `data` holds the text's parameters. */
export interface ImportRowError {
  /** The row's number as the spreadsheet program shows it. */
  row_number: number;
  message: string;
  data: Record<string, string>;
}

/** A job that goes on after the backend has answered the request; `progress` runs from 0 to 1. */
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
