/** The variant file of the running build: how the client looks and who may sign in, read once at start. */
import type { AppType } from './settings';

type TextByLanguage = Record<string, string>;

export interface TenantVariantConfig {
  appName?: string;
  /** The code of the tenant whose own build this is. */
  tenantName?: string;
  appType?: AppType;
  sso?: boolean;
  ssoOnly?: boolean;
  restrictLogin?: boolean;
  loginBackgroundColor?: string;
  /** A path below the assets root, like that of the video. */
  loginBackgroundImage?: string;
  loginBackgroundVideo?: string;
  webSubtitleText?: TextByLanguage;
  webLoginFormTitle?: TextByLanguage;
  webLoginFormSubtitle?: TextByLanguage;
  webLogoBig?: unknown;
}

const place = globalThis as { ZUVEXATENANTCONFIG?: TenantVariantConfig };

export const tenantVariant = (): TenantVariantConfig | undefined => place.ZUVEXATENANTCONFIG;

export function setTenantVariant(config: TenantVariantConfig): void {
  place.ZUVEXATENANTCONFIG = config;
}
