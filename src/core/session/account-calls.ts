import { inject } from '@angular/core';
import type { DataOf, ParamsOf } from '@contract/procedures';
import { type Route, accountRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { ProceduresService } from '@core/data/procedures.service';
import { type NotFound, RequestService, succeeded } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { type Observable, defer, firstValueFrom, map, of, switchMap, tap, throwError, timeout } from 'rxjs';
import { UserRights } from './user-rights';

export interface Invitations {
  users: { email: string; roles?: string[]; locationRef?: string | null }[];
  groups: string[];
  sendPassword?: boolean;
  appName?: string;
  appleStoreUrl?: string;
  playStoreUrl?: string;
  _tenantRef?: string;
  /** Refuses addresses of people who have left: their accounts can be brought back. */
  refuseFormer?: boolean;
}

/** By which an administrator who acts as somebody else shows that it is still he. */
export type InPerson = ParamsOf<'impersonateEnd'>;

/** Milliseconds after which a request before the login fails. */
export const PATIENCE = 30_000;

/** Requests about accounts. The backend decides who may do what. */
export abstract class AccountCalls extends UserRights {
  protected readonly rq = inject(RequestService);
  protected readonly config = inject(ConfigService);
  private readonly procedures = inject(ProceduresService);
  private readonly usersOfPermissions = new Map<string, string[]>();

  // Before anybody is signed in

  /** Mails a link to choose a new password, or one that signs in. */
  passwordReset(email: string, isMagicLink = false): Observable<boolean> {
    return this.ask(accountRoutes.passwordReset, { email, magicLink: isMagicLink });
  }

  /**
   * Sets a new password. `environment` is the server that the mailed link names. As links can be forged, the password is
   * sent only to servers that the client knows.
   */
  passwordResetConfirm(token: string, password: string, environment?: string | null): Observable<boolean> {
    return defer(() => this.serverNamed(environment)).pipe(
      switchMap((server) => {
        if (server) return this.ask(accountRoutes.passwordResetConfirm, { token, password }, server);
        return throwError(() => ({ error: { error: { name: 'UnknownServer', message: 'UNKNOWNSERVER' } } }));
      }),
    );
  }

  /** The look of a tenant for its login screen. */
  getTenantColors(tenant: string): Observable<Record<string, unknown> | null> {
    return this.ask(accountRoutes.getTenantColors, { tenant });
  }

  getTenantAdvancedLoginMethods(tenant: string): Observable<string[] | null> {
    return this.ask(accountRoutes.getTenantAdvancedLoginMethods, { tenant });
  }

  /** The address at which people of a tenant sign in through their own identity provider. That leads back to the host `callback`. */
  getLoginAdvancedUrl(tenant: string, method: string, callback: string): string {
    const [tenantPart, methodPart, host] = [tenant, method, callback].map(encodeURIComponent);
    return `${this.config.serverUrl}auth/sso/${tenantPart}/${methodPart}?callback=${host}`;
  }

  /** The address of a review environment; null when there is none. */
  resolveEnvironment(number: number): Observable<string | null> {
    return this.ask(accountRoutes.resolveEnvironment, { number });
  }

  // The user's own account

  passwordChange(oldPassword: string, newPassword: string): Observable<boolean> {
    return this.procedures.call('passwordChange', { oldPassword, newPassword });
  }

  getMissionExternalToken(missionId: string, editable = false): Observable<{ token: string }> {
    return this.procedures.call('getMissionExternalToken', { missionId, ...(editable && { editable }) });
  }

  getLocationExternalToken(locationId: string): Observable<{ token: string }> {
    return this.procedures.call('getLocationExternalToken', { locationId });
  }

  getTenantExternalToken(tenantId: string): Observable<{ token: string }> {
    return this.procedures.call('getTenantExternalToken', { tenantId });
  }

  // Accounts of others

  impersonate(username: string, proof: InPerson): Observable<DataOf<'impersonate'>> {
    return this.procedures.call('impersonate', { username, ...proof });
  }

  impersonateEnd(proof: InPerson): Observable<DataOf<'impersonateEnd'>> {
    return this.procedures.call('impersonateEnd', proof);
  }

  impersonateTenantAdmin(tenantId: string, proof: InPerson): Observable<DataOf<'impersonateTenantAdmin'>> {
    return this.procedures.call('impersonateTenantAdmin', { tenantId, ...proof });
  }

  /** Creates accounts. The backend mails each new user a link to choose a password. */
  inviteUsers(invitations: Invitations): Observable<{ user: EntityBase }[]> {
    return this.post('user/invite', { sendPassword: true, ...invitations });
  }

  /** Sets the password of another user. */
  passwordResetAdmin(user: { _id: string }, password: string): Observable<boolean> {
    return this.procedures.call('passwordResetAdmin', { userId: user._id, password });
  }

  assignRole(roleId: string, users: EntityBase[]): Observable<EntityBase> {
    return this.procedures.call('assignRole', { roleId, users });
  }

  addUsersToGroups(groupIds: string[], userIds: string[]): Observable<boolean> {
    return this.procedures.call('addUsersToGroups', { groupIds, userIds });
  }

  removeUsersFromGroups(groupIds: string[], userIds: string[]): Observable<boolean> {
    return this.procedures.call('removeUsersFromGroups', { groupIds, userIds });
  }

  /** The users of the groups and of all groups below them. `withArchived` includes archived users. */
  getAllDescendantUserIds(withArchived: boolean, groups: string[]): Observable<string[]> {
    return this.procedures.call('getAllDescendantUserIds', { flag: withArchived, groups });
  }

  /** The users who have one of the permissions. Answers are kept until the page is closed, or until `isAnew` asks again. */
  getUsersFromPermissions(permissionIds: string[] = [], isAnew = false): Observable<string[]> {
    const key = [...permissionIds].sort().join('_');
    return defer(() => {
      const known = this.usersOfPermissions.get(key);
      if (known && !isAnew) return of(known);
      const answer = this.post<string[]>('aclPermission/getAllPermissionUserIds', { permissionIds });
      return answer.pipe(tap((users) => this.usersOfPermissions.set(key, users)));
    });
  }

  archive(userId: string): Observable<boolean> {
    return this.procedures.call('archive', { userId });
  }

  unarchive(userId: string): Observable<boolean> {
    return this.procedures.call('unarchive', { userId });
  }

  /** Ends all sessions of the users. */
  forceLogout(userIds: string[]): Observable<boolean> {
    return this.procedures.call('forceLogout', { userIds });
  }

  // The tenant

  createPublicApiToken(tenant: EntityBase): Observable<{ credentials: { username: string; password: string } }> {
    return this.procedures.call('createPublicApiToken', { tenant });
  }

  getSamlConfig(tenantId: string): Observable<Record<string, unknown>> {
    return this.procedures.call('getSamlConfig', { tenantId });
  }

  updateSamlConfig(settings: Record<string, unknown>, tenantId: string): Observable<boolean> {
    return this.procedures.call('updateSamlConfig', { settings, tenantId });
  }

  /** Review environments for the choice of a server. */
  getEnvironments(): Observable<DataOf<'getEnvironments'>> {
    return this.procedures.call('getEnvironments', {});
  }

  /** Sends a request without the session's token, even if somebody is signed in. */
  private ask<Body, T>(route: Route<Body, { data: T }>, body: Body, server = this.config.serverUrl): Observable<T> {
    const answer = this.rq.post<{ data: T } | NotFound>({ url: server + route.path, body, suppressToken: true });
    return answer.pipe(
      timeout(PATIENCE),
      map((given) => succeeded<{ data: T }>(given).data),
    );
  }

  private post<T>(url: string, body: unknown): Observable<T> {
    return this.rq.post<T | NotFound>({ url, partialUrl: true, body }).pipe(map(succeeded<T>));
  }

  /**
   * The server that a link names by its id or its host: the present one, one that users can choose, or a review environment. As
   * links can be forged, no other gets anything.
   */
  async serverNamed(name?: string | null): Promise<string | undefined> {
    const { serverUrl, serverId, allServers, servers } = this.config;
    if (!name || name === serverId) return serverUrl;
    const host = name.replace(/^https?:\/\//, '');
    const all = [{ serverId, url: serverUrl }, ...allServers, ...servers];
    const known = all.find((server) => server.serverId === name || isAt(server.url, host))?.url;
    const number = /pr-?(\d+)/i.exec(host)?.[1];
    if (known || !number) return known;
    const review = await firstValueFrom(this.resolveEnvironment(Number(number)));
    return review && isAt(review, host) ? review : undefined;
  }
}

const isAt = (url: string, host: string): boolean => URL.canParse(url) && new URL(url).host === host.toLowerCase();
