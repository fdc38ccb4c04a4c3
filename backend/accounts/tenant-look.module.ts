/** What the login screen asks before anybody has signed in. */
import { accountRoutes } from '@contract/routes';
import type { BackendModule, Database } from '../backend';
import { checkShape } from '../http/shapes';
import { loginMethods } from './single-sign-on';

const isLook = (field: string) => ['customizeUI', 'fontFamily', 'fontFamilyCDN'].includes(field) || field.endsWith('Color');

/** Finds a company by its code, or by the name that its people read everywhere. */
export function tenantNamed(database: Database, name: string) {
  const wanted = name.trim().toLowerCase();
  const tenants = database.collection('tenants').all();
  const having = (field: string) => tenants.find((tenant) => String(tenant[field]).trim().toLowerCase() === wanted);
  return having('name') ?? having('title');
}

export const tenantLookModule: BackendModule = {
  name: 'tenant-look',
  start({ serve, database }) {
    serve(accountRoutes.getTenantColors, (body) => {
      checkShape(body, { tenant: 'text' });
      const tenant = tenantNamed(database, body.tenant);
      return { data: tenant ? Object.fromEntries(Object.entries(tenant).filter(([field]) => isLook(field))) : null };
    });
    serve(accountRoutes.getTenantAdvancedLoginMethods, (body) => {
      checkShape(body, { tenant: 'text' });
      const tenant = tenantNamed(database, body.tenant);
      return { data: tenant ? loginMethods(database, tenant._id) : null };
    });
    /** Review environments belong to a cloud; this backend stands alone. */
    serve(accountRoutes.resolveEnvironment, () => ({ data: null }));
  },
};
