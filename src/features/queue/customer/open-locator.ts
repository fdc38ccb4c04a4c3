/** Opens the store finder of a company. Its list is the one of the client, so the whole client is loaded first. */
import type { Injector } from '@angular/core';
import { QueueApi } from '@core/services/locations/queue-api';
import { LogService } from '@core/services/log.service';
import { ALL_FEATURES } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';
import type { PublicLink, PublicView } from '@shell/viewer/public-view';
import { firstValueFrom } from 'rxjs';

/** The colour for companies without one of their own. */
const DEFAULT_COLOR = '#7577FF';

export async function openLocator(injector: Injector, link: PublicLink): Promise<PublicView | undefined> {
  const { tenantRef, token, noDetail } = link;
  if (!tenantRef || !token) return undefined;
  const utils = injector.get(UtilsService);
  const [tenant, { StoreLocatorComponent }] = await Promise.all([
    firstValueFrom(injector.get(QueueApi).getTenantInfo(tenantRef)),
    import('./store-locator.component'),
    injector.get(ALL_FEATURES)(),
  ]);
  await utils
    .registerModelsForClient(tenantRef, true)
    .then(() => utils.syncTranslations(true, tenantRef))
    .catch((error: unknown) => injector.get(LogService).error('No fields of the company', error));
  const defaultAppColor = (tenant.customizeUI && tenant.appColor) || DEFAULT_COLOR;
  utils.applyCustomUITenant({ appColor: defaultAppColor });
  const logo = typeof tenant.icon === 'object' ? tenant.icon._downloadURL : tenant.icon;
  const inputs = { logo, defaultAppColor, disableDetail: noDetail === 'true', isMobile: true };
  return { component: StoreLocatorComponent, inputs, isWholePage: true };
}
