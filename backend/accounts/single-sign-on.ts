/** A tenant's settings for single sign-on. Until an administrator changes them, the local identity provider does it. */
import type { Database } from '../backend';

export interface SingleSignOnSettings extends Record<string, unknown> {
  enabled: boolean;
  /** Names that the login screen translates when there is a choice. */
  methods: string[];
  issuer: string;
  /** By what the answer of the identity provider names people; without it by both. */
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
