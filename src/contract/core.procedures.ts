import type { NotificationAnswer, PushNotification } from './notifications';
import type { AggregateParams, EntityBase, PipelineStage } from './wire';

/** Procedures that no feature owns. `PROCEDURE_RULES` tells which take and give their values without `params` and `data`. */
export interface CoreProcedures {
  aggregateQuery: { params: AggregateParams; data: unknown[] };
  /** Answers one flat list; a query without rows has no entry in it. */
  aggregateQueries: { params: AggregateParams[]; data: { index: number; doc: unknown }[] };
  textSearch: {
    params: { query: string; collectionNames: string[]; limit?: number };
    data: { results: Record<string, unknown> };
  };
  /** Form fields and their answers, by field name, that a mission's card shows. */
  getMissionsUIFields: {
    params: { missionIds: string[] };
    data: { _id: string; fields: unknown[]; data: Record<string, unknown> }[];
  };
  /** What the tenant has written under some keys: whoever reads a record with a key reads its text, too. */
  getTexts: { params: { keys: string[] }; data: (EntityBase & { key: string })[] };
  translate: { params: { query: string; sourceLang: string; targetLang: string }; data: string };
  /** `params` are the parameters of the notification's texts. */
  sendNotification: { params: { notification: PushNotification; params?: unknown }; data: NotificationAnswer };
  uploadToBox: { params: { documentUrl: string }; data: { id: string } };
  createViewingSessionBox: { params: { boxId: string }; data: Record<string, unknown> };
  getViewingContentBox: { params: { contentUrl: string }; data: string };
  /** Copies a remote file into the tenant's own storage. */
  copyRemoteFile: { params: { url: string }; data: { url: string } };
  /** What the page behind a link says of itself; `error` when it cannot be read. */
  getLinkPreview: { params: { link: string }; data: { url: string; title: string; image?: string; error?: boolean } };
  getInternalId: { params: { collectionName: string; externalId: string }; data: string | null };
  aggregateLogs: { params: { pipeline: PipelineStage[] }; data: EntityBase[] };
}
