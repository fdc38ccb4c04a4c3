import { Injectable, Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type LoginAnswer, accountRoutes } from '@contract/routes';
import type { BrokerService } from '@core/data/broker.service';
import { CookieService } from '@core/data/cookie.service';
import { RepeatedRequests } from '@core/data/repeated-requests';
import { type NotFound, succeeded } from '@core/data/request.service';
import { Persist } from '@core/platform/persist';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { LocalForageService } from '@core/services/local-forage.service';
import { LocalStorageService } from '@core/services/local-storage.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { ownApps } from '@helpers/own-apps';
import { type Observable, Subject, catchError, defer, firstValueFrom, from, map, of, switchMap, throwError, timeout } from 'rxjs';
import { AccountCalls, PATIENCE } from './account-calls';
import { knownBadges } from './in-app-badges';
import { type ExternalUrlOptions, viewerAddress, viewerQuery } from './public-links';
import type { SessionService } from './session.service';
import type { SessionGroup, SessionRole, SessionTenant, SessionUser } from './session-state';
import { forgetUserStorage } from './user-storage';

export interface LoginError {
  message?: string;
  text?: string;
}

interface Lists {
  groups: SessionGroup[];
  roles: SessionRole[];
}

export interface LogoutRedirect {
  /** The address at which the session ends elsewhere, for example at the identity provider. */
  redirectUrl?: string;
  /** The key of the text with which the login explains why the session has ended. */
  error?: string;
}

/** Milliseconds that a logout waits for the profile to be saved, and for unsaved work. */
const LOGOUT_PATIENCE = 5_000;
/** Milliseconds after which `hasNewSession` no longer holds. */
const STILL_NEW = 2_000;
/** Milliseconds after which a session is read anew while the client stays open. */
const LONGEST_AGE = 3_600_000;
/** The fewest milliseconds after which it is tried again when the backend has refused. Thousands of clients may be waiting. */
const REFUSED = 180_000;
/** Milliseconds after which a session that was read in advance is out of date. */
const AHEAD = 15_000;
/** Prefix of the value of `admitted` after the user has asked to log out. */
const LEAVING = 'leaving ';

/** Signs users in and out, keeps the session in step with the backend, and saves the user's own profile. */
@Injectable({ providedIn: 'root' })
export class AuthenticationService extends AccountCalls {
  /** After a login, when the session knows the user. */
  readonly login$ = new Subject<void>();
  /** When a logout starts; the session still knows the user. */
  readonly logout$ = new Subject<''>();
  /** The signed-in user after a change of the profile. */
  readonly profileUpdated$ = new Subject<SessionUser>();
  /**
   * Functions with which editors save unsaved work when a session ends, here or in another tab. The page waits for them
   * before it loads anew.
   */
  readonly beforeReload = new Set<() => Promise<unknown>>();

  private readonly coreConfig = inject(CoreConfigService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly network = inject(NetworkService);
  private readonly localStorage = inject(LocalStorageService);
  private readonly localForage = inject(LocalForageService);
  private readonly cookie = inject(CookieService);
  private readonly log = inject(LogService);
  private readonly injector = inject(Injector);
  /** The user who has passed all checks of the login, with his tenant. */
  @Persist('session.admitted', false, undefined, true) private admitted!: string | null;
  private ending?: Promise<void>;
  /** When the session was last read from the backend. */
  loadedAt = 0;
  /** Resolves once the latest change of the user's own profile is saved, or has failed. */
  ownChange: Promise<unknown> = Promise.resolve();
  private ahead?: { token: string; time: number; session: Promise<SessionService | null> };

  constructor() {
    super();
    // The page was closed during a logout, which is finished here.
    if (this.admitted === LEAVING + this.identity) this.session.clearToken();
    const signedOutElsewhere$ = this.session.signedOutElsewhere$.pipe(takeUntilDestroyed());
    // The other tab has already removed what tabs share. Somebody else may have signed in there since.
    signedOutElsewhere$.subscribe(() => void this.leave());
  }

  /** What the shell does at the end of a logout. The page always loads anew, so that nothing of the user stays in memory. */
  afterLogout: (redirect?: LogoutRedirect) => Promise<unknown> = (redirect) => {
    history.replaceState(null, '', location.pathname + location.search + loginAddress(redirect));
    return this.coreConfig.reload();
  };

  /** Fails with a `LoginError`. */
  login(username: string, password: string): Observable<LoginAnswer> {
    // The code that is needed after the login loads in the meantime.
    this.loadBroker().catch(() => undefined);
    const url = this.config.serverUrl + accountRoutes.login.path;
    return this.rq.post<LoginAnswer | NotFound>({ url, body: { username, password } }).pipe(
      timeout(PATIENCE),
      map(succeeded<LoginAnswer>),
      switchMap(async (answer) => {
        const { token, user, tenant } = answer;
        await this.takeOver(token);
        this.session.updateToken(token, user, user._id, tenant as SessionTenant);
        this.login$.next();
        return answer;
      }),
      catchError((failure: unknown) => {
        this.signNobodyIn();
        return from(loginError(failure)).pipe(switchMap((error) => throwError(() => error)));
      }),
    );
  }

  /**
   * Signs in with a token from a mailed link or a single sign-on. Answers false when the backend refuses the token. When the
   * backend does not answer, the session keeps the token, as such a link may work only once.
   */
  async loginWithToken(token: string): Promise<boolean> {
    await this.takeOver(token);
    this.session.updateToken(token);
    const isRefused = await this.isRefused();
    if (isRefused) this.signNobodyIn();
    else if (this.session.userId) this.login$.next();
    return !isRefused;
  }

  /** Reads the session, and answers whether the backend has refused its token. */
  private isRefused(): Promise<boolean> {
    return firstValueFrom(this.readSession()).then(
      () => false,
      (failure?: { status?: number }) => failure?.status === 401,
    );
  }

  /** A link brings a new session: the present one gives way when it has ended. Answers whether it did. */
  async giveWay(): Promise<boolean> {
    const hasEnded = this.isAdmitted() && (await this.isRefused());
    if (hasEnded) this.session.clearToken();
    return hasEnded;
  }

  /** Lets an administrator act as somebody else or for another tenant, or end that. The page has to load anew afterwards. */
  async continueAs(token: string, user?: SessionUser | null, tenant?: SessionTenant | null): Promise<void> {
    if (!this.session.isTokenOfSession(token)) await this.forgetUser(token);
    this.session.updateToken(token, user, user?._id, tenant);
  }

  /** Whether a login by token has just read the session, so that it need not be read again. */
  hasNewSession(): boolean {
    return this.session.allRoles.length > 0 && Date.now() - this.loadedAt < STILL_NEW;
  }

  /**
   * Reads the session of the signed-in user while the client is still loading. The first call that needs the session gets
   * this answer.
   */
  readSessionAhead(): void {
    // Without a network there is no answer that the first call could get.
    if (!this.isAdmitted() || this.network.isOffline()) return;
    this.injector.get(RepeatedRequests).repeat();
    const session = this.loadSession();
    session.catch(() => undefined);
    this.ahead = { token: this.session.token, time: Date.now(), session };
  }

  /** Reads the session from the backend. Null while offline. */
  readSession(): Observable<SessionService | null> {
    return defer(() => this.takeAhead() ?? this.loadSession()).pipe(timeout(PATIENCE));
  }

  /** The same, but null also after a failure: the stream never fails. */
  getCurrentSession(): Observable<SessionService | null> {
    return this.readSession().pipe(
      catchError((error: unknown) => {
        this.log.error('The session does not load.', error);
        // It counts as old, so that `renewSession` reads it.
        this.loadedAt ||= 1;
        return of(null);
      }),
    );
  }

  /** Reads an old session anew: people change their store while the client stays open for days. Answers whether it did. */
  async renewSession(): Promise<boolean> {
    const { loadedAt } = this;
    if (!loadedAt || Date.now() - loadedAt <= LONGEST_AGE) return false;
    // Several parts of the client ask for it at the same moment.
    this.loadedAt = Date.now();
    const session = await this.loadSession(true).catch(() => null);
    if (!session) this.loadedAt = this.network.isOffline() ? loadedAt : Date.now() - LONGEST_AGE + REFUSED * (1 + Math.random());
    return Boolean(session);
  }

  /** Reads the names of all groups and roles anew, as the user has just changed some. */
  async renewLists(): Promise<void> {
    const { token } = this.session;
    const lists = await this.readLists();
    if (this.session.isTokenOfSession(token)) this.takeLists(lists);
  }

  /**
   * Logs out and opens the login, that of another `server` if one is given. Calls during a logout wait for the same one.
   */
  logout({ server, ...redirect }: LogoutRedirect & { server?: string } = {}): Promise<void> {
    const leave = (): Promise<unknown> => {
      if (server) this.config.setServer(server);
      return this.leave(redirect);
    };
    this.ending ??= this.endSession(leave).finally(() => (this.ending = undefined));
    return this.ending;
  }

  /** Lets editors save unsaved work, as the page is about to load anew without asking. */
  async keepWork(): Promise<void> {
    const keeping = Promise.allSettled([...this.beforeReload].map((keep) => keep()));
    await Promise.race([keeping, pause()]);
  }

  /** Loads the newest build of the client. What people have begun to write is there again afterwards. */
  async renewClient(): Promise<void> {
    await this.keepWork();
    await this.coreConfig.reloadWithCacheClear();
  }

  isLoggingOut(): boolean {
    return this.ending !== undefined;
  }

  /** Whether the user has passed the checks of the login. Visitors with a public link have none. */
  isAdmitted(): boolean {
    return this.session.isExternal === true || (Boolean(this.session.userId) && this.admitted === this.identity);
  }

  /** Whether the tenant has terms that the user has not accepted, or that have changed since. Without a network they wait. */
  hasOpenTerms(): boolean {
    const { tenant, user, isExternal, termsOfAcceptanceDate } = this.session;
    const isAsked =
      !isExternal &&
      !this.network.isOffline() &&
      !this.isImpersonating() &&
      tenant?.['hasTermsOfAcceptance'] &&
      tenant['termsOfAcceptance'];
    if (!isAsked) return false;
    const accepted = timeOf(termsOfAcceptanceDate ?? user?.['termsOfAcceptanceDate']);
    return !accepted || accepted < timeOf(tenant['termsOfAcceptanceLastEditDate']);
  }

  admit(): void {
    this.admitted = this.identity;
  }

  /** Refuses the user at the login. His session stays as it is. */
  refuse(): void {
    this.admitted = null;
  }

  /**
   * Saves a user, by default the one who is signed in. With `fields` only these are sent. The user's groups get the right to
   * read the record, unless `keepAcl` is set.
   */
  updateProfile(user?: SessionUser | null, keepAcl = false, fields: string[] = []): Observable<SessionUser | null> {
    const record = user ?? this.session.user;
    if (!record) return of(null);
    const isOwn = record._id === this.session.userId;
    if (isOwn && this.isImpersonating()) return of(record);
    return defer(() => {
      const saving = this.saveProfile(record, isOwn, keepAcl || (fields.length > 0 && !fields.includes('_acl')), fields);
      if (isOwn) this.ownChange = saving.catch(() => undefined);
      return saving;
    });
  }

  /** The address at which public links begin; with `forExport` the one that the PDF export opens. */
  getExternalUrlPrefix(forExport = false): string {
    return viewerAddress(this.coreConfig, this.constants.webDomain, forExport);
  }

  /** The rest of a public link, which says what it opens. */
  getExternalUrlSuffix(options: ExternalUrlOptions): string {
    return viewerQuery(this.config, options);
  }

  private takeAhead(): Promise<SessionService | null> | undefined {
    const { ahead } = this;
    this.ahead = undefined;
    const isOfNow = ahead && Date.now() - ahead.time < AHEAD && this.session.isTokenOfSession(ahead.token);
    return isOfNow ? ahead.session.catch(() => this.loadSession()) : undefined;
  }

  private async loadSession(isRenewal = false): Promise<SessionService | null> {
    const { session } = this;
    const { token } = session;
    if (!isRenewal) session.allRoles = session.allGroups = [];
    if (this.network.isOffline()) return null;
    const lists = this.readLists();
    lists.catch(() => undefined);
    const { data, helpDeskHost } = await firstValueFrom(this.rq.getCurrentSession());
    // The user may have signed out meanwhile, or somebody else may have signed in.
    if (!session.isTokenOfSession(token)) return null;
    if (data.cookie) this.cookie.setCloudinaryCookie(data.cookie);
    Object.assign(session, data);
    if (helpDeskHost) this.constants.helpDeskHost = helpDeskHost;
    session.hasScandit = (this.hasRole('scandit') && !this.isAdmin()) || session.tenant?.hasScandit === true;
    // The numbers that are shown are newer, and some are counted by this client.
    session.inAppBadges = { ...knownBadges(session.user?.pendingBadges), ...session.inAppBadges };
    session.customApps = ownApps(session.customApps, session.tenant?._id, session.user?.['aclRoleRef']);
    const known = await lists;
    if (!session.isTokenOfSession(token)) return null;
    this.takeLists(known);
    this.loadedAt = Date.now();
    return session;
  }

  private readLists(): Promise<Lists> {
    return firstValueFrom(this.rq.get<Lists>({ url: this.config.serverUrl + accountRoutes.lists.path }));
  }

  private takeLists({ groups, roles }: Lists): void {
    this.session.allRoles = roles;
    this.session.allGroups = [...groups, ...roles];
  }

  private async saveProfile(
    record: SessionUser,
    isOwn: boolean,
    keepAcl: boolean,
    fields: string[],
  ): Promise<SessionUser | null> {
    const broker = await this.loadBroker();
    if (!keepAcl && !this.isAdmin()) broker.setAcl(record, this.session.groups);
    const sent = fields.length ? Object.fromEntries(Object.entries(record).filter(([name]) => fields.includes(name))) : record;
    await firstValueFrom(broker.upsert('user', sent, null, keepAcl));
    if (!isOwn) return sent as SessionUser;
    const { user } = this.session;
    // Without a network the new values are added to the known profile, as the local copy may have nothing but them.
    const saved = this.network.isOffline()
      ? user && { ...user, ...sent }
      : await firstValueFrom(broker.getById<SessionUser>('user', record._id));
    // The user may have signed out in the meantime.
    if (!saved || saved._id !== this.session.userId) return saved;
    this.session.user = saved;
    this.profileUpdated$.next(saved);
    return saved;
  }

  private async endSession(leave: () => Promise<unknown>): Promise<void> {
    if (this.config.isTestpen) {
      this.localStorage.clear();
      await this.localForage.clear().catch(() => undefined);
    }
    this.admitted = LEAVING + this.identity;
    const saving = this.session.user?._id ? this.saveLastState(this.session.user) : undefined;
    this.logout$.next('');
    // Answers to missions can only be kept while the session knows the user.
    await Promise.all([Promise.race([saving, pause()]), this.keepWork()]);
    await this.forgetUser();
    await leave();
  }

  /** Leaves for the login. If the code for that does not load, the page is loaded anew all the same. */
  private async leave(redirect?: LogoutRedirect): Promise<void> {
    await this.keepWork();
    await this.afterLogout(redirect).catch(() => this.coreConfig.reload());
  }

  /**
   * Removes this device from the user's record, so that it gets no more notifications for him. Nothing else is saved, as the
   * profile may have changed elsewhere. A failure does not stop the logout.
   */
  private async saveLastState(user: SessionUser): Promise<void> {
    if (this.network.isOffline()) return;
    try {
      const { PushService } = await import('@core/services/push.service');
      const change = this.injector.get(PushService).unregisterOneSignal(user);
      await firstValueFrom(this.updateProfile({ _id: user._id, ...change }, true, ['_id', '$pullAll']));
    } catch (error) {
      this.log.error('The profile is not saved.', error);
    }
  }

  /** Ends the session after a failed login, unless somebody has signed in meanwhile in another tab. */
  private signNobodyIn(): void {
    if (!this.isAdmitted()) this.session.clearToken();
  }

  /** Prepares the session for another user, and removes everything that belongs to the one before. */
  private async takeOver(token: string): Promise<void> {
    const { userId } = this.session;
    this.admitted = null;
    if (userId && userId !== this.session.decodeToken(token)._id) await this.forgetUser(token);
  }

  /** Removes everything of the user from the device. Work that is not yet sent is set aside until he comes back. */
  private async forgetUser(nextToken?: string): Promise<void> {
    // Also before that: if the client is closed halfway, it must not take its copy for complete.
    forgetUserStorage();
    const clearing = this.loadBroker()
      .then((broker) => broker.clearDatabase())
      .catch((error: unknown) => this.log.error('The local copy is not emptied.', error));
    // A database that does not answer must not stop the logout.
    await Promise.race([clearing, pause(2)]);
    this.admitted = null;
    this.cookie.clearCloudinaryCookie();
    forgetUserStorage();
    this.session.clear(true, nextToken);
  }

  private get identity(): string {
    return `${this.session.tenant?._id ?? ''}/${this.session.userId ?? ''}`;
  }

  /** Loads the broker with the models and much other code, which the login page does not need. */
  private async loadBroker(): Promise<BrokerService> {
    const { BrokerService } = await import('@core/data/broker.service');
    return this.injector.get(BrokerService);
  }
}

const timeOf = (date: unknown): number => (date ? new Date(date as string).getTime() || 0 : 0);

const pause = (times = 1): Promise<void> => new Promise((resolve) => setTimeout(resolve, times * LOGOUT_PATIENCE));

/** The address of the login page, with the message that it shows. */
export const loginAddress = ({ error }: LogoutRedirect = {}): string => `#/login${error ? `?error=${error}` : ''}`;

/** The failure as the login page shows it: the backend's own words, or the key of a text. */
async function loginError(failure: unknown): Promise<LoginError> {
  const { json, error, name } = (failure ?? {}) as { json?: unknown; error?: { error?: LoginError }; name?: string };
  if (typeof json === 'function') {
    const body = (await (failure as Response).json().catch(() => null)) as { error?: LoginError } | null;
    if (body?.error) return body.error;
  }
  if (error?.error) return error.error;
  return { message: name?.toUpperCase() || 'REQUESTERROR' };
}
