/**
 * Remembers on a device who has signed in there before. Their attempts on this device count apart, so whoever guesses the same name's
 * password elsewhere, even in the same shop, keeps nobody waiting here.
 */
import type { FastifyReply, FastifyRequest } from 'fastify';
import { newId } from '../database/ids';
import type { Tokens } from './tokens';

const COOKIE = 'device';
const YEAR = 365 * 24 * 60 * 60;
/** A device remembers no more people than this: many share the tablet of a store. */
const MOST_PEOPLE = 40;

export class KnownDevices {
  constructor(private readonly tokens: Tokens) {}

  /** The device's own id, and those of the users who have signed in there. */
  async peopleOf<User extends { _id: string }>(request: FastifyRequest, users: User[]): Promise<{ device: string; own: User[] }> {
    const { id, people } = await this.read(request);
    return { device: id, own: users.filter(({ _id }) => people.includes(_id)) };
  }

  async remember(request: FastifyRequest, reply: FastifyReply, userId: string): Promise<void> {
    const { id, people } = await this.read(request);
    const signedIn = [...people.filter((other) => other !== userId), userId].slice(-MOST_PEOPLE);
    const token = await this.tokens.sign({ _id: id, _tenantRef: '', _tenantName: '', signedIn }, YEAR);
    const isSecure = request.protocol === 'https' ? '; Secure' : '';
    void reply.header('set-cookie', `${COOKIE}=${token}; Path=/auth; Max-Age=${YEAR}; HttpOnly; SameSite=Strict${isSecure}`);
  }

  private async read({ headers }: FastifyRequest): Promise<{ id: string; people: string[] }> {
    const token = new RegExp(`(?:^|;\\s*)${COOKIE}=([^;]+)`).exec(headers.cookie ?? '')?.[1];
    const claims = token ? (await this.tokens.read(token))?.claims : undefined;
    return claims?.signedIn ? { id: claims._id, people: claims.signedIn } : { id: newId(), people: [] };
  }
}
