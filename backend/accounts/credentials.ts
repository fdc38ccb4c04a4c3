/**
 * What proves who somebody is: password hashes and links that work once. It lies apart from the user records, so no
 * query reaches it.
 */
import type { EntityBase } from '@contract/wire';
import { createHash, randomBytes } from 'node:crypto';
import type { Database } from '../backend';
import { hashPassword, isPassword } from './passwords';
import { EVERY_COMPANY } from '../database/companies';

interface Credentials extends EntityBase {
  hash?: string;
  /** Counts up when all tokens of the user shall end. */
  generation: number;
}

/** What a link in a mail can be used for. */
export type LinkPurpose = 'passwordReset' | 'magicLink';

const digest = (secret: string) => createHash('sha256').update(secret).digest('hex');

export class CredentialStore {
  constructor(private readonly database: Database) {}

  generationOf(userId: string): number {
    return this.of(userId).generation;
  }

  isPassword(userId: string, password: string): Promise<boolean> {
    return isPassword(password, this.of(userId).hash);
  }

  /** Ends all sessions of the user, and the links that were mailed. */
  async setPassword(userId: string, password: string): Promise<void> {
    const hash = await hashPassword(password);
    const { generation } = this.of(userId);
    await Promise.all([this.credentials.put([{ _id: userId, hash, generation: generation + 1 }]), this.forgetWays(userId)]);
  }

  async endSessions(userId: string): Promise<void> {
    const credentials = this.of(userId);
    await Promise.all([
      this.credentials.put([{ ...credentials, generation: credentials.generation + 1 }]),
      this.forgetWays(userId),
    ]);
  }

  /** The secret of a link; only its digest is kept. */
  async createLink(userId: string, purpose: LinkPurpose, lifetimeInMinutes: number): Promise<string> {
    const secret = randomBytes(32).toString('base64url');
    const expires = Date.now() + lifetimeInMinutes * 60_000;
    const outdated = this.links.all().filter((link) => Number(link['expires']) < Date.now());
    await this.links.delete(outdated.map((link) => link._id));
    await this.links.put([{ _id: digest(secret), userId, purpose, expires }]);
    return secret;
  }

  /** The user of a link, once; nobody for one that is used, too old or meant for something else. */
  async useLink(secret: string, purpose: LinkPurpose): Promise<string | undefined> {
    const link = this.links.get(digest(secret));
    if (link?.['purpose'] !== purpose) return undefined;
    const [used] = await this.links.delete([link._id]);
    return used && Number(used['expires']) >= Date.now() ? String(used['userId']) : undefined;
  }

  /** Ends all ways by which somebody else could still get in: links that were mailed, and forms that the user's editor shows on phones. */
  private async forgetWays(userId: string): Promise<void> {
    await this.links.delete(this.links.find({ userId }, EVERY_COMPANY).map(({ _id }) => _id));
    const previews = this.database.collection('mirrordata');
    const own = previews.all().filter(({ _acl }) => _acl?.creator === userId);
    await previews.delete(own.map(({ _id }) => _id));
  }

  private of(userId: string): Credentials {
    return (this.credentials.get(userId) as Credentials | undefined) ?? { _id: userId, generation: 0 };
  }

  private get credentials() {
    return this.database.collection('credentials');
  }

  private get links() {
    return this.database.collection('accountLinks');
  }
}
