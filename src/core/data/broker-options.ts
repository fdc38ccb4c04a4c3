/** What callers hand to the broker and get from it. */
import type { EntityBase, Include, PipelineStage, SubQuery, Where } from '@contract/wire';
import type { Filters, FormField } from '@models';

/** A clause such as "title ASC", or a column and "asc" or "desc". */
export type SortModel = (string | { colId: string; sort: string })[];

export const columnOf = (sort: SortModel[number]): string => (typeof sort === 'string' ? sort.split(' ')[0] : sort.colId);

export interface PagedResult<T = EntityBase> {
  count: number;
  data: T[];
  /** Why there is nothing, as the key of a text for the user. */
  problem?: string;
}

/** What selects the records of a list. */
export interface Selecting {
  collectionName: string;
  search?: string | null;
  /** Groups joined by "or", or a condition in the backend's own form. */
  filters?: Filters | Where | null;
  /** Further filters, which must hold as well. */
  queryBuilderFilters?: Filters | null;
  subQuery?: SubQuery | SubQuery[] | null;
  /** A condition in the backend's own form, which must hold as well. */
  customFilter?: Where | null;
  /** Fields of a campaign's form that the search also looks into; `suffix` is put behind their names, such as ".value". */
  campaignFields?: FormField[] | null;
  suffix?: string;
}

export interface QueryOptions extends Selecting {
  /** The model's fields when absent; ["*"] means all. */
  fields?: string[] | null;
  include?: Include[] | null;
  /** The latest change comes first when absent. */
  sorts?: SortModel | null;
  skip?: number | null;
  /** 20 when absent; 0 and less mean all. */
  limit?: number | null;
  hint?: unknown;
}

export interface GetAllOptions extends QueryOptions {
  /** 0 and less mean all. It has no default, so that nobody reads all records by mistake. */
  limit: number | null;
  /** Answers the tags of the collection in place of its records. */
  tag?: boolean;
  tagField?: string;
  /** The answer is kept under this name and given again while there is no network. */
  cacheId?: string | null;
  looseCount?: boolean | null;
  /** Answers the bare list. */
  noCount?: boolean;
  /** Leaves out what was created offline and not yet sent. */
  noOffline?: boolean;
  /**
   * Without a network, a question fails when the device has no such records and cannot know that there are none. With this it
   * answers an empty list.
   */
  orNone?: boolean;
  /**
   * Records that the caller has read before. Of some records, the device has only the changed fields: the others come from here.
   */
  read?: readonly EntityBase[];
  extraParams?: { giphyType?: string; [name: string]: unknown } | null;
  /** Members of the query that replace those made from the other options. */
  advancedFindOptions?: object | null;
}

export type CountOptions = Selecting & Pick<GetAllOptions, 'noOffline' | 'orNone'>;
export type OfflineOptions = Omit<Selecting, 'campaignFields' | 'suffix'> &
  Pick<QueryOptions, 'sorts' | 'skip' | 'limit'> &
  Pick<GetAllOptions, 'read'> & {
    /** Only what was created offline and not yet sent. */
    offlineOnly?: boolean;
    /** Fails when the device has no such records, unless it can be sure that there are none. */
    mustKnow?: boolean;
    noCount?: boolean;
  };

type LocalRows = (records: EntityBase[]) => unknown[];

export interface AggregateQueryOptions extends Omit<Selecting, 'campaignFields' | 'suffix'> {
  aggregateOptions?: PipelineStage[];
  /** Turns the records of the local copy into rows: all rows while offline, those not yet sent otherwise. */
  aggregateOptionsOffline?: LocalRows | null;
  /** Fields whose conditions are left out, since only the pipeline works out their values. */
  excludedFields?: string[] | null;
  includeCount?: boolean | null;
  /** With `includeCount`: the answer of the backend comes whole, and nothing is counted. */
  preventCount?: boolean | null;
  cacheId?: string | null;
  useCollectionEndpoint?: boolean;
  streaming?: boolean;
}

export interface TagOptions
  extends Pick<Selecting, 'collectionName' | 'search' | 'filters' | 'subQuery'>, Pick<GetAllOptions, 'orNone'> {
  /** "tags" when absent. */
  tagField?: string;
  skip?: number;
  limit?: number;
  /** The tags used last come first, in place of those used most. */
  lastUpdated?: boolean;
}
export interface TagCount {
  _id: string;
  tag: string;
  count: number;
}
export type TagList = PagedResult<TagCount> & { config?: TagOptions };

export type MapMarker = {
  _id: string;
  address?: string;
  latitude: number;
  longitude: number;
  title?: string;
  color: string;
};

export interface UserOrLocationStat {
  _id: string;
  booked: number;
  finished: number;
  archived: number;
  validated: number;
  rejected: number;
  latest: string | Date | null;
  count: number;
  available?: number;
  tobevalidated?: number;
}

export interface ProgressEmitter {
  /** From 0 to 100. */
  emit(percentage: number): void;
}

export interface EntityFilesOptions {
  entity: object;
  progressEmitter?: ProgressEmitter | null;
  tags?: string[];
  /** Steps of the progress that the caller takes itself, beside the uploads. */
  totalOffset?: number;
  withDimensions?: boolean;
  /** Documents stay addresses; no records are made for them in "files". */
  preventCreate?: boolean;
  /** Uploads nothing yet: answers the steps, which the caller runs one after another. */
  promisesOnly?: boolean;
}
export type UploadStep = () => Promise<unknown>;

/** New values by field, or operators such as `$addToSet`; no filters. */
export type Change = Record<string, unknown>;

/** Which records a change of many records applies to. */
export interface Matching {
  where: Where;
  subQuery?: SubQuery | SubQuery[];
}
