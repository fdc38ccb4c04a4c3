/**
 * What the parts of the backend see of each other. Which folder is for what, and the way of a request, stand in `CONTRIBUTING.md`.
 *
 * - A module (outbox, realtime, media …) is a `BackendModule`; `start/modules.ts` lists them.
 * - A procedure is an entry of the `procedures` that a module has, or a file of `procedures/` exports.
 * - Demo data is what the `seed` function of a file of `seed/` returns.
 *
 * Records that `database` returns are shared: copy them before you change anything.
 */
import type { Kinds } from './database/kinds';
import type { CollectionName } from '@contract/collections';
import type { DataOf, ParamsOf, ProcedureName } from '@contract/procedures';
import type { KeptMessage, PresenceState } from '@contract/realtime';
import type { AnswerOf, BodyOf, OutboxItem, Route } from '@contract/routes';
import type { EntityBase, EntityQuery, LongRunningJob, Where } from '@contract/wire';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { Found, Search } from './database/collection';
import type { Company } from './database/companies';
import type { Snapshots } from './database/snapshots';
import type { ArchiveOf, GrowingName, NearWhere } from './database/indexes';
import type { Settings } from './settings';
import type { Work } from './work/turns';

export interface Backend {
  /** For plug-ins and streams; everything else is served by `serve`. */
  readonly app: FastifyInstance;
  readonly settings: Settings;
  /** All records of all tenants, unchecked. */
  readonly database: Database;
  /** Records as one caller may see and change them. */
  readonly records: Records;
  readonly accounts: Accounts;
  /** These three are set by their modules when they start. */
  outbox: Outbox;
  realtime: Realtime;
  jobs: Jobs;
  /** Answers a route of the contract; callers without the access that the route asks for never reach the handler. */
  serve<R extends Route>(route: R, handler: RouteHandler<R>): void;
}

export interface BackendModule {
  name: string;
  /** Runs before the server listens: serves the module's routes, sets what it offers to others. */
  start?(backend: Backend): void | Promise<void>;
  procedures?: ProcedureTable;
  stop?(): void | Promise<void>;
}

// --- calls -------------------------------------------------------------------------------------------------------

/** The user who sends a request. Public routes have none: then all fields are empty, and he sees no records. */
export interface Caller {
  readonly userId: string;
  readonly tenantId: string;
  readonly tenantName: string;
  /** What access lists can name the user by: his id, his groups and his roles. */
  readonly groups: readonly string[];
  /** Names of the roles, such as "admin" or "store". */
  readonly roles: readonly string[];
  /** Administrators see and change everything of their tenant. */
  readonly isAdmin: boolean;
  /** Administrators of the service's own tenant look after all tenants. */
  readonly isOperator: boolean;
  /** The administrator who acts as this user. */
  readonly impersonator?: string;
  /** For how many milliseconds the work that he sends has waited on his device. */
  readonly sentAgo?: number;
  /** Set for the bearer of a public link. */
  readonly link?: PublicLink;
}

export interface PublicLink {
  collectionName: string;
  /** The one record that the link opens. */
  id: string;
  /** Whether the user of the link may fill in the mission. */
  editable?: boolean;
  /** Whoever has made such a link: it ends with his access. */
  makerRef?: string;
}

export interface Call {
  readonly backend: Backend;
  readonly caller: Caller;
  readonly request: FastifyRequest;
  readonly reply: FastifyReply;
  /** Parameters of the address (`:id`) and of the query. */
  readonly params: Record<string, string>;
  readonly query: Record<string, string>;
}

/** The value to send; a long list may come part by part. Whoever sends a stream himself answers the reply. */
type Answer<R extends Route> =
  AnswerOf<R> | FastifyReply | (AnswerOf<R> extends (infer Entry)[] ? AsyncIterable<Entry[]> : never);

export type RouteHandler<R extends Route> = (body: BodyOf<R>, call: Call) => Answer<R> | Promise<Answer<R>>;

/** `export const procedures = { translate: ({ query }, { caller }) => … } satisfies ProcedureTable;` */
export type ProcedureTable = {
  [Name in ProcedureName]?: (params: ParamsOf<Name>, call: Call) => DataOf<Name> | Promise<DataOf<Name>>;
};

// --- records -----------------------------------------------------------------------------------------------------

/** The collections that stay small, and answer at once. */
export type SmallName = Exclude<CollectionName, GrowingName>;

/** Takes any name of a collection ("groups", "group", "missions_archive"); a new one is created by its first record. */
export interface Collections {
  <Name extends GrowingName>(name: Name): GrowingCollection<Name extends keyof Kinds ? Kinds[Name] : EntityBase, NearWhere<Name>>;
  (name: ArchiveOf<GrowingName>): AnyCollection;
  <Name extends keyof Kinds>(name: Name): Collection<Kinds[Name]>;
  (name: SmallName): Collection;
  <Name extends string>(name: Name): string extends Name ? AnyCollection : Collection;
}

export interface Database {
  readonly collection: Collections;
  collectionNames(): string[];
  /**
   * Tells the listener of every write, whoever made it; here the server does what nobody asks for. When a listener fails, that is written
   * down, and the others are told all the same. What a listener writes into the record itself, also later on, is not told to that listener.
   */
  onChange(collectionName: string, listener: (change: Change) => unknown): void;
  /**
   * Sets fields that follow from others, whoever writes a record: `rule` gets it as it is to be stored, and as it was before. Whatever is only
   * moved or copied stays as it is.
   */
  derive(collectionName: string, rule: Derivation): void;
  /** Keeps notes of some changes in the collection `to`, each written together with its change: for long work that must follow it. */
  noteChanges(collectionName: string, to: string, noteOf: (change: Change) => EntityInput | undefined): void;
  /** Takes records out of one collection and into another, both or neither. */
  move(ids: string[], from: string, to: string, by: WriteOrigin): Promise<EntityBase[]>;
  /** Writes records of several collections, by their names: all or none. */
  putTogether(records: Record<string, EntityInput[]>, by: WriteOrigin): Promise<void>;
  /** What was worked out of whole collections, for the next start. */
  readonly snapshots: Snapshots;
  /** Whether anything that was said in a channel is kept. */
  hasMessages(tenantId: string, channel: string): boolean;
  /** The latest messages of a channel, the newest at the end. */
  latestMessages(tenantId: string, channel: string): Record<string, unknown>[];
}

/** What every collection offers, also one that holds the work of years. Long readings rest, so that others are answered. */
export interface AnyCollection<Kind = EntityBase> {
  readonly name: string;
  /** In bytes: how long the record is that a search has found last; 0 where all stay in memory. */
  readonly lastSize: number;
  get(id: string): Kind | undefined;
  /** The latest of these, by whichever of their dates is the last. */
  latest(where: Where, company: Company, count: number): Kind[];
  /** All that fit, read with rests. */
  read(where: Where, company: Company): Promise<Kind[]>;
  /** Calls `take` for each record that fits. */
  each(where: Where, company: Company, take: (record: Kind) => unknown): Work<void>;
  /** The same, some at a time: for work that waits in between. */
  parts(where: Where, company: Company): AsyncGenerator<Kind[], void>;
  /**
   * The records that may fit, found by an index: whoever asks has to test them. Now and then it yields `undefined`: there the reader may
   * rest, so that others are answered.
   */
  search(search: Search): Iterable<Found | undefined>;
  /**
   * Creates or replaces, and sets `_id`, `_ect` and `_lmt`. Resolves when the records are on disk,
   * with the records as they are stored.
   */
  put(records: EntityInput[], by?: WriteOrigin): Promise<EntityBase[]>;
  /** Resolves with the records that are gone. */
  delete(ids: string[], by?: WriteOrigin): Promise<EntityBase[]>;
  /**
   * Every version that was written of one record, the latest first, or those from the row `from` on, or after the row `after`; without an id, those
   * of all records. They are read one by one: don't hold them.
   */
  history(id?: string, after?: string, from?: string): Iterable<HistoryRow>;
  /** Also of a record that was deleted. */
  latestVersion(id: string): HistoryRow | undefined;
  /** The versions of all records of a company, or of all companies, the latest first: part by part, so that the reader can rest or stop. */
  latestHistory(tenantId?: string): Iterable<HistoryRow[]>;
}

/** A collection that stays small answers at once, and whole. */
export interface Collection<Kind = EntityBase> extends AnyCollection<Kind> {
  /** All records, of one tenant or of all. */
  all(tenantId?: string): Kind[];
  /** Looks only in records of this company: for what a reference names, that is the company of the record that holds the reference. */
  find(where: Where, company: Company): Kind[];
  /** The records of all companies that hold one of the values in the field, or in a list there: found by an index that changes keep current. */
  holding(field: string, values: readonly string[]): Kind[];
}

/** A collection that grows every day answers at once only where an index leads to few records. */
export interface GrowingCollection<Kind = EntityBase, Near = NearWhere> extends AnyCollection<Kind> {
  find(where: Where & Near, company: Company): Kind[];
  /** Counts in an index, without reading records. `indexes.ts` must have an index of exactly these fields. */
  count(texts: Record<string, string>, company: Company): number;
  /** `latest` with rests, for hundreds of them. */
  readLatest(where: Where, company: Company, count: number): Promise<Kind[]>;
  /** How many records a search has to look at. */
  lengthOf(search: Search): Work<number>;
}

export type EntityInput = Omit<EntityBase, '_id'> & { _id?: string };

export type Derivation = (record: EntityInput, before: EntityBase | undefined) => EntityInput;

/** Who has written a record, and by which operation ("create", "patch" …). The history keeps both. */
export interface WriteOrigin {
  userId?: string;
  operation?: string;
  where?: Where;
  /** Set when the backend only keeps a figure current: neither the date of the record's last change nor its history tells of it. */
  isSilent?: boolean;
}

export interface Change {
  before?: EntityBase;
  /** Missing when the record was deleted. */
  after?: EntityBase;
  by: WriteOrigin;
}

/** A row of `<collection>_store`. */
export interface HistoryRow extends EntityBase {
  doc: EntityBase;
  operation: { ctxData: string; currentInstance: string; where: string; daoMethodName: string };
}

/**
 * A query that is answered at once: any query in a small collection; in one that grows, only conditions that few records fulfil, or a page of
 * the latest.
 */
export type AtOnce<Name extends string> = Partial<EntityQuery> &
  (Name extends SmallName
    ? unknown
    : | { where: Where & NearWhere<Name extends GrowingName ? Name : never> }
      | { where?: undefined; order: [`${string} DESC`]; limit: number });

/** All that fits a query, however much it is: it is read some at a time, as often as somebody asks for it. */
export interface LongList {
  length: number;
  parts(): Iterable<EntityBase[]> | AsyncIterable<EntityBase[]>;
}

/** Reads and writes as the general endpoints do: tenant, access lists and roles hold, secrets are left out, relations joined. */
export interface Records {
  find<Name extends string>(caller: Caller, collectionName: Name, query: AtOnce<Name>): EntityBase[];
  /** Like `find`, for long lists: it rests now and then, so that others are answered. */
  findInTurns(caller: Caller, collectionName: string, query: Partial<EntityQuery>): Promise<EntityBase[]>;
  /** The same for lists of any length: only a part of them is in memory at a time. */
  findAll(caller: Caller, collectionName: string, query: Omit<Partial<EntityQuery>, 'skip' | 'limit'>): Promise<LongList>;
  count<Name extends string>(caller: Caller, collectionName: Name, query: AtOnce<Name>): number;
  countInTurns(caller: Caller, collectionName: string, query: Pick<EntityQuery, 'where' | 'subQuery'>): Promise<number>;
  get(caller: Caller, collectionName: string, id: string, query?: Partial<EntityQuery>): EntityBase | undefined;
  /**
   * `complete` adds what the backend itself sets, after everything that the caller sent was checked. `together` answers records of other
   * collections that are stored in the same moment; then the new ones bring their ids along.
   */
  create(
    caller: Caller,
    collectionName: string,
    records: EntityInput[],
    complete?: (record: EntityInput) => EntityInput,
    together?: (records: EntityInput[]) => Record<string, EntityInput[]>,
  ): Promise<EntityBase[]>;
  patch(caller: Caller, collectionName: string, id: string, changes: Record<string, unknown>): Promise<EntityBase>;
  delete(caller: Caller, collectionName: string, ids: string[]): Promise<number>;
  /** Adds fields that are worked out when a record is read, such as a folder's number of subfolders: only where somebody asks for `names`. */
  compute(
    collectionName: string,
    names: readonly string[],
    work: (record: EntityBase, caller: Caller) => Record<string, unknown> | Work<Record<string, unknown>>,
  ): void;
}

// --- services ----------------------------------------------------------------------------------------------------

export interface Session {
  caller: Caller;
  /** A fresh token when the old one has run for a while. */
  renewedToken?: string;
}

export interface Accounts {
  sessionOfToken(token: string): Promise<Session | undefined>;
  /** Whether the bearer's session is over because the operator has blocked the whole company. */
  isSwitchedOff(token: string): Promise<boolean>;
  /** The bearer of an access token, or of the token of a public link; nobody when it does not hold. */
  callerOfToken(token: string): Promise<Caller | undefined>;
  /** The bearer of the token in the cookie that opens secured files. */
  callerOfMediaToken(token: string): Promise<Caller | undefined>;
  /** A token that opens live videos and nothing else, and its bearer. */
  videoToken(caller: Caller): Promise<string>;
  callerOfVideoToken(token: string): Promise<Caller | undefined>;
  /** A token that opens the secured files that the caller may see; valid as long as a session unless told otherwise. */
  mediaToken(caller: Caller, seconds?: number): Promise<string>;
  /** Somebody as he acts in this company: operators do so in each, others in their own, and nobody while it is switched off. */
  callerOfUser(userId: string, tenantId: string | undefined): Caller | undefined;
  /** Ids of the users who are in one of the groups or have one of the roles. */
  usersOfGroups(tenantId: string, groups: readonly string[]): string[];
  /** The token of a public link that opens one record. `customerId` is the id by which calls reach a customer of a store. */
  linkToken(caller: Caller, link: PublicLink, seconds: number, customerId?: string): Promise<string>;
}

/** Takes mails and other messages. Mails leave where the settings name a mail server; all else stays here, where it can be read. */
export interface Outbox {
  /** Puts words in the places of keys. People without an account read them in the language of the `sender`. */
  send(item: Omit<OutboxItem, '_id' | 'sentAt'>, sender?: Caller): Promise<void>;
}

export interface Realtime {
  /** Sends a message to everybody of the tenant who has joined the channel. */
  publish(tenantId: string, channel: string, message: unknown): void;
  /** Sends everybody in the channel a message of his own, from `messageFor`; whoever gets none there hears nothing. */
  tell(tenantId: string, channel: string, messageFor: (caller: Caller) => unknown): void;
  /** The messages that the channels have kept, as far as the caller may hear them. */
  history(caller: Caller, request: ParamsOf<'realtimeHistory'>): Promise<Record<string, KeptMessage[]>>;
  unread(caller: Caller, request: ParamsOf<'realtimeUnread'>): Promise<Record<string, number>>;
  erase(caller: Caller, channel: string, timetokens: string[]): Promise<void>;
  present(caller: Caller, channel: string): Record<string, PresenceState>;
}

export interface Jobs {
  /** Answers at once, and `work` goes on: it reports progress from 0 to 1 and resolves with the output. */
  start(caller: Caller, kind: JobKind, work: (progress: (part: number) => void) => Promise<JobOutput>): LongRunningJob;
}
/** The kind of work that administrators see running. */
export type JobKind = 'import' | 'export' | 'copyTenant' | 'shiftDates' | 'clearTenant';
export type JobOutput = NonNullable<NonNullable<LongRunningJob['data']>['output']>;

// --- demo data ---------------------------------------------------------------------------------------------------

export interface DemoTenant {
  _id: string;
  name: string;
  /** Host part of the sign-ins: "admin@marigold.example". */
  domain: string;
  edition: 'tolvarin' | 'quelm';
}

export interface SeedContext {
  tenant: DemoTenant;
  scale: number;
  /** Dates are counted from here, so that the data never looks old. */
  today: Date;
  /** The same id for the same words at every start: `id('store', 12)`. */
  id(...words: (string | number)[]): string;
  /** A number from 0 to 1, in the same sequence at every start. */
  random(): number;
  /** Give it to a user as `password` to make an account; only its hash is stored. */
  demoPassword: string;
}

/**
 * `export const seed: Seed = ({ tenant, id }) => ({ locations: […], user: […] });` – called once for each demo tenant.
 * `_tenantRef`, `_ect` and `_lmt` are filled in when they are missing. What other files need to know (which stores
 * there are) is a function that they import. `visits` and `livevideos` are the backend's own.
 */
export type Seed = (context: SeedContext) => Partial<Record<CollectionName | 'visits' | 'livevideos', EntityBase[]>>;

/** What was said before the demo began. A file of `seed/` exports `messages`, a function that answers a list of them. */
export type SeededMessage = KeptMessage & { channel: string };
