/** The records in the session, with the fields that core services read. The models describe all of their fields. */
import type { EntityBase } from '@contract/wire';
import type { AppType } from '@core/platform/settings';

export interface SessionUser extends EntityBase {
  username?: string;
  firstName?: string;
  lastName?: string;
  email?: string;
  language?: string;
  locationRef?: string;
  location?: EntityBase;
  currency?: { _id: string };
  pendingBadges?: Record<string, unknown>;
}

export interface SessionTenant {
  _id: string;
  name: string;
  appType?: AppType;
  encryptLocalDb?: boolean;
  hasScandit?: boolean;
  /** Outside services get no personal data of this tenant's users. */
  limitData3rdParty?: boolean;
  [setting: string]: unknown;
}

export interface SessionRole {
  _id: string;
  title: string;
  roleType?: string;
}

export interface SessionGroup {
  _id: string;
  title: string;
  icon?: string;
}
