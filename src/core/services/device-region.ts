import { nativeBridge } from '@core/platform/native-bridge';
import type { CoreConfigService } from './core-config.service';

/** Countries in which the app stores have their own rules about what an app may sell. */
const REGIONS = ['US', 'CN', 'JP', 'KR', 'RU', 'IN'];

/** Whether an iPhone or iPad is set to one of those regions; false everywhere else. */
export async function isPreferredRegionListed(coreConfig: CoreConfigService): Promise<boolean> {
  if (!coreConfig.isNativeMobile() || !coreConfig.isIOS()) return false;
  try {
    const { language } = await nativeBridge().device.facts();
    return REGIONS.includes(language.split('-').at(-1) ?? '');
  } catch {
    return false;
  }
}
