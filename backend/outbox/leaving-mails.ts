/**
 * Mails on their way to the company's mail server. Each is kept until the server has taken it, also over a restart, and is then forgotten:
 * it may hold a link that signs somebody in.
 */
import type { MailContent, OutboxItem } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { createTransport, type NodemailerError, type Transporter } from 'nodemailer';
import { addressForMails, isLocalHost, rememberAddresses } from '../http/hosts';
import type { Backend, Collection } from '../backend';
import { every } from '../work/clocks';
import { withHostWithin } from '../media/addresses';
import { isMailAddress, senderOf } from './mail-address';
import { companyOf, isBlocked, noteMail, type Outcome } from './mail-events';
import { mailPage, mailText } from './mail-page';
import { readRefusal, type MailRefusal, wordsOf } from './mail-refusals';

const AT_ONCE = 3;
const MINUTE = 60_000;
/** The pause between two tries doubles each time. */
const [FIRST_PAUSE, LONGEST_PAUSE] = [MINUTE, 15 * MINUTE];
/** A mail that nobody takes for so long is given up. */
const KEPT_FOR = 3 * 24 * 60 * MINUTE;
/** … but not before the backend has tried for so long: it may have been off itself, and the mail server with it. */
const TRIED_FOR = 60 * MINUTE;
/** Links that end within this time are urgent. */
const SOON = 60 * MINUTE;

interface LeavingMail extends EntityBase {
  to: string;
  subject: string;
  content: MailContent;
  /** Where the client is served. */
  address: string;
  tries: number;
  /** When it is given up. */
  until: Date;
  /** When its link ends. */
  goodUntil?: Date;
  /** Why it was not taken the last time. */
  reason?: string;
}

const BLOCKED = 'Mails to this address are blocked';

const pauseAfter = (failures: number): number => Math.min(FIRST_PAUSE * 2 ** failures, LONGEST_PAUSE);

export class LeavingMails {
  private readonly waiting: Collection;
  private readonly transport: Transporter;
  private readonly from: ReturnType<typeof senderOf>;
  /** Mails that the server has taken, until they are gone from the disk, too: a full disk must not send them again and again. */
  private readonly taken = new Set<string>();
  /** When mails that were refused are tried next. A start forgets it: somebody may have mended what was wrong. */
  private readonly due = new Map<string, number>();
  /** Whether the server has taken a mail since the start. Until then, nobody knows whether the settings are right. */
  private isTrusted = false;
  private readonly begun = Date.now();
  private underWay: Promise<unknown> = Promise.resolve();
  private isEnding = false;
  /** How often the server could not be reached, and until when it is left in peace. */
  private failures = 0;
  private quietUntil = 0;

  constructor(private readonly backend: Backend) {
    const { app, database, settings } = backend;
    this.waiting = database.collection('leavingMails');
    const { hostname, username } = new URL(settings.smtpUrl);
    const isLocal = isLocalHost(hostname);
    this.transport = createTransport({
      url: settings.smtpUrl,
      // A mail server on this machine mostly has a certificate that nobody knows, or none, and nobody listens on the way.
      tls: { rejectUnauthorized: !isLocal },
      opportunisticTLS: isLocal,
      requireTLS: !isLocal && username !== '',
    });
    this.from = senderOf(settings.mailFrom);
    rememberAddresses(app, settings);
    every(backend, 'mails', () => this.sendDue());
    app.addHook('onClose', async () => {
      this.isEnding = true;
      await this.underWay;
    });
  }

  /** Keeps mails with one recipient each. Resolves when they are on disk. */
  async take(mails: Omit<OutboxItem, '_id'>[]): Promise<void> {
    const { database, settings } = this.backend;
    const address = addressForMails(settings);
    const now = Date.now();
    await this.waiting.put(
      mails.map(({ to: [to = ''], subject, content, tenantId, goodUntil }) => ({
        ...withHostWithin(
          { subject, content: typeof content === 'string' ? { title: subject, body: content } : content },
          `${address}/`,
        ),
        _tenantRef: tenantId ?? companyOf(database, to),
        to,
        address,
        tries: 0,
        until: new Date(Math.min(now + KEPT_FOR, goodUntil ? Date.parse(goodUntil) : Infinity)),
        ...(goodUntil && { goodUntil: new Date(goodUntil) }),
      })),
    );
  }

  private async sendDue(): Promise<void> {
    while (!this.isEnding && Date.now() >= this.quietUntil) {
      const [mails, start] = [this.next(), Date.now()];
      if (!mails.length) return;
      const sending = Promise.all(mails.map((mail) => this.send(mail)));
      this.underWay = sending;
      const isReached = (await sending).some(Boolean);
      if (!isReached) this.quietUntil = start + pauseAfter(this.failures);
      this.failures = isReached ? 0 : this.failures + 1;
    }
  }

  /**
   * Those whose links end soon come first: nobody waits for his new password behind the news for a thousand people. One of the others goes
   * with them, so that those don't wait until nobody wants a new password. Until the server has taken one, each has its turn: it may take
   * some of them.
   */
  private next(): LeavingMail[] {
    const now = Date.now();
    const due = (this.waiting.all() as LeavingMail[]).filter(({ _id }) => (this.due.get(_id) ?? 0) <= now);
    const turn = (a: LeavingMail, b: LeavingMail): number => (this.isTrusted ? 0 : a.tries - b.tries);
    due.sort((a, b) => turn(a, b) || a.until.getTime() - b.until.getTime());
    const first = due.slice(0, AT_ONCE - 1);
    const others = due.slice(first.length);
    return [...first, ...[others.find(({ until }) => until.getTime() > now + SOON) ?? others[0] ?? []].flat()];
  }

  /** Answers whether the server may take others. */
  private async send(mail: LeavingMail): Promise<boolean> {
    const { to, _tenantRef, until, goodUntil, reason = 'The mail server was not reached' } = mail;
    const end = Math.min(Math.max(until.getTime(), this.begun + TRIED_FOR), goodUntil?.getTime() ?? Infinity);
    try {
      if (end <= Date.now()) await this.end(mail, 'bounce', `Given up. ${reason}`);
      // People without an address are named by what they sign in with, which could be anybody's mailbox on the server itself.
      else if (!isMailAddress(to)) await this.end(mail, 'bounce', 'This is no mail address');
      else if (_tenantRef && isBlocked(this.backend.database, to, _tenantRef)) await this.end(mail, 'policy_rejection', BLOCKED);
      else {
        const refusal = await this.give(mail);
        if (!refusal) await this.end(mail, 'delivery');
        else if (refusal.isForGood && (refusal.isOfAddress || this.isTrusted))
          await this.end(mail, 'bounce', refusal.reason, refusal.isOfAddress);
        else await this.postpone(mail, refusal.reason);
        // Some servers take mails to their own people without a login, and refuse all others.
        return !refusal?.isUnreachable && (!refusal?.isOfSettings || this.isTrusted);
      }
      return true;
    } catch (error) {
      this.backend.app.log.error(error);
      return false;
    }
  }

  private async give(mail: LeavingMail): Promise<MailRefusal | undefined> {
    const { _id, _tenantRef, to, subject, content, address } = mail;
    if (this.taken.has(_id)) return undefined;
    const tenant = this.backend.database.collection('tenants').get(String(_tenantRef));
    const frame = { company: String(tenant?.['title'] ?? tenant?.['name'] ?? ''), address };
    try {
      await this.transport.sendMail({
        from: this.from,
        to: { name: '', address: to },
        subject,
        text: mailText(content, frame),
        html: mailPage(content, frame),
        // Where an answer of the server was lost, the mail comes twice, and mailboxes know it by this.
        messageId: `<${_id}@${this.from.address.split('@')[1]!}>`,
      });
      this.taken.add(_id);
      this.isTrusted = true;
      return undefined;
    } catch (error) {
      const refusal = readRefusal(error as NodemailerError);
      if (refusal.isUnreachable || (refusal.isOfSettings && !this.due.has(_id)))
        this.backend.app.log.error(error, 'The mail server takes no mails: they wait');
      return refusal;
    }
  }

  private async postpone(mail: LeavingMail, reason: string): Promise<void> {
    this.due.set(mail._id, Date.now() + pauseAfter(mail.tries));
    await this.waiting.put([{ ...mail, tries: mail.tries + 1, reason }]);
    if (!mail.reason || wordsOf(reason) !== wordsOf(mail.reason)) await this.note(mail, 'delay', reason);
  }

  private async end(mail: LeavingMail, ...outcome: Outcome): Promise<void> {
    await this.waiting.delete([mail._id]);
    this.taken.delete(mail._id);
    this.due.delete(mail._id);
    await this.note(mail, ...outcome);
  }

  private note(
    { _id: messageId, _tenantRef: tenantId, to: recipient, subject }: LeavingMail,
    ...outcome: Outcome
  ): Promise<void> {
    const mail = { tenantId, messageId, recipient, subject, from: this.from.address, provider: 'smtp' };
    return noteMail(this.backend.database, mail, ...outcome);
  }
}
