/** Turns tokens and user ids into callers with their groups, roles and rights. */
import type { EntityBase } from '@contract/wire';
import type { Accounts, Caller, Database, PublicLink, Session } from '../backend';
import { setTimeout as pause } from 'node:timers/promises';
import { CredentialStore } from './credentials';
import { Memberships, rolesOf } from './memberships';
import { KnownDevices } from './known-devices';
import { waitInLine } from './passwords';
import { type Claims, Tokens } from './tokens';
import { UserNames } from './user-names';

/** The service's own tenant; its administrators look after all the others. */
const OPERATOR_TENANT = 'zuvexa';
/** In seconds: how long the token lets somebody join. Whoever is in a call already stays in it. */
const VIDEO_LIFETIME = 60 * 60;
/** In milliseconds: failures are told so late. To check a password takes a tenth of it. */
const TOLD_AFTER = 500;

export class LocalAccounts implements Accounts {
  readonly tokens: Tokens;
  readonly devices: KnownDevices;
  readonly credentials: CredentialStore;
  readonly memberships: Memberships;
  private readonly names: UserNames;
  private readonly callers = new Map<string, Caller>();

  constructor(
    readonly database: Database,
    dataDir: string,
  ) {
    this.tokens = new Tokens(dataDir);
    this.devices = new KnownDevices(this.tokens);
    this.credentials = new CredentialStore(database);
    this.memberships = new Memberships(database);
    this.names = new UserNames(database);
    for (const name of ['user', 'groups', 'aclRole', 'aclPermissionList', 'tenants']) {
      // A figure that the backend keeps, such as unread badges, gives nobody other rights.
      database.onChange(name, ({ by }) => {
        if (!by.isSilent) this.callers.clear();
      });
    }
  }

  async callerOfToken(token: string): Promise<Caller | undefined> {
    return (await this.sessionOfToken(token))?.caller;
  }

  async callerOfMediaToken(token: string): Promise<Caller | undefined> {
    const read = await this.tokens.read(token);
    return read?.claims.isForMedia ? this.callerOf(read.claims) : undefined;
  }

  mediaToken({ userId, tenantId, tenantName, isOperator, link }: Caller, seconds?: number): Promise<string> {
    const claims = {
      _id: userId,
      _tenantRef: tenantId,
      _tenantName: tenantName,
      isForMedia: true,
      ...(link ? { link } : { generation: this.credentials.generationOf(userId), runsTenant: isOperator }),
    };
    return this.tokens.sign(claims, seconds);
  }

  videoToken({ userId, tenantId, tenantName }: Caller): Promise<string> {
    const generation = this.credentials.generationOf(userId);
    const claims = { _id: userId, _tenantRef: tenantId, _tenantName: tenantName, generation, isForVideo: true };
    return this.tokens.sign(claims, VIDEO_LIFETIME);
  }

  /** The bearer of a token that opens live videos and video calls, and nothing else. */
  async callerOfVideoToken(token: string): Promise<Caller | undefined> {
    const read = await this.tokens.read(token);
    return read?.claims.isForVideo ? this.callerOf(read.claims) : undefined;
  }

  linkToken({ tenantId, tenantName }: Caller, link: PublicLink, seconds: number, customerId = ''): Promise<string> {
    return this.tokens.sign({ _id: customerId, _tenantRef: tenantId, _tenantName: tenantName, link }, seconds);
  }

  async sessionOfToken(token: string): Promise<Session | undefined> {
    const read = await this.tokens.read(token);
    const { isForMedia, isForVideo, isWayBack, signedIn } = read?.claims ?? {};
    const isSession = read && !isForMedia && !isForVideo && !isWayBack && !signedIn;
    const caller = isSession ? this.callerOf(read.claims) : undefined;
    if (!read || !caller) return undefined;
    const { claims, isDueForRenewal } = read;
    return { caller, ...(isDueForRenewal && { renewedToken: await this.tokens.sign(claims) }) };
  }

  async isSwitchedOff(token: string): Promise<boolean> {
    const read = await this.tokens.read(token);
    return read !== undefined && this.database.collection('tenants').get(read.claims._tenantRef)?.['isBlocked'] === true;
  }

  callerOfUser(userId: string, tenantId: string | undefined): Caller | undefined {
    const key = `${userId} ${tenantId}`;
    const known = this.callers.get(key);
    if (known) return known;
    const user = this.database.collection('user').get(userId);
    const tenant = this.database.collection('tenants').get(String(tenantId));
    if (!user || !tenant || tenant['isBlocked'] === true) return undefined;
    const roles = rolesOf(this.database, user);
    const isOperator = roles.includes('admin') && this.tenantOf(user)?.['name'] === OPERATOR_TENANT;
    if (user._tenantRef !== tenant._id && !isOperator) return undefined;
    const role = user['aclRoleRef'];
    const groups = [userId, ...this.memberships.groupsOf(userId), ...(typeof role === 'string' ? [role] : []), ...roles];
    const caller: Caller = {
      userId,
      tenantId: tenant._id,
      tenantName: String(tenant['name']),
      groups,
      roles,
      isAdmin: roles.includes('admin') || roles.includes('clientadmin'),
      isOperator,
    };
    this.callers.set(key, caller);
    return caller;
  }

  /** Somebody in his own company, wherever else he may act. */
  callerAtHome(userId: string): Caller | undefined {
    return this.callerOfUser(userId, this.database.collection('user').get(userId)?._tenantRef);
  }

  usersOfGroups(tenantId: string, groups: readonly string[]): string[] {
    return this.memberships.usersOf(tenantId, groups);
  }

  /** A token for a signed-in user; `extra` says on whose behalf. */
  async signIn(user: EntityBase, extra: Partial<Claims> = {}): Promise<string> {
    const tenant = this.tenantOf(user);
    return this.tokens.sign({
      _id: user._id,
      _tenantRef: tenant?._id ?? '',
      _tenantName: String(tenant?.['name'] ?? ''),
      generation: this.credentials.generationOf(user._id),
      ...extra,
    });
  }

  /** A token for a session in this company. Operators may run others than their own. */
  signInAt(user: EntityBase, _tenantRef: string, _tenantName: string): Promise<string> {
    const runsTenant = _tenantRef !== user._tenantRef;
    return this.signIn(user, { _tenantRef, _tenantName, ...(runsTenant && { runsTenant }) });
  }

  /** Whether the token is the way back of this administrator, whose sessions were not ended since. */
  async isWayBackOf(userId: string, token: string): Promise<boolean> {
    const { _id, isWayBack, generation } = (await this.tokens.read(token))?.claims ?? {};
    return isWayBack === true && _id === userId && generation === this.credentials.generationOf(userId);
  }

  userNamed(name: string): EntityBase | undefined {
    return this.usersNamed(name)[0];
  }

  /** The users who sign in under this name: a user name is one person's alone, an e-mail address may be shared. */
  usersNamed(name: string): EntityBase[] {
    const named = this.names.having('username', name);
    return named.length ? named : this.names.having('email', name);
  }

  /**
   * Finds the one whose password it is, among users with the same name. Every failure is told equally late, so that nobody learns from it
   * whether the name exists, and made-up names take no time of the processor.
   */
  async recognise(users: EntityBase[], password: string): Promise<EntityBase | undefined> {
    const late = pause(TOLD_AFTER, undefined, { ref: false });
    for (const user of users) if (await this.credentials.isPassword(user._id, password)) return user;
    if (!users.length) await waitInLine();
    return late;
  }

  tenantOf(user: EntityBase): EntityBase | undefined {
    return this.database.collection('tenants').get(String(user._tenantRef));
  }

  private callerOf(claims: Claims): Caller | undefined {
    if (claims.link) return this.callerOfLink(claims, claims.link);
    if (claims.generation !== this.credentials.generationOf(claims._id)) return undefined;
    if (claims.impersonator !== undefined && !this.mayImpersonate(claims.impersonator, claims)) return undefined;
    const user = this.callerAtHome(claims._id);
    const caller = user && claims.impersonator ? { ...user, impersonator: claims.impersonator } : user;
    if (!caller || !claims.runsTenant) return caller;
    if (!caller.isOperator || !this.database.collection('tenants').get(claims._tenantRef)) return undefined;
    return { ...caller, tenantId: claims._tenantRef, tenantName: claims._tenantName, isAdmin: true };
  }

  /** Whether an administrator may go on acting as a user: when his own sessions are ended, those that he leads as others end, too. */
  private mayImpersonate(userId: string, { impersonatorGeneration }: Claims): boolean {
    return this.callerAtHome(userId)?.isAdmin === true && impersonatorGeneration === this.credentials.generationOf(userId);
  }

  private callerOfLink(claims: Claims, link: PublicLink): Caller | undefined {
    if (!this.database.collection(link.collectionName).get(link.id)) return undefined;
    if (link.makerRef && !this.callerOfUser(link.makerRef, claims._tenantRef)) return undefined;
    const { _id: userId, _tenantRef: tenantId, _tenantName: tenantName } = claims;
    return { userId, tenantId, tenantName, groups: [], roles: [], isAdmin: false, isOperator: false, link };
  }
}
