/** The look of the running variant: its title, colours, icons and logo. It is read once at the start. */
import { Injectable, inject } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { toDataUrl } from '@core/platform/data-url';
import { isForGuests } from '@core/platform/runtime';
import { type TenantVariantConfig, setTenantVariant } from '@core/platform/tenant-variant';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { themeColorValue } from '@helpers/colors';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

const ICON_SIZES = [72, 96, 128, 144, 152, 192, 384, 512];

@Injectable({ providedIn: 'root' })
export class TenantLook {
  private readonly utils = inject(UtilsService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly authentication = inject(AuthenticationService);
  private readonly title = inject(Title);
  private readonly log = inject(LogService);

  async setIcons(): Promise<void> {
    const icons = `${await this.utils.getAssetsRoot()}/icons`;
    setLink('favicon', `${icons}/favicon.ico`);
    setLink('icon', `${icons}/icon-192x192.png`);
    setLink('appletouchicon', `${icons}/icon-192x192.png`);
  }

  /** Loads the look. It never fails: parts that can't be loaded stay as they are. */
  async loadCustombuild(): Promise<void> {
    try {
      const answer = await fetch(`${await this.utils.getAssetsRoot()}/js/variant.json`);
      if (!answer.ok) return;
      setTenantVariant((await answer.json()) as TenantVariantConfig);
      const { appName, tenantName } = this.coreConfig.getTenantConfig() ?? {};
      if (appName) this.title.setTitle(appName.toUpperCase());
      if (tenantName) await this.applyTenantColors(tenantName);
      else if (appName === 'Quelm' || appName === 'Tolvarin') this.utils.applyCustomUITenant({});
    } catch (error) {
      this.log.error('The look of the variant does not load.', error);
    }
  }

  /** Sets how the browser shows the client when it is installed. */
  async setManifest(): Promise<void> {
    setLink('manifest', await this.getManifest());
  }

  async getManifest(): Promise<string> {
    const assetsRoot = await this.utils.getAssetsRoot();
    const manifest = {
      name: this.coreConfig.getAppDisplayName(),
      short_name: `${this.coreConfig.getAppSlug()}-${this.coreConfig.isWeb() ? 'web' : 'mobile'}`,
      theme_color: themeColorValue('app-color'),
      background_color: '#FFFFFF',
      display: 'fullscreen',
      scope: '/',
      start_url: '/',
      icons: ICON_SIZES.map((size) => ({
        src: `${assetsRoot}/icons/icon-${size}x${size}.png`,
        sizes: `${size}x${size}`,
        type: 'image/png',
      })),
    };
    return URL.createObjectURL(new Blob([JSON.stringify(manifest)], { type: 'application/json' }));
  }

  /** Stores the logo, so that the next start can show it before any code has loaded. A public link does not replace that of the user. */
  async setLogo(): Promise<void> {
    if (isForGuests) return;
    try {
      const answer = await fetch(await this.utils.getAppLogo());
      if (answer.ok) localStorage.setItem('logo', await toDataUrl(await answer.blob()));
    } catch (error) {
      this.log.error('The logo is not kept.', error);
    }
  }

  private async applyTenantColors(tenantName: string): Promise<void> {
    const colors = await firstValueFrom(this.authentication.getTenantColors(tenantName));
    if (colors?.['customizeUI'] === true) this.utils.applyCustomUITenant(colors);
    else this.utils.clearCustomUI();
  }
}

/** Changes the address of a link element in the start page. */
function setLink(id: string, href: string): void {
  (document.getElementById(id) as HTMLLinkElement | null)?.setAttribute('href', href);
}
