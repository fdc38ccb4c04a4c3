/** Mails that people send from the client. Addresses that refused mail are on a list until somebody unblocks them. */
import { type MailContent, serviceRoutes } from '@contract/routes';
import type { BackendModule, Call } from '../backend';
import { forbidden, invalid } from '../http/errors';
import { checkShape } from '../http/shapes';
import { checkedAddresses } from './mail-rights';
import { sendOnce } from './sent-messages';

/**
 * Counted after trimming and dropping duplicates: 201 different addresses fail the whole call, and
 * none of them gets the mail.
 */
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
      // Looks within the caller's company alone, so an entry that another company holds for the
      // same address stays. Addresses without an entry are passed over, and the answer is the
      // same.
      const blocked = list.find({ email: { inq: body.emails } }, caller.tenantId);
      await list.delete(
        blocked.map((entry) => entry._id),
        { userId: caller.userId },
      );
      return { data: true };
    });
  },
};

interface Mail {
  to: string | string[];
  content: MailContent;
  sendingId?: string;
}

function send(mail: Mail, call: Call) {
  // The shape of `to` is left to checkedAddresses, which takes one address or a list and refuses
  // what is no address.
  checkShape(mail, { content: 'record', sendingId: 'text?' });
  return sendOnce(call.caller.userId, mail, () => sendNow(mail, call));
}

async function sendNow(body: Mail, { backend, caller }: Call) {
  checkShape(body.content, { title: 'text?', body: 'text?', actionURL: 'text?', actionText: 'text?', thankyou: 'text?' });
  const { body: text, actionURL, actionText } = body.content;
  // Where a company restricts mails, its people write nothing, and the file names the mail.
  const title = body.content.title || actionText;
  if (!title) throw invalid('A mail needs a title');
  const to = checkedAddresses(backend, caller, body.to, MOST_ADDRESSES);
  const blocked = backend.database.collection('emailSuppressionList').find({ email: { inq: to } }, caller.tenantId);
  // Blocked addresses drop out without an error: of two, one of them blocked, the answer names the
  // other. If all are blocked, nothing is sent and `results` is empty.
  const results = to.filter((address) => !blocked.some((entry) => entry['email'] === address));
  if (results.length) {
    // `from` stands after the spread, so one that came with the content is overwritten by the
    // caller's id.
    const content = { ...body.content, title, body: text ?? '', from: caller.userId };
    await backend.outbox.send(
      { kind: 'mail', to: results, subject: title, content, links: actionURL ? [actionURL] : [] },
      caller,
    );
  }
  return { results };
}
