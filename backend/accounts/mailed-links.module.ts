/** Password reset and magic link: mails with a link that works once and not for long. */
import { accountRoutes, type MailContent } from '@contract/routes';
import { COMPANY_SWITCHED_OFF, type EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Call } from '../backend';
import { Refusal } from '../http/errors';
import { mailboxOf } from '../outbox/mail-address';
import { mailWords } from '../outbox/mail-words';
import { checkShape } from '../http/shapes';
import type { LocalAccounts } from './accounts';
import { clientAddress, linkAddress } from '../http/hosts';
import { checkPassword } from './password-rules';
import { usageOf } from '../work/usage';
import { Patience, tooMany } from './patience';
import { refused } from './sign-in.module';

const RESET_MINUTES = 60;
const MAGIC_LINK_MINUTES = 15;
const [MINUTE, HOUR] = [60_000, 3_600_000];
/**
 * A mail server takes only so many mails, and all others wait behind them. So people get a few links in a row, and who asks on a device where
 * he has never signed in shares an allowance with others in his network: as many as forget their passwords in a morning.
 */
const LINKS = { name: 'links by mail', most: 4, every: 15 * MINUTE };
const LINKS_OF_STRANGERS = { name: 'links by mail', most: 300, every: HOUR };

/** Mail servers open the links in mails to see where they lead. They run no scripts, so such an address does not use the link up. */
const LOOK = 'look';

export const mailedLinksModule = (accounts: LocalAccounts): BackendModule => ({
  name: 'mailed-links',
  start({ serve }) {
    const patience = new Patience();

    const sendLink = async (
      body: { email: string; magicLink?: boolean },
      { request, backend }: Call,
      forgiveNetwork: () => void,
    ) => {
      const users = accounts.usersNamed(body.email);
      if (!users.length) throw new Refusal(400, 'UserNotFound', 'USERDOESNTEXISTS');
      // Whole companies share a network: whoever asks for himself keeps no colleague from it.
      forgiveNetwork();
      const signingInHere = users.filter((user) => !isSignInElsewhere(accounts, user));
      if (!signingInHere.length) throw refused('OnlySsoLoginAllowed');
      const reachable = signingInHere.filter((user) => mailboxOf(user));
      if (!reachable.length || !mayMail(backend)) throw new Refusal(409, 'ValidationError', 'NOLINKBYMAIL');
      const { own } = await accounts.devices.peopleOf(request, reachable);
      const givingBack: (() => void)[] = [];
      try {
        for (const user of reachable) givingBack.push(usageOf({ userId: user._id }).take(LINKS));
        if (!own.length) usageOf({ userId: '' }, request.ip).take(LINKS_OF_STRANGERS);
      } catch {
        // Whoever asks for others keeps none of them from asking for himself.
        for (const giveBack of givingBack) giveBack();
        throw tooMany('MANYLINKSBYMAIL');
      }
      const address = linkAddress(request, backend.settings);
      // People who share an address get a mail each, and find their own by the user name in it.
      for (const user of reachable) {
        const mail = await (body.magicLink ? magicLinkMail : resetMail)(accounts, backend, user, address);
        await backend.outbox.send({ kind: 'mail', to: [mailboxOf(user)!], ...mail });
      }
    };
    serve(accountRoutes.passwordReset, async (body, call) => {
      checkShape(body, { email: 'name', magicLink: 'flag?' });
      const { isInDoubt, forgiveNetwork } = await patience.waitForName(body.email, call.request.ip, true);
      const send = () => sendLink(body, call, forgiveNetwork);
      if (!isInDoubt) {
        await send();
        return { data: true };
      }
      // Somebody in this network guesses names, and is told of none. Whoever has one gets his mail all the same.
      setImmediate(() => {
        send().catch((error: unknown) => {
          if (!(error instanceof Refusal)) call.backend.app.log.error(error);
        });
      });
      throw tooMany();
    });

    serve(accountRoutes.passwordResetConfirm, async (body, { backend }) => {
      checkShape(body, { token: 'name', password: 'name' });
      checkPassword(body.password);
      const userId = await accounts.credentials.useLink(body.token, 'passwordReset');
      if (userId === undefined) throw new Refusal(400, 'LinkExpired', 'LINKEXPIRED');
      await accounts.credentials.setPassword(userId, body.password);
      // Whoever was invited has chosen a password now: from here on those who invited him no longer change his account.
      const user = backend.database.collection('user').get(userId);
      if (user?.['invited'] === true) {
        await backend.database.collection('user').put([{ ...user, invited: false }], { userId, operation: 'passwordReset' });
      }
      return { data: true };
    });

    serve(accountRoutes.magicLink, (_, call) => followMagicLink(accounts, call));
  },
});

/** A company's server without a mail server keeps its mails in an outbox that nobody opens. */
const mayMail = ({ settings: { smtpUrl, publicHosts, allowOutboxAnywhere } }: Backend): boolean =>
  smtpUrl !== '' || !publicHosts.length || allowOutboxAnywhere;

async function resetMail(accounts: LocalAccounts, backend: Backend, user: EntityBase, address: string) {
  const { language, say } = mailWords(backend, user);
  const link = await passwordLink(accounts, user._id, address, RESET_MINUTES, language);
  const body = say('NEWPASSWORDBODY', { name: user['username'] });
  const content = { title: say('NEWPASSWORD'), body, actionURL: link, actionText: say('CHOOSEPASSWORD') };
  return mailOf(user, content, link, RESET_MINUTES);
}

/** The address of the page where somebody chooses a password; it works once. */
export async function passwordLink(accounts: LocalAccounts, userId: string, address: string, minutes: number, language = 'en') {
  const secret = await accounts.credentials.createLink(userId, 'passwordReset', minutes);
  return `${address}/#/resetpassword/${secret}/${encodeURIComponent(new URL(address).host)}/${language}`;
}

async function magicLinkMail(accounts: LocalAccounts, backend: Backend, user: EntityBase, address: string) {
  const { say } = mailWords(backend, user);
  const secret = await accounts.credentials.createLink(user._id, 'magicLink', MAGIC_LINK_MINUTES);
  const link = `${address}/auth/magicLink/${secret}`;
  const body = say('LOGINLINKBODY', { name: user['username'], minutes: MAGIC_LINK_MINUTES });
  const content = { title: say('LOGINLINK'), body, actionURL: `${link}?${LOOK}`, actionText: say('LOGIN') };
  return mailOf(user, content, link, MAGIC_LINK_MINUTES);
}

/** A mail whose link works for so many minutes. */
const mailOf = ({ _tenantRef: tenantId }: EntityBase, content: MailContent, link: string, minutes: number) => ({
  tenantId,
  subject: content.title,
  content,
  links: [link],
  goodUntil: new Date(Date.now() + minutes * 60_000).toISOString(),
});

async function followMagicLink(accounts: LocalAccounts, { params, query, request, reply, backend }: Call) {
  if (LOOK in query) return reply.type('text/html').send('<!doctype html><script>location.replace(location.pathname)</script>');
  const address = clientAddress(request, backend.settings);
  const userId = await accounts.credentials.useLink(params['secret'] ?? '', 'magicLink');
  const user = userId === undefined ? undefined : backend.database.collection('user').get(userId);
  if (!user) return reply.redirect(`${address}/#/login?error=LINKEXPIRED`, 303);
  if (accounts.tenantOf(user)?.['isBlocked'] === true)
    return reply.redirect(`${address}/#/login?error=${COMPANY_SWITCHED_OFF}`, 303);
  if (isSignInElsewhere(accounts, user)) return reply.redirect(`${address}/#/login?error=OnlySsoLoginAllowed`, 303);
  // A script leads on, as proxies write down where a redirect leads, and this one lets somebody in.
  const client = JSON.stringify(`${address}/#/login/${await accounts.signIn(user)}`);
  return reply
    .header('cache-control', 'no-store')
    .type('text/html')
    .send(`<!doctype html><script>location.replace(${client})</script>`);
}

/** Whether the people of the user's company sign in only through its own identity provider. */
export const isSignInElsewhere = (accounts: LocalAccounts, user: EntityBase): boolean =>
  accounts.tenantOf(user)?.['ssoOnly'] === true;
