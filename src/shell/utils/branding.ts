/** The tenant's or a custom app's own colours, font and logo. */
import { inject } from '@angular/core';
import { getAssetsRoot } from '@core/platform/assets-root';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { themeColorValue } from '@helpers/colors';
import { notifyUi } from '@helpers/ui-state';
import { wholeAddress } from '@helpers/whole-address';
import type { CustomApp } from '@models/custom-app.model';
import { EventHub } from './event-hub';

/** A tenant or a tenant's own app. Each colour has a field, such as `dangerLightColor` for "danger-light". */
export interface BrandingRecord {
  customizeUI?: boolean;
  fontFamily?: string;
  /** The address of a style sheet that loads the font. */
  fontFamilyCDN?: string;
  /** The logo: of a tenant in `icon`, of a tenant's own app in `appIcon`. */
  icon?: { _downloadURL?: string } | null;
  appIcon?: { _downloadURL?: string } | null;
  [field: string]: unknown;
}

// prettier-ignore
const COLORS = [
  'app', 'success', 'danger', 'dark', 'warning', 'stable', 'energized', 'accent', 'light', 'danger-light', 'info', 'text-color',
  'royal', 'light-orange',
];
const OPACITIES = [10, 20, 40, 60, 80];
const DEFAULT_FONT = 'Lato';

const colorField = (name: string): string => `${name.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase())}Color`;

export abstract class Branding extends EventHub {
  protected readonly coreConfig = inject(CoreConfigService);
  protected readonly session = inject(SessionService);

  /** The app that the tenant has built and that is in use; undefined when there is none. */
  get customApp(): CustomApp | undefined {
    return this.session.customApp as CustomApp | undefined;
  }

  /** Applies the look of the tenant's app that is in use, or else that of the tenant. */
  applyCustomUI(): void {
    const { tenant } = this.session;
    const app = this.brandedApp;
    if (app ?? tenant) this.applyCustomUITenant((app ?? tenant) as BrandingRecord);
    else this.clearCustomUI();
  }

  /** Applies the look of a tenant. An empty record restores the edition's own colours. */
  applyCustomUITenant(record: BrandingRecord): void {
    const colorOf = (name: string): string | undefined => (record[colorField(name)] as string | undefined) || undefined;
    for (const name of COLORS) this.applyCssColor(name, colorOf(name));
    this.applyCssColor('app-color', colorOf('app') ?? this.editionColor(), true);
    if (record.fontFamilyCDN) addStyleSheet(record.fontFamilyCDN);
    document.documentElement.style.setProperty('--font-family', record.fontFamily || DEFAULT_FONT);
    notifyUi('theme');
  }

  clearCustomUI(): void {
    for (const name of COLORS) this.applyCssColor(name);
    this.applyCssColor('app-color', undefined, true);
    document.documentElement.style.setProperty('--font-family', DEFAULT_FONT);
    notifyUi('theme');
  }

  /** Sets a colour of the theme and its transparent variants for the whole page. Without a colour it restores the original ones. */
  applyCssColor(name: string, color?: string | null, isAppColor = false): void {
    const { style } = document.documentElement;
    const set = (token: string, value: string): void =>
      color ? style.setProperty(`--${token}`, value) : void style.removeProperty(`--${token}`);
    set(name, color ?? '');
    for (const opacity of OPACITIES) set(`${name}-${opacity}`, `color-mix(in srgb, ${color} ${opacity}%, transparent)`);
    if (isAppColor) set('app-color-to-app-color-20', color ?? '');
  }

  /** The address below which the pictures and settings of the running variant are. */
  getAssetsRoot(): Promise<string> {
    return getAssetsRoot(this.coreConfig, false, nativeBridge(), location);
  }

  /** The address of the square logo. */
  getAppLogo(): Promise<string> {
    return this.logo('default');
  }

  /** The address of the logo for a side menu that shows icons only. */
  getAppLogoCollapsed(): Promise<string> {
    return this.logo('horizontal');
  }

  private async logo(shape: 'default' | 'horizontal'): Promise<string> {
    const tenant = this.session.tenant as BrandingRecord | null;
    const own = this.brandedApp?.appIcon?._downloadURL || (tenant?.customizeUI && tenant.icon?._downloadURL);
    return own || `${await this.getAssetsRoot()}/logo/${shape}.svg`;
  }

  private get brandedApp(): BrandingRecord | undefined {
    const app = this.customApp as BrandingRecord | undefined;
    return app?.customizeUI ? app : undefined;
  }

  private editionColor(): string {
    const edition = this.coreConfig.getAppType();
    if (edition === 'tolvarin') return '#04CC99';
    return edition === 'quelm' ? themeColorValue('danger-light', '#F46885') : themeColorValue('royal', '#7577FF');
  }
}

function addStyleSheet(address: string): void {
  const { protocol, href } = new URL(wholeAddress(address) ?? '', document.baseURI);
  const isKnown = Array.from(document.querySelectorAll('link'), (link) => link.href).includes(href);
  if (isKnown || !/^https?:$/.test(protocol)) return;
  document.head.append(Object.assign(document.createElement('link'), { rel: 'stylesheet', type: 'text/css', href }));
}
