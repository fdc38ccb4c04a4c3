import type { AppType } from '@core/platform/settings';
import type { TenantVariantConfig } from '@core/platform/tenant-variant';

/** How the login screen looks. */
export interface LoginLook {
  backgroundColor?: string;
  backgroundSrc?: string;
  videoBackground?: string;
  leftPanelMobileHeaderIcon: string;
  leftPanelWebHeaderIcon: string;
  videoHeaderIcon: string;
  webLogoBig?: unknown;
  webSubtitleText: string[];
  /** Texts or their keys. */
  webLoginFormTitle: string;
  loginFormSubtitle: string;
}

/** The look of the login. The files of the variant are below `root`; what the variant does not set comes from `given`. */
export function lookOf(
  variant: TenantVariantConfig,
  root: string,
  language: string,
  edition: AppType,
  given: Pick<LoginLook, 'webLoginFormTitle'>,
): LoginLook {
  const textOf = (texts?: Record<string, string>): string | undefined => texts?.[language] ?? texts?.['en'];
  const baseline = `${edition.toUpperCase()}LOGINBASELINE`;
  return {
    ...backgroundOf(variant, root),
    leftPanelMobileHeaderIcon: `${root}/logo/default.svg`,
    leftPanelWebHeaderIcon: `${root}/logo/horizontal.svg`,
    videoHeaderIcon: `${root}/logo/vertical.svg`,
    webLogoBig: variant.webLogoBig,
    webSubtitleText: textOf(variant.webSubtitleText)?.split('\n') ?? [`${baseline}1`, `${baseline}2`],
    webLoginFormTitle: textOf(variant.webLoginFormTitle) ?? given.webLoginFormTitle,
    loginFormSubtitle: textOf(variant.webLoginFormSubtitle) ?? 'LOGINSUBTITLE',
  };
}

/** A video comes before a picture, and a picture before a colour. */
function backgroundOf(variant: TenantVariantConfig, root: string): Partial<LoginLook> {
  const { loginBackgroundColor, loginBackgroundImage, loginBackgroundVideo } = variant;
  if (loginBackgroundVideo) return { videoBackground: `${root}/${loginBackgroundVideo}` };
  if (loginBackgroundImage) return { backgroundSrc: `${root}/${loginBackgroundImage}` };
  return { backgroundColor: loginBackgroundColor };
}
