/** Mails that people send from the client. Addresses that refused mail are on a list until somebody unblocks them. */
import { hasPermission } from '@contract/permissions';
import { type MailContent, serviceRoutes } from '@contract/routes';
import type { BackendModule, Call } from '../backend';
import { forbidden, invalid } from '../errors';
import { checkShape } from '../shapes';
import { isMailAddress } from './mail-address';

const MOST_ADDRESSES = 200;

export const mailModule: BackendModule = {
  name: 'mail',
  start({ serve }) {
    serve(serviceRoutes.sendMail, send);
    serve(serviceRoutes.sendDocumentMail, send);
    serve(serviceRoutes.unblockEmails, async (body, { backend, caller }) => {
      checkShape(body, { emails: 'texts' });
      if (!caller.isAdmin) throw forbidden();
      const list = backend.database.collection('emailSuppressionList');
      const blocked = list.find({ email: { inq: body.emails } }, caller.tenantId);
      await list.delete(
        blocked.map((entry) => entry._id),
        { userId: caller.userId },
      );
      return { data: true };
    });
  },
};

async function send(body: { to: string | string[]; content: MailContent }, { backend, caller }: Call) {
  checkShape(body, { content: 'record' });
  if (!caller.isAdmin && !hasPermission(caller.roles, 'canShareByEmail')) throw forbidden('Others write mails');
  const { title, body: text, actionURL } = body.content;
  checkShape(body.content, { title: 'text', body: 'text?', actionURL: 'text?', actionText: 'text?', thankyou: 'text?' });
  const to = [...new Set([body.to].flat())];
  if (to.length > MOST_ADDRESSES) throw invalid(`A mail goes to ${MOST_ADDRESSES} people at most`);
  const wrong = to.find((address) => !isMailAddress(address));
  if (wrong !== undefined || !to.length) throw invalid(`There is no address "${String(wrong ?? '').slice(0, 100)}"`);
  const blocked = backend.database.collection('emailSuppressionList').find({ email: { inq: to } }, caller.tenantId);
  const results = to.filter((address) => !blocked.some((entry) => entry['email'] === address));
  if (results.length) {
    const content = { ...body.content, body: text ?? '', from: caller.userId };
    await backend.outbox.send(
      { kind: 'mail', to: results, subject: title, content, links: actionURL ? [actionURL] : [] },
      caller,
    );
  }
  return { results };
}
