import { inject } from '@angular/core';
import type { Permissions } from '@contract/permissions';
import { SessionService } from './session.service';

/** The tenant of the operator's own people, who look after all other tenants. */
const OPERATOR_TENANT = 'zuvexa';

/** What roles allow. `permissions.ts` fills in the table after the login; until then nobody has any permission. */
export const rightsTable = { permissionsOf: (_roles: readonly string[]): Permissions => ({}) as Permissions };

/** Who the signed-in user is and what he may do, according to the session. */
export abstract class UserRights {
  protected readonly session = inject(SessionService);

  isLoggedIn(): boolean {
    return Boolean(this.session.token);
  }

  hasRole(role: string): boolean {
    return this.session.roles.includes(role);
  }

  /** Whether the user has at least one of the roles. */
  hasRoles(roles: readonly string[]): boolean {
    return roles.some((role) => this.hasRole(role));
  }

  hasAllRoles(roles: readonly string[]): boolean {
    return roles.every((role) => this.hasRole(role));
  }

  /** Whether the user is in at least one of the groups. */
  hasGroups(groups: readonly string[]): boolean {
    return groups.some((group) => this.session.groups.includes(group));
  }

  /** With `ofAllTenants` only the operator's administrators count, not those of a single company. */
  isAdmin(ofAllTenants = false): boolean {
    return this.hasRole('admin') && (!ofAllTenants || this.isTenantZuvexa());
  }

  isClientAdmin(): boolean {
    return this.hasRole('clientadmin');
  }

  isZuvexaAdmin(): boolean {
    return this.isAdmin(true);
  }

  /** Whether the user is an administrator of one company. */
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

  /** Whether an administrator is acting as another user. */
  isImpersonating(): boolean {
    return Boolean(this.session.decodeToken(this.session.token).impersonator);
  }

  /** The operator's own people have no stores or courses: they have to choose a company to work with. */
  isImpersonateTenantAdminRequired(): boolean {
    return this.isTenantZuvexa();
  }

  /** The type of the user's access role. */
  private get roleType(): string | undefined {
    const { user, allRoles } = this.session;
    const role = allRoles.find(({ _id }) => _id === user?.['aclRoleRef']);
    return role?.roleType ?? (user?.['role'] as string | undefined);
  }
}
