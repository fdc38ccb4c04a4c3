/** Tells a colleague what a customer writes after their call has ended: nobody else knows of this chat. */
import { CUSTOMER_CALL, CUSTOMER_CHAT, type Visit, VISITS } from '@contract/waitlist';
import type { Backend, Caller } from '../../backend';
import type { LocalDatabase } from '../../database/database';
import { isObject } from '../../query/paths';
import { Limits } from './limits';
import { notifyOfVisit } from './staff';

const HOUR = 3_600_000;
const MOST_TOLD = 20;

export class CustomerWords {
  private readonly limits = new Limits();

  constructor(
    private readonly backend: Backend,
    private readonly database: LocalDatabase,
    /** Whether the colleague still has the call open: then he sees the chat, and needs no notification. */
    private readonly isThere: (tenantId: string, channel: string, userId: string) => boolean,
  ) {}

  async tell({ link, userId, tenantId }: Caller, channel: string): Promise<void> {
    if (link?.collectionName !== VISITS || !channel.startsWith(CUSTOMER_CHAT)) return;
    const visit = this.database.collection(VISITS).get(link.id) as Visit | undefined;
    const colleague = this.lastCaller(tenantId, userId);
    // Without this check, customers could write to colleagues who have never called them.
    if (visit?.state !== 'SERVING' || !colleague || channel !== `${CUSTOMER_CHAT}${colleague}_${userId}`) return;
    if (this.isThere(tenantId, channel, colleague) || !this.limits.take([[channel, MOST_TOLD, HOUR]])) return;
    const { state } = visit;
    await notifyOfVisit(this.backend, visit, { tenantId, userIds: [colleague], state, body: '%WAITLISTCUSTOMERWRITES%' });
  }

  private lastCaller(tenantId: string, customerRef: string): string | undefined {
    const call = this.database.messages.latest(tenantId, CUSTOMER_CALL + customerRef)?.message;
    const params = isObject(call) ? call['params'] : undefined;
    const sender = isObject(params) ? params['sender'] : undefined;
    return isObject(sender) && typeof sender['_id'] === 'string' ? sender['_id'] : undefined;
  }
}
