/** What administrators read about their company's mails, and which addresses get none any more. */
import type { Database } from '../backend';
import { EVERY_COMPANY } from '../database/companies';

interface SentMail {
  recipient: string;
  subject?: string;
  messageId?: string;
  from?: string;
  /** Who has taken it. */
  provider: string;
  /** Missing where nobody has sent it: then it belongs to the company of its recipient. */
  tenantId?: string;
}

/** `isDead`: the address gets no mail from now on, until somebody unblocks it. */
export type Outcome = [type: 'delivery' | 'delay' | 'bounce' | 'policy_rejection', bounceReason?: string, isDead?: boolean];

/** Writes down what has become of a mail. */
export async function noteMail(
  database: Database,
  { tenantId, ...mail }: SentMail,
  ...[type, bounceReason, isDead]: Outcome
): Promise<void> {
  const { recipient: email } = mail;
  const _tenantRef = tenantId ?? companyOf(database, email);
  if (!_tenantRef) return;
  await database.collection('emailEvents').put([{ ...mail, _tenantRef, type, ...(bounceReason && { bounceReason }) }]);
  if (isDead && !isBlocked(database, email, _tenantRef))
    await database.collection('emailSuppressionList').put([{ _tenantRef, email, reason: bounceReason }]);
}

export function companyOf(database: Database, address: string): string | undefined {
  const [user] = database.collection('user').find({ or: [{ email: address }, { username: address }] }, EVERY_COMPANY);
  return user?._tenantRef;
}

export const isBlocked = (database: Database, email: string, tenantId: string): boolean =>
  database.collection('emailSuppressionList').find({ email }, tenantId).length > 0;
