/** Keeps what would leave the house, and shows it on a page: mails, pushes, messages, payments. */
import { developmentRoutes, type OutboxItem } from '@contract/routes';
import { mapTexts } from '@design-system/foundation/helpers/objects';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isLocalHost } from '../accounts/addresses';
import type { BackendModule, Call, Caller, Database } from '../backend';
import { forbidden } from '../errors';
import { checkShape } from '../shapes';
import { sayIn, sayTo } from './dictionary';
import { notify } from './notify';
import { EVERY_COMPANY } from '../database/companies';

const LONGEST_LIST = 500;

export const outboxModule: BackendModule = {
  name: 'outbox',
  start(backend) {
    const { database } = backend;
    const items = database.collection('outbox');
    const latestFirst = () => (items.all() as unknown as OutboxItem[]).sort((a, b) => (a.sentAt < b.sentAt ? 1 : -1));

    backend.outbox = {
      async send(item, sender) {
        const sentAt = new Date().toISOString();
        await items.put(
          messagesOf(database, item, sender).map((message) => ({ tenantId: sender?.tenantId, ...message, sentAt })),
        );
      },
    };

    backend.serve(developmentRoutes.outboxPage, (_, call) => {
      checkOwnMachine(call);
      return call.reply.type('text/html; charset=utf-8').send(readFileSync(join(import.meta.dirname, 'outbox.html'), 'utf8'));
    });

    backend.serve(developmentRoutes.outboxItems, (_, call) => {
      checkOwnMachine(call);
      const { kind, to } = call.query;
      return latestFirst()
        .filter((item) => (!kind || item.kind === kind) && (!to || item.to.includes(to)))
        .slice(0, LONGEST_LIST);
    });

    backend.serve(developmentRoutes.sendPush, async (body, call) => {
      checkOwnMachine(call);
      checkShape(body, { userId: 'text', notification: 'record' });
      const { userId, notification } = body;
      const users = backend.database.collection('user');
      const user = users.get(userId) ?? users.find({ username: userId }, EVERY_COMPANY)[0];
      const recipient = user && backend.accounts.callerOfUser(user._id);
      if (!recipient) return { pushRecipients: 0, mailRecipients: 0 };
      return notify(backend, { tenantId: recipient.tenantId, userIds: [recipient.userId], notification });
    });
  },
};

/** Of a mail everybody gets one of their own: who else got it is nobody's business. */
export function messagesOf(database: Database, item: Omit<OutboxItem, '_id' | 'sentAt'>, sender?: Caller) {
  const messages = item.kind === 'mail' ? item.to.map((address) => ({ ...item, to: [address] })) : [item];
  return messages.map((message) => inWords(database, message, sender));
}

/** Nobody outside knows what a key stands for: whoever gets it reads the words, in the own language or in that of the sender. */
function inWords<Item extends Pick<OutboxItem, 'to'>>(database: Database, item: Item, sender?: Caller): Item {
  if (!JSON.stringify(item).includes('%')) return item;
  const [address = ''] = item.to;
  const [reader] = database.collection('user').find({ or: [{ email: address }, { username: address }] }, EVERY_COMPANY);
  if (!reader) return sender ? mapTexts(item, sayTo(database, sender)) : item;
  return mapTexts(item, sayIn(database, reader._tenantRef, reader['language'] as string | undefined));
}

/** Whoever passes a request on for somebody else says so in one of these. */
const FORWARDED = ['forwarded', 'via', 'x-forwarded-for', 'x-forwarded-host', 'x-forwarded-proto', 'x-real-ip'];

/** The page shows links that sign people in, so it is for whoever sits at this machine, and not for those whom it serves. */
function checkOwnMachine({ request, backend }: Call): void {
  const { allowOutboxAnywhere, publicHosts } = backend.settings;
  const isOwnMachine = /^(::ffff:)?127\.|^::1$/.test(request.ip) && isLocalHost(request.host);
  const isForwarded = publicHosts.length > 0 || FORWARDED.some((name) => name in request.headers);
  if (!allowOutboxAnywhere && (!isOwnMachine || isForwarded)) throw forbidden('The outbox opens on its own machine only');
}
