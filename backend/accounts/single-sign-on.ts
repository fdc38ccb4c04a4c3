/** A tenant's settings for single sign-on. Until an administrator changes them, the local identity provider does it. */
import type { Database } from '../backend';

export interface SingleSignOnSettings extends Record<string, unknown> {
  enabled: boolean;
  /** Names of the ways to sign in; the login screen translates them when there are several to choose from. */
  methods: string[];
  issuer: string;
  /** Whether the identity provider's answer names people by user name or by e-mail address; without it, both are tried. */
  idpLinkPropertyName?: 'username' | 'email';
}

const DEFAULTS: SingleSignOnSettings = { enabled: true, methods: ['SAML'], issuer: 'local identity provider' };

export function singleSignOnSettings(database: Database, tenantId: string): SingleSignOnSettings {
  const { _id, _ect, _lmt, ...stored } = database.collection('singleSignOn').get(tenantId) ?? { _id: tenantId };
  return { ...DEFAULTS, ...stored };
}

export const loginMethods = (database: Database, tenantId: string): string[] =>
  methodsIn(singleSignOnSettings(database, tenantId));

export function methodsIn(settings: Record<string, unknown>): string[] {
  const { enabled, methods } = { ...DEFAULTS, ...settings };
  return enabled && Array.isArray(methods) ? methods : [];
}
