import type { NotificationAnswer, PushNotification } from './notifications';
import type { AggregateParams, EntityBase, PipelineStage } from './wire';
import { takes, takesList } from './takes';

/**
 * Procedures that belong to no feature. `PROCEDURE_RULES` tells which of them take or answer their values without `params`
 * or `data`.
 */
export const coreProcedures = {
  aggregateQuery: takes({
    collectionName: 'text',
    options: 'list',
    where: 'record?',
    subQuery: 'any?',
    includeCount: 'flag?',
    streaming: 'flag?',
  })
    .with<AggregateParams>()
    .answers<unknown[]>(),
  /**
   * Answers the rows of all queries in one flat list; `index` says which query a row belongs to. A query without rows has no
   * entry.
   */
  aggregateQueries: takesList<AggregateParams>().answers<{ index: number; doc: unknown }[]>(),
  textSearch: takes({ query: 'text', collectionNames: 'texts', limit: 'number?' }).answers<{
    results: Record<string, unknown>;
  }>(),
  /** Answers the form fields that a mission's card shows, and their answers by the names of the fields. */
  getMissionsUIFields: takes({ missionIds: 'texts' }).answers<
    { _id: string; fields: unknown[]; data: Record<string, unknown> }[]
  >(),
  /**
   * Answers the texts that the tenant has written under the keys. People who may read a record with such a key may also read
   * its text.
   */
  getTexts: takes({ keys: 'texts' }).answers<(EntityBase & { key: string })[]>(),
  translate: takes({ query: 'text', sourceLang: 'text', targetLang: 'text' }).answers<string>(),
  /** `params` are the parameters of the notification's texts. */
  sendNotification: takes({ notification: 'record', params: 'record?' })
    .with<{ notification: PushNotification; params?: object }>()
    .answers<NotificationAnswer>(),
  uploadToBox: takes({ documentUrl: 'text' }).answers<{ id: string }>(),
  createViewingSessionBox: takes({ boxId: 'text' }).answers<Record<string, unknown>>(),
  getViewingContentBox: takes({ contentUrl: 'text' }).answers<string>(),
  /** Copies a remote file into the tenant's own storage. */
  copyRemoteFile: takes({ url: 'text' }).answers<{ url: string }>(),
  /** Answers what the page behind a link says about itself; `error` is true when the page cannot be read. */
  getLinkPreview: takes({ link: 'text' }).answers<{ url: string; title: string; image?: string; error?: boolean }>(),
  getInternalId: takes({ collectionName: 'text', externalId: 'text' }).answers<string | null>(),
  aggregateLogs: takes({ pipeline: 'list' }).with<{ pipeline: PipelineStage[] }>().answers<EntityBase[]>(),
};
