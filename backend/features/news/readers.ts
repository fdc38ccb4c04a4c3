/** Tells everybody who may read a post, but not its author, that there is something new about it. */
import type { EntityBase } from '@contract/wire';
import { readLanguages } from '@helpers/read-languages';
import type { Backend, Database } from '../../backend';
import { languageOf } from '../../outbox/dictionary';
import { readTest } from '../../rights/rights';
import type { Work } from '../../work/turns';

export type PostNews =
  { action: 'create' } | { action: 'release' | 'delete'; feedRef: string } | { action: 'ended' | 'delete'; broadcastRef: string };

/** Whether the lists of this person show the post: it is in his language, or for all languages. */
export const isInLanguageOf = (database: Database, userId: string, { language = 'all' }: Partial<EntityBase>): boolean =>
  readLanguages(languageOf(database, userId)).includes(String(language));

export function* tellReaders({ database, accounts, realtime }: Backend, post: EntityBase, news: PostNews): Work<void> {
  const tenantId = String(post._tenantRef);
  for (const { _id } of database.collection('user').all(tenantId)) {
    const reader = _id === post['userRef'] ? undefined : accounts.callerOfUser(_id, tenantId);
    if (reader && readTest(database, reader, 'feeds')(post)) realtime.publish(tenantId, `feeds_${_id}`, news);
    yield;
  }
}
