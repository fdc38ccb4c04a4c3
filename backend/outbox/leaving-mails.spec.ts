/** With a real mail server. */
import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type ParsedMail, simpleParser } from 'mailparser';
import { SMTPServer, type SMTPServerOptions } from 'smtp-server';
import { readSettings } from '../settings';
import { startTestBackend, type TestBackend } from '../testing/test-backend';

const HOUR = 3_600_000;

describe('mails that leave', () => {
  let backend: TestBackend;
  let server: SMTPServer;
  // Zero lets the system choose a free port. After the first listen it holds the chosen one, so
  // that a server ended and started again within a test is found at the address the backend
  // already knows.
  let port = 0;
  let dataDir = '';
  // Read anew at each login, so a test can make the password right without another server.
  let mayEnter = true;
  const arrived: ParsedMail[] = [];
  /** What the server answers for an address, some of it only when it has read the mail. */
  const refusals = new Map<string, { responseCode: number; message: string; isLate?: boolean }>();

  // Answers null for the stage that isn't meant: a refusal with isLate passes the recipient and
  // only comes back once the mail was read. The properties are copied onto the error because the
  // server takes its reply code from responseCode.
  const refusalOf = (address = '', isLate = false) => {
    const refusal = refusals.get(address);
    return refusal && (refusal.isLate ?? false) === isLate ? Object.assign(new Error(refusal.message), refusal) : null;
  };

  // The given options are spread last and so replace the handlers here. Call it before start,
  // which writes the current port into the settings.
  const listen = async (options: SMTPServerOptions = {}) => {
    server = new SMTPServer({
      authOptional: true,
      logger: false,
      hideENHANCEDSTATUSCODES: true,
      onAuth: ({ username }, _, done) => {
        done(mayEnter ? null : new Error('Wrong password'), { user: username });
      },
      // Senders and recipients share one map, so an entry for the address in mailFrom refuses each
      // mail before its recipient is named.
      onMailFrom: ({ address }, _, done) => {
        done(refusalOf(address));
      },
      onRcptTo: ({ address }, _, done) => {
        done(refusalOf(address));
      },
      onData: (stream, { envelope }, done) => {
        // The stream must be read to its end before done is called. The first recipient is enough,
        // since each mail leaves with one. What is refused here doesn't count as arrived.
        void simpleParser(stream).then((mail) => {
          const refusal = refusalOf(envelope.rcptTo[0]?.address, true);
          if (!refusal) arrived.push(mail);
          done(refusal);
        });
      },
      ...options,
    });
    await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
    port = (server.server.address() as AddressInfo).port;
  };
  const endServer = () => new Promise<void>((resolve) => server.close(resolve));
  // The account stands directly before the host and brings its own "@", as in "lea:secret@". Each
  // start within a test uses the same dataDir, and so finds the mails that the last backend left
  // there.
  const start = async (account = '', host = '127.0.0.1') => {
    const settings = { smtpUrl: `smtp://${account}${host}:${port}`, mailFrom: 'Garden <news@garden.example>' };
    const hosts = { publicHosts: ['garden.example'], homeAddress: 'https://garden.example' };
    backend = await startTestBackend({ ...settings, ...hosts, dataDir });
  };

  beforeEach(async () => {
    dataDir = mkdtempSync(join(tmpdir(), 'mails-'));
    arrived.length = 0;
    refusals.clear();
    mayEnter = true;
    port = 0;
    await listen();
    await start();
  });
  afterEach(async () => {
    vi.useRealTimers();
    // The backend goes first: its onClose hook awaits the mails under way, and they need the
    // server. The directory is removed only when both have ended.
    await backend.stop();
    await endServer();
    rmSync(dataDir, { recursive: true });
  });

  const send = (...to: string[]) =>
    backend.outbox.send({ kind: 'mail', to, subject: 'Hello', content: 'Hello', links: [], tenantId: 'garden' });
  // Counts all mails since the test began, not those since the last call, and is content as soon
  // as the number is reached.
  const arrive = (count: number) => vi.waitFor(() => expect(arrived).toHaveLength(count), { timeout: 10_000 });
  const kept = () => backend.database.collection('leavingMails').all();
  const events = () => backend.database.collection('emailEvents').all('garden');
  const see = (type: string) =>
    vi.waitFor(
      () => {
        // Finds the first event of this type, whichever mail it belongs to. Throwing below makes
        // waitFor try again.
        const event = events().find((each) => each['type'] === type);
        if (!event) throw new Error(`No "${type}" yet`);
        return event;
      },
      { timeout: 10_000 },
    );
  /** Only the date is played: the connection needs its timers. */
  const later = (ms: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + ms });

  it('go to each alone, in his language and as he can use them, and leave no trace of their links', async () => {
    const users = backend.database.collection('user');
    await users.put([{ ...users.get('seller')!, language: 'fr' }]);
    for (const email of ['seller@example.org', 'manager@example.org'])
      await backend.call(null, 'POST', '/auth/passwordReset', { email }, { host: 'garden.example' });
    await arrive(2);
    // Both mails are sent side by side, so either may arrive first. They are told apart by their
    // recipients.
    const [french, english] = ['seller', 'manager'].map((name) =>
      arrived.find((mail) => [mail.to].flat()[0]?.text.startsWith(name))!,
    );
    expect([french!.subject, english!.subject]).toEqual(['Choisissez un nouveau mot de passe', 'Choose a new password']);
    expect(french!.from?.text).toBe('"Garden" <news@garden.example>');
    const [, link = ''] = /<a href="([^"]+)"[^>]*>Choisir un mot de passe</.exec(String(french!.html)) ?? [];
    expect(link).toMatch(/^http:\/\/garden\.example\/#\/resetpassword\/[\w-]+\/garden\.example\/fr$/);
    expect(french!.text).toContain(link);
    // The server has a mail before the backend notes its delivery, so the events need a wait of
    // their own.
    await vi.waitFor(() => expect(events().map(({ type }) => type)).toEqual(['delivery', 'delivery']));
    // No wait is needed here: a mail is deleted from the disk before its event is noted.
    expect([kept(), backend.database.collection('outbox').all()]).toEqual([[], []]);
  });

  it('log in whoever opens their link, although the mail server has looked where it leads', async () => {
    await backend.call(null, 'POST', '/auth/passwordReset', { email: 'seller@example.org', magicLink: true });
    await arrive(1);
    const [address = ''] = /http\S+/.exec(arrived[0]!.text ?? '') ?? [];
    // Whoever asks at the machine itself reads his mails elsewhere.
    const { origin, pathname, search } = new URL(address);
    expect(origin).toBe('https://garden.example');
    // Opening the full address, even twice, must not use up the link. Only the path without its
    // query then leads to the login.
    for (const method of ['HEAD', 'GET']) expect((await backend.call(null, method, pathname + search)).status).toBe(200);
    expect((await backend.call(null, 'GET', pathname)).body).toContain('/#/login/');
  });

  it('show what people have written as text, and lead to their files and to no script', async () => {
    const file = 'cloudinary/garden/upload/plan.pdf';
    const content = { title: 'Plan <b>', body: '<img src=x> & more\nBye', actionText: '<i>plan.pdf' };
    for (const actionURL of [`http://garden.example/${file}`, 'javascript:alert(1)'])
      await backend.call(
        'admin',
        'POST',
        '/api/Messages/mail',
        { to: 'a@b.example', content: { ...content, actionURL } },
        { host: 'garden.example' },
      );
    await arrive(2);
    // Puts the mail with the file first, whichever came first. This sorts the array itself, and
    // the third mail is still added behind both, at index 2.
    const [mail, other] = arrived.sort((a, b) => Number(b.text?.includes(file)) - Number(a.text?.includes(file)));
    expect([mail!.subject, mail!.text]).toEqual(['Plan <b>', expect.stringContaining('<img src=x> & more\nBye')]);
    expect(mail!.html).toContain('&lt;img src=x&gt; &amp; more<br>Bye');
    expect(mail!.html).toContain(`<a href="http://garden.example/${file}"`);
    // The title, the text and the label of the link each bring one of these tags. The word
    // boundary lets the page's own body and br tags pass.
    expect(mail!.html).not.toMatch(/<(img|b|i)\b/);
    expect(`${String(other!.html)}${other!.text}`).not.toContain('javascript');
    // Where a company restricts mails, they hold the file alone.
    const document = { to: 'a@b.example', content: { actionURL: `http://garden.example/${file}`, actionText: 'plan.pdf' } };
    await backend.call('admin', 'POST', '/api/Messages/mail/document', document);
    await arrive(3);
    expect(arrived[2]!.subject).toBe('plan.pdf');
  });

  it('wait for a server that is away, also over a restart, and are sent once, but not what lay in the outbox before', async () => {
    // With nobody listening on the port, the first try fails and the mail stays on disk.
    await endServer();
    await send('one@garden.example');
    expect(await see('delay')).toMatchObject({ recipient: 'one@garden.example', subject: 'Hello' });
    const old = { kind: 'mail', to: ['old@garden.example'], subject: 'Old', content: '', links: [] };
    await backend.database.collection('outbox').put([old]);
    await backend.stop();
    await listen();
    // The backend was off for longer than a mail waits.
    later(4 * 24 * HOUR);
    // The clock is moved before the start because the backend remembers when it began. After four
    // days the three days of the mail are over, but it still gets an hour from this start.
    await start();
    await arrive(1);
    // Which mails were taken is known only in memory. A stop before the deletion would let the
    // next backend send this one again.
    await vi.waitFor(() => expect(kept()).toEqual([]));
    await backend.stop();
    later(HOUR);
    await start();
    await send('two@garden.example');
    await arrive(2);
    // No request has caused them.
    expect(arrived[0]!.text).toContain('https://garden.example');
    // A second copy of the first mail, or the old one from the outbox, would show up in this list.
    expect(arrived.map(({ to }) => [to].flat()[0]?.text)).toEqual(['one@garden.example', 'two@garden.example']);
  });

  it('wait while the server refuses the sender, whom the settings name, and go at once when it was mended', async () => {
    refusals.set('news@garden.example', { responseCode: 550, message: '5.7.1 Not your address' });
    await send('lea@garden.example');
    expect(await see('delay')).toMatchObject({ bounceReason: expect.stringContaining('Not your address') });
    await backend.stop();
    refusals.clear();
    // The times of the next tries are forgotten with the old backend. Within the same one, the
    // mail would rest for a minute, longer than arrive waits.
    await start('lea:secret@');
    await arrive(1);
  });

  // Fills the last column: the server refuses after reading the mail instead of at the recipient.
  // The column of types holds the events expected for the refused mail, in their order.
  const LATE = true;
  // prettier-ignore
  it.each([
    ['nobody has the address',      550, '5.1.1 No such mailbox',                               ['bounce'],            true],
    ['the same, without numbers',   550, 'Unrouteable address',                                 ['bounce'],            true],
    ['the mail is refused',         554, '5.7.1 Looks like spam',                               ['bounce'],            false, LATE],
    ['the server wants a login',    554, '5.7.1 <lea@garden.example>: Relay access denied',     ['delay', 'delivery'], false],
    ['the same, without numbers',   550, 'relay not permitted',                                 ['delay', 'delivery'], false],
    ['the sender is unknown there', 550, '5.1.8 Sender address unknown',                        ['delay', 'delivery'], false],
    ['he is somebody else',         553, '5.7.1 <news@garden.example>: Sender address rejected', ['delay', 'delivery'], false],
    ['the same, but late',          554, '5.2.252 SendAsDenied; lea not allowed to send as news', ['delay', 'delivery'], false, LATE],
    ['not now',                     450, '4.2.0 Greylisted',                                    ['delay', 'delivery'], false],
  ])('are refused: %s', async (_, responseCode, message, types, isBlocked, isLate = false) => {
    // Once a mail was taken, the backend trusts its settings. Before that, a final refusal that
    // doesn't concern the address would only delay the mail.
    await send('manager@garden.example');
    await arrive(1);
    const to = 'lea@garden.example';
    refusals.set(to, { responseCode, message, isLate });
    await send(to);
    expect(await see(types[0]!)).toMatchObject({ recipient: to, bounceReason: expect.stringContaining(message) });
    refusals.clear();
    // The first pause is one minute, so an hour makes the mail due again and stays far below the
    // three days it is kept.
    later(HOUR);
    if (types[1]) await see(types[1]);
    await send(to);
    // A blocked address is turned down before the server is asked. Otherwise the count is the
    // manager's mail, the delayed one if there was one, and this last: 3 after a delay, 2 after a
    // bounce.
    await (isBlocked ? see('policy_rejection') : arrive(types.length + 1));
    expect(backend.database.collection('emailSuppressionList').all('garden')).toHaveLength(isBlocked ? 1 : 0);
  });

  it('are not lost for words that nobody knows, until the server has taken a mail', async () => {
    refusals.set('lea@garden.example', { responseCode: 550, message: 'Absender unbekannt' });
    await send('lea@garden.example');
    await see('delay');
    // The refusal of the other mail doesn't hold this one back. Its delivery makes the settings
    // trusted, and the same refusal, still in force, then ends the first mail with a bounce.
    await send('manager@garden.example');
    await arrive(1);
    later(HOUR);
    await see('bounce');
  });

  it('take no password to another machine that cannot keep it secret', async () => {
    await Promise.all([backend.stop(), endServer()]);
    const said: string[] = [];
    // The server offers no encryption but would accept a login without it, so it is up to the
    // backend alone to hold the password back. The handler only notes the name and never answers.
    await listen({
      disabledCommands: ['STARTTLS'],
      allowInsecureAuth: true,
      onAuth: ({ username }) => said.push(username ?? ''),
    });
    // It is this machine by a name that nobody takes for it.
    await start('lea:secret@', '0.0.0.0');
    // For a host that isn't local, a user name in the address makes encryption a condition, so the
    // try ends before the login.
    await send('lea@garden.example');
    await see('delay');
    expect(said).toEqual([]);
  });

  it('wait while the password of the server is wrong, and are given up when their link has ended', async () => {
    await backend.stop();
    mayEnter = false;
    await start('lea:wrong@');
    await backend.call(null, 'POST', '/auth/passwordReset', { email: 'seller@example.org' });
    expect(await see('delay')).toMatchObject({ bounceReason: expect.stringContaining('Wrong password') });
    // The server would take the mail from now on, so what ends it is the time of its link alone.
    mayEnter = true;
    later(2 * HOUR);
    expect(await see('bounce')).toMatchObject({
      recipient: 'seller@example.org',
      bounceReason: expect.stringContaining('Given up'),
    });
    // Giving up says nothing against the address, so it isn't blocked.
    expect([arrived, kept(), backend.database.collection('emailSuppressionList').all()]).toEqual([[], [], []]);
  });
});

// Either setting alone is refused. "mail.example:25" does parse as a URL, with "mail.example" as
// its scheme, while the slash in "se/cret" ends the host part early and leaves "se" as a port.
it.each([
  [{ SMTP_URL: 'smtp://mail.example' }, 'MAIL_FROM is missing'],
  [{ MAIL_FROM: 'a@b.example' }, 'SMTP_URL is missing'],
  [{ SMTP_URL: 'mail.example:25', MAIL_FROM: 'a@b.example' }, 'SMTP_URL is no address'],
  [{ SMTP_URL: 'smtp://lea:se/cret@mail.example', MAIL_FROM: 'a@b.example' }, 'SMTP_URL is no address'],
  [{ SMTP_URL: 'smtp://mail.example', MAIL_FROM: 'Garden' }, 'MAIL_FROM holds no mail address: Garden'],
])('a wrong mail server is said at the start: %s', (environment, message) => {
  expect(() => readSettings(environment, [])).toThrow(message);
});
