/** Pays people for their missions. No money is moved here: each payment goes to the outbox. */
import type { EntityBase } from '@contract/wire';
import type { ProcedureTable } from '../backend';
import { setterOf } from '../database/setters';
import { forbidden, invalid, notFound, Refusal } from '../http/errors';
import { isMailAddress } from '../outbox/mail-address';
import { textsIn } from '../query/values';

const SUCCESS = { details: 'Success' };
/** People who are being paid: a second call at the same time finds nothing left to pay. */
const underWay = new Set<string>();
const sumOf = (records: Record<string, unknown>[], field: string): number =>
  records.reduce((sum, record) => sum + (Number(record[field]) || 0), 0);

export const procedures = {
  masspay: async (params, { backend: { database, outbox }, caller }) => {
    const { userId } = params;
    if (!caller.isAdmin) throw forbidden('Administrators pay people');
    const user = database.collection('user').get(userId);
    if (user?._tenantRef !== caller.tenantId) throw notFound('There is no such user');
    if (underWay.has(userId)) throw new Refusal(409, 'PAYMENTUNDERWAY', 'This user is being paid already');
    underWay.add(userId);
    try {
      const missions = database.collection('missions');
      const done = { status: 'finished', ownerRef: userId, validated: true };
      // The last step ends a process, whoever does it; all other missions are judged by somebody.
      const judgeOf = ({ hasWorkflow, validatedByRef }: EntityBase) => (hasWorkflow ? undefined : validatedByRef);
      // Nobody is paid for missions whose price he has set, or which he has judged himself.
      const isForOthers = (mission: EntityBase) =>
        ![judgeOf(mission), setterOf(missions, mission, ['price']), ...textsIn(mission['pricedByRef'])].includes(userId);
      const earned = (await missions.read(done, caller.tenantId)).filter((mission) => mission['price'] && isForOthers(mission));
      const balance =
        sumOf(earned, 'price') + sumOf(await database.collection('payments').read({ userId }, caller.tenantId), 'amount');
      if (balance <= 0) return { details: 'Nothing is due' };
      const paypalEmail = user['paypalEmail'];
      if (typeof paypalEmail !== 'string') throw invalid('This user has no verified address');
      await database.collection('payments').put(
        [
          {
            userId,
            userRef: userId,
            paypalEmail,
            transactionDate: new Date(),
            type: 'paypal',
            amount: -balance,
            _tenantRef: caller.tenantId,
            _acl: { groups: { r: [userId], w: [] }, creator: caller.userId },
          },
        ],
        { userId: caller.userId, operation: 'masspay' },
      );
      await outbox.send({ kind: 'payment', to: [paypalEmail], subject: 'Payment', content: { amount: balance }, links: [] });
      return SUCCESS;
    } finally {
      underWay.delete(userId);
    }
  },

  verifyPaypalEmail: async (params, { backend: { database, outbox }, caller }) => {
    const { userId, paypalEmail } = params;
    if (userId !== caller.userId) throw forbidden('Everybody verifies the own address');
    if (!isMailAddress(paypalEmail)) throw invalid('This is no address');
    const user = database.collection('user').get(userId);
    if (!user) throw notFound('There is no such user');
    await database.collection('user').put([{ ...user, paypalEmail }], { userId, operation: 'verifyPaypalEmail' });
    await outbox.send({ kind: 'payment', to: [paypalEmail], subject: 'Address verified', content: {}, links: [] });
    return SUCCESS;
  },

  stripeCharge: async (params, { backend: { outbox } }) => {
    const { amount, currency, email, metadata } = params;
    if (!(amount > 0)) throw invalid('A charge is more than nothing');
    // The card's token can be used to pay, so it is not kept in the outbox.
    await outbox.send({ kind: 'payment', to: [email], subject: 'Charge', content: { amount, currency, metadata }, links: [] });
    return SUCCESS;
  },
} satisfies ProcedureTable;
