import type { AggregateParams, EntityBase } from './wire';

/** Procedures that no feature owns. Those marked "bare" take their body and give their answer without `params` and `data`. */
export interface CoreProcedures {
  aggregateQuery: { params: AggregateParams; data: unknown[] };
  /** Bare list in, `{data: [{index, doc}]}` out; a query without rows has no entry. */
  aggregateQueries: { params: AggregateParams[]; data: { index: number; doc: unknown }[] };
  /** Bare. */
  textSearch: {
    params: { query: string; collectionNames: string[]; limit?: number };
    data: { results: Record<string, unknown> };
  };
  /** Bare. */
  getMissionsUIFields: { params: { missionIds: string[] }; data: { _id: string; fields: unknown[] }[] };
  /** Bare; a text in, a text out. */
  translate: { params: { query: string; sourceLang: string; targetLang: string }; data: string };
  /** Bare; `params` here are the texts' parameters. */
  sendNotification: { params: { notification: unknown; params?: unknown }; data: { pushRecipients: string[] } };
  uploadToBox: { params: { documentUrl: string }; data: { id: string } };
  createViewingSessionBox: { params: { boxId: string }; data: Record<string, unknown> };
  getViewingContentBox: { params: { contentUrl: string }; data: string };
  /** Copies a remote file into the tenant's own storage. */
  copyRemoteFile: { params: { url: string }; data: { url: string } };
  getInternalId: { params: { collectionName: string; externalId: string }; data: string | null };
  aggregateLogs: { params: { pipeline: unknown[] }; data: EntityBase[] };
}
