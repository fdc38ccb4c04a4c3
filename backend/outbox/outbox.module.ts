/**
 * Keeps what would be sent to the outside world (mails, pushes, messages, payments) and shows it on a page. With a mail server in the
 * settings, mails leave instead.
 */
import { developmentRoutes, type OutboxItem } from '@contract/routes';
import { mapTexts } from '@helpers/objects';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isLocalHost } from '../http/hosts';
import type { EntityBase } from '@contract/wire';
import type { AnyCollection, BackendModule, Call, Caller, Database } from '../backend';
import { inTurns, type Work } from '../work/turns';
import { every } from '../work/clocks';
import { forbidden } from '../http/errors';
import { checkShape } from '../http/shapes';
import { sayIn, sayTo } from './dictionary';
import { LeavingMails } from './leaving-mails';
import { notify } from './notify';
import { present } from '../database/collection';
import { EVERY_COMPANY } from '../database/companies';

const LONGEST_LIST = 500;
const HOUR = 3_600_000;
/** Nobody can accept an invitation later than that. */
const KEPT_FOR = 14 * 24 * HOUR;

export const outboxModule: BackendModule = {
  name: 'outbox',
  start(backend) {
    const { database } = backend;
    const items = database.collection('outbox');

    const leaving = backend.settings.smtpUrl ? new LeavingMails(backend) : undefined;
    backend.outbox = {
      async send(item, sender) {
        const sentAt = new Date().toISOString();
        const messages = messagesOf(database, item, sender).map((message) => ({
          tenantId: sender?.tenantId,
          ...message,
          sentAt,
        }));
        await (item.kind === 'mail' && leaving ? leaving.take(messages) : items.put(messages));
      },
    };
    every(backend, 'outbox', async () => {
      const isOld = ({ sentAt }: EntityBase): boolean => Date.parse(String(sentAt)) < Date.now() - KEPT_FOR;
      // The oldest come first.
      for await (const some of items.parts({ kind: { neq: 'payment' } }, EVERY_COMPANY)) {
        const old = some.filter(isOld);
        if (!old.length) return;
        await items.delete(old.map(({ _id }) => _id));
      }
    });

    backend.serve(developmentRoutes.outboxPage, (_, call) => {
      checkOwnMachine(call);
      return call.reply.type('text/html; charset=utf-8').send(readFileSync(join(import.meta.dirname, 'outbox.html'), 'utf8'));
    });

    backend.serve(developmentRoutes.outboxItems, (_, call) => {
      checkOwnMachine(call);
      return inTurns(latestOf(items, call.query));
    });

    backend.serve(developmentRoutes.sendPush, async (body, call) => {
      checkOwnMachine(call);
      checkShape(body, { userId: 'text', notification: 'record' });
      const { userId, notification } = body;
      const users = backend.database.collection('user');
      const user = users.get(userId) ?? users.find({ username: userId }, EVERY_COMPANY)[0];
      const recipient = user && backend.accounts.callerOfUser(user._id, user._tenantRef);
      if (!recipient) return { pushRecipients: 0, mailRecipients: 0 };
      return notify(backend, { tenantId: recipient.tenantId, userIds: [recipient.userId], notification });
    });
  },
};

function* latestOf(items: AnyCollection, { kind, to }: Record<string, string>): Work<OutboxItem[]> {
  const found: OutboxItem[] = [];
  for (const [record] of present(items.search({ where: kind ? { kind } : {}, isLatestFirst: true }))) {
    const item = record as unknown as OutboxItem;
    if ((!kind || item.kind === kind) && (!to || item.to.includes(to))) found.push(item);
    if (found.length === LONGEST_LIST) break;
    yield;
  }
  return found.sort((a, b) => (a.sentAt < b.sentAt ? 1 : -1));
}

/** The messages of an item. Each recipient of a mail gets one of his own, so that nobody sees who else got it. */
export function messagesOf(database: Database, item: Omit<OutboxItem, '_id' | 'sentAt'>, sender?: Caller) {
  const messages = item.kind === 'mail' ? item.to.map((address) => ({ ...item, to: [address] })) : [item];
  return messages.map((message) => inWords(database, message, sender));
}

/** Puts words in the places of keys, which nobody outside knows: in the reader's language, or for strangers in the sender's. */
function inWords<Item extends Pick<OutboxItem, 'to'>>(database: Database, item: Item, sender?: Caller): Item {
  if (!JSON.stringify(item).includes('%')) return item;
  const [address = ''] = item.to;
  const [reader] = database.collection('user').find({ or: [{ email: address }, { username: address }] }, EVERY_COMPANY);
  if (!reader) return sender ? mapTexts(item, sayTo(database, sender)) : item;
  return mapTexts(item, sayIn(database, reader._tenantRef, reader['language'] as string | undefined));
}

/** Headers with which a proxy says that it passes a request on for somebody else. */
const FORWARDED = ['forwarded', 'via', 'x-forwarded-for', 'x-forwarded-host', 'x-forwarded-proto', 'x-real-ip'];

/** Only for whoever sits at this machine, and not for clients that it serves: the page shows links with which one can sign in. */
function checkOwnMachine({ request, backend }: Call): void {
  const { allowOutboxAnywhere, publicHosts } = backend.settings;
  const isOwnMachine = /^(::ffff:)?127\.|^::1$/.test(request.ip) && isLocalHost(request.host);
  const isForwarded = publicHosts.length > 0 || FORWARDED.some((name) => name in request.headers);
  if (!allowOutboxAnywhere && (!isOwnMachine || isForwarded)) throw forbidden('The outbox opens on its own machine only');
}
