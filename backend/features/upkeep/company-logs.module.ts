/** Writes the logs that administrators read about their company: new passwords, and what became of mails. */
import type { OutboxItem } from '@contract/routes';
import type { BackendModule } from '../../backend';
import { noteMail } from '../../outbox/mail-events';

/** No mail ever arrives at such an address, so mails to it are refused from then on. */
const isDead = (address: string): boolean => address.endsWith('.invalid');

export const companyLogsModule: BackendModule = {
  name: 'company logs',
  start({ database }) {
    database.onChange('credentials', ({ before, after }) => {
      const user = after && before?.['hash'] !== after['hash'] && database.collection('user').get(after._id);
      return user && database.collection('userPasswordChange').put([{ _tenantRef: user._tenantRef, userRef: user._id }]);
    });

    database.onChange('outbox', async ({ before, after }) => {
      const { kind, to = [], subject, _id: messageId, tenantId } = (after ?? {}) as Partial<OutboxItem>;
      if (before || kind !== 'mail') return;
      for (const recipient of to) {
        const isRefused = isDead(recipient);
        const mail = { recipient, subject, messageId, tenantId, provider: 'local' };
        await noteMail(database, mail, isRefused ? 'bounce' : 'delivery', isRefused ? 'No such mailbox' : undefined, isRefused);
      }
    });
  },
};
