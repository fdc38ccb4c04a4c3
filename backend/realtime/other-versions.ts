/**
 * Pages that were opened with another build, whose live messages this server does not speak. Those that know their version tell people
 * by themselves. Others show what a notification says: they get one when they come, and whenever they want to send something.
 */
import { type ReceivedPush, pushChannel } from '@contract/notifications';
import type { RealtimeMessage } from '@contract/realtime';
import { randomUUID } from 'node:crypto';
import type { Backend } from '../backend';
import { languageOf, wordsFor } from '../outbox/dictionary';
import type { Client } from './rooms';

export function askToReload(backend: Backend, { caller: { tenantId, userId }, send }: Client): void {
  const say = wordsFor(backend, tenantId, languageOf(backend.database, userId));
  const title = say('%WEBOUTOFDATE%');
  const message: ReceivedPush = {
    _id: randomUUID(),
    title,
    body: `${title}. ${say('%WEBOUTOFDATESUB%')}`,
    data: { entityType: 'activity' },
  };
  send(JSON.stringify({ channel: pushChannel(userId), message, timetoken: '0' } satisfies RealtimeMessage));
}
