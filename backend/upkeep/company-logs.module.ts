/** Writes the logs that administrators read about their company: new passwords, and what became of mails. */
import type { OutboxItem } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import type { BackendModule } from '../backend';
import { EVERY_COMPANY } from '../database/companies';

/** No mail ever arrives at such an address, so mails to it are refused from then on. */
const isDead = (address: string): boolean => address.endsWith('.invalid');

export const companyLogsModule: BackendModule = {
  name: 'company logs',
  start({ database }) {
    database.onChange('credentials', ({ before, after }) => {
      const user = after && before?.['hash'] !== after['hash'] && database.collection('user').get(after._id);
      return user && database.collection('userPasswordChange').put([{ _tenantRef: user._tenantRef, userRef: user._id }]);
    });

    /** The company of a mail that names no sender: that of the recipient. */
    const tenantOf = (address: string): string | undefined => {
      const [user] = database.collection('user').find({ or: [{ email: address }, { username: address }] }, EVERY_COMPANY);
      return user?._tenantRef;
    };

    database.onChange('outbox', async ({ before, after }) => {
      const { kind, to = [], subject, _id: messageId, tenantId } = (after ?? {}) as Partial<OutboxItem>;
      if (before || kind !== 'mail') return;
      const events = to.flatMap((recipient): Omit<EntityBase, '_id'>[] => {
        const _tenantRef = tenantId ?? tenantOf(recipient);
        const outcome = isDead(recipient) ? { type: 'bounce', bounceReason: 'No such mailbox' } : { type: 'delivery' };
        return _tenantRef ? [{ _tenantRef, recipient, subject, messageId, provider: 'local', ...outcome }] : [];
      });
      if (!events.length) return;
      await database.collection('emailEvents').put(events);
      const list = database.collection('emailSuppressionList');
      const dead = events.filter(
        ({ type, recipient, _tenantRef }) =>
          type === 'bounce' && !list.find({ email: recipient as string }, String(_tenantRef)).length,
      );
      const blocked = dead.map(({ _tenantRef, recipient }) => ({ _tenantRef, email: recipient, reason: 'No such mailbox' }));
      if (blocked.length) await list.put(blocked);
    });
  },
};
