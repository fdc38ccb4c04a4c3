import { inject } from '@angular/core';
import type { Permissions } from '@contract/permissions';
import { SessionService } from './session.service';

/** The tenant of the service's own people, who look after all the others. */
const OPERATOR_TENANT = 'zuvexa';

/** What roles allow. The table grows with the features, so it comes with them (`permissions.ts`): at the login nobody may do anything. */
export const rightsTable = { permissionsOf: (_roles: readonly string[]): Permissions => ({}) as Permissions };

/** Who the signed-in user is and may be, as the session tells it. */
export abstract class UserRights {
  protected readonly session = inject(SessionService);

  isLoggedIn(): boolean {
    return Boolean(this.session.token);
  }

  hasRole(role: string): boolean {
    return this.session.roles.includes(role);
  }

  /** At least one of them. */
  hasRoles(roles: readonly string[]): boolean {
    return roles.some((role) => this.hasRole(role));
  }

  hasAllRoles(roles: readonly string[]): boolean {
    return roles.every((role) => this.hasRole(role));
  }

  /** At least one of them. */
  hasGroups(groups: readonly string[]): boolean {
    return groups.some((group) => this.session.groups.includes(group));
  }

  /** With `ofAllTenants` only those count who look after the whole service. */
  isAdmin(ofAllTenants = false): boolean {
    return this.hasRole('admin') && (!ofAllTenants || this.isTenantZuvexa());
  }

  isClientAdmin(): boolean {
    return this.hasRole('clientadmin');
  }

  isZuvexaAdmin(): boolean {
    return this.isAdmin(true);
  }

  /** An administrator of one tenant. */
  isZuvexaTenantAdmin(): boolean {
    return this.isAdmin() && !this.isTenantZuvexa();
  }

  isStore(): boolean {
    return this.hasRole('store');
  }

  isStoreManager(): boolean {
    return this.hasRole('storemanager');
  }

  isTeam(): boolean {
    return this.hasRole('team');
  }

  isTenantZuvexa(): boolean {
    return this.session.tenant?.name === OPERATOR_TENANT;
  }

  isRoleAdmin(): boolean {
    return this.roleType === 'ADMIN';
  }

  isRoleManager(): boolean {
    return this.roleType === 'MANAGER';
  }

  isRoleEditor(): boolean {
    return this.roleType === 'EDITOR';
  }

  isRoleViewer(): boolean {
    return this.roleType === 'VIEWER';
  }

  isRoleField(): boolean {
    return this.roleType === 'FIELD';
  }

  isRoleStore(): boolean {
    return this.roleType === 'STORE';
  }

  isRoleStoreManager(): boolean {
    return this.roleType === 'STOREMANAGER';
  }

  hasAccessToTolvarin(): boolean {
    return this.getPermissions().hasTolvarin;
  }

  hasAccessToQuelm(): boolean {
    return this.getPermissions().hasQuelm;
  }

  getPermissions(): Permissions {
    return rightsTable.permissionsOf(this.session.roles);
  }

  /** The route of the user's home page. */
  getHome(): string {
    return 'home';
  }

  /** An administrator acts as another user. */
  isImpersonating(): boolean {
    return Boolean(this.session.decodeToken(this.session.token).impersonator);
  }

  /** The service's own people have no stores or courses: they choose whose they work with. */
  isImpersonateTenantAdminRequired(): boolean {
    return this.isTenantZuvexa();
  }

  /** The kind of the user's access role. */
  private get roleType(): string | undefined {
    const { user, allRoles } = this.session;
    const role = allRoles.find(({ _id }) => _id === user?.['aclRoleRef']);
    return role?.roleType ?? (user?.['role'] as string | undefined);
  }
}
