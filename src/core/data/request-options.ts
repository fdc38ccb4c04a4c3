/** What callers hand to the request service. */
export interface RequestOptions {
  /** Full address, or a path below the API when `partialUrl`. */
  url: string;
  body?: unknown;
  /** Sent instead of the session's token. */
  token?: string;
  /** The caller wants a list with its count. */
  withCount?: boolean;
  /** Sends `token` in a header of that name instead of `Authorization`. */
  isTempToken?: boolean;
  /** With `withCount`: an estimated count will do. */
  looseCount?: boolean;
  partialUrl?: boolean;
  /** Sends neither client headers nor any token. */
  suppressToken?: boolean;
  /** Sends `token` in a header of this name, for services of others; no client headers go with it. */
  tokenAttributeName?: string;
  /** Set last, so they win. */
  extraHeaders?: [name: string, value: string][];
  /** Query parameters of a GET. */
  params?: { name: string; value: string | number | boolean }[];
}

export interface HeaderOptions extends Pick<
  RequestOptions,
  'withCount' | 'token' | 'isTempToken' | 'suppressToken' | 'looseCount' | 'tokenAttributeName' | 'extraHeaders'
> {
  contentType?: string;
  suppressContentType?: boolean;
}

/** A number, or with `index` the number of one file among several. */
export type UploadProgress = number | { index: number; percentage: number };

export interface UploadOptions {
  file: Blob;
  progressEmitter?: { emit(progress: UploadProgress): void } | null;
  /** Place of this file in a batch of `total` files; `totalOffset` counts further steps of the batch. */
  offsetIndex?: number;
  total?: number;
  totalOffset?: number;
  tags?: string[];
  index?: number;
  /** Answers the whole upload answer instead of its address. */
  withDimensions?: boolean;
}

export interface CountedAnswer<T = unknown> {
  count: number;
  data: T[];
  headers?: unknown;
}

/** Progress of a whole batch when the current file stands at `percent`. */
export function batchProgress(percent: number, options: UploadOptions): UploadProgress {
  const steps = (options.total ?? 1) + (options.totalOffset ?? 0);
  const percentage = percent / steps + (100 * (options.offsetIndex ?? 0)) / steps;
  return options.index === undefined ? percentage : { index: options.index, percentage };
}
