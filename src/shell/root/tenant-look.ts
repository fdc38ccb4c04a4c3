/** The look of the running variant: its title, colours and logo, read once at the start. */
import { Injectable, inject } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { type TenantVariantConfig, setTenantVariant } from '@core/platform/tenant-variant';
import { LogService } from '@core/services/log.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class TenantLook {
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly title = inject(Title);
  private readonly log = inject(LogService);

  /** Never fails: what cannot be had leaves the look as it is. */
  async load(): Promise<void> {
    try {
      const answer = await fetch(`${await this.utils.getAssetsRoot()}/js/variant.json`);
      if (!answer.ok) return;
      const variant = (await answer.json()) as TenantVariantConfig;
      setTenantVariant(variant);
      if (variant.appName) this.title.setTitle(variant.appName.toUpperCase());
      if (variant.tenantName) await this.applyColors(variant.tenantName);
      else if (['Quelm', 'Tolvarin'].includes(variant.appName ?? '')) this.utils.applyCustomUITenant({});
    } catch (error) {
      this.log.error('The look of the variant does not load.', error);
    }
  }

  private async applyColors(tenantName: string): Promise<void> {
    const colors = await firstValueFrom(this.authentication.getTenantColors(tenantName));
    if (colors?.['customizeUI'] === true) this.utils.applyCustomUITenant(colors);
    else this.utils.clearCustomUI();
  }
}
