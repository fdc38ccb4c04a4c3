import type { NotificationAnswer, PushNotification } from './notifications';
import type { AggregateParams, EntityBase, PipelineStage } from './wire';

/**
 * Procedures that belong to no feature. `PROCEDURE_RULES` tells which of them take or answer their values without `params`
 * or `data`.
 */
export interface CoreProcedures {
  aggregateQuery: { params: AggregateParams; data: unknown[] };
  /**
   * Answers the rows of all queries in one flat list; `index` says which query a row belongs to. A query without rows has no
   * entry.
   */
  aggregateQueries: { params: AggregateParams[]; data: { index: number; doc: unknown }[] };
  textSearch: {
    params: { query: string; collectionNames: string[]; limit?: number };
    data: { results: Record<string, unknown> };
  };
  /** Answers the form fields that a mission's card shows, and their answers by the names of the fields. */
  getMissionsUIFields: {
    params: { missionIds: string[] };
    data: { _id: string; fields: unknown[]; data: Record<string, unknown> }[];
  };
  /**
   * Answers the texts that the tenant has written under the keys. People who may read a record with such a key may also read
   * its text.
   */
  getTexts: { params: { keys: string[] }; data: (EntityBase & { key: string })[] };
  translate: { params: { query: string; sourceLang: string; targetLang: string }; data: string };
  /** `params` are the parameters of the notification's texts. */
  sendNotification: { params: { notification: PushNotification; params?: unknown }; data: NotificationAnswer };
  uploadToBox: { params: { documentUrl: string }; data: { id: string } };
  createViewingSessionBox: { params: { boxId: string }; data: Record<string, unknown> };
  getViewingContentBox: { params: { contentUrl: string }; data: string };
  /** Copies a remote file into the tenant's own storage. */
  copyRemoteFile: { params: { url: string }; data: { url: string } };
  /** Answers what the page behind a link says about itself; `error` is true when the page cannot be read. */
  getLinkPreview: { params: { link: string }; data: { url: string; title: string; image?: string; error?: boolean } };
  getInternalId: { params: { collectionName: string; externalId: string }; data: string | null };
  aggregateLogs: { params: { pipeline: PipelineStage[] }; data: EntityBase[] };
}
