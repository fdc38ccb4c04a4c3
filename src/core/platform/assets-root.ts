/** Where the pictures, colours and texts of the running variant lie. */
import type { NativeBridge } from './native-plugins';

interface PlatformFacts {
  isNativeMobile(): boolean;
  isLocalhost(): boolean;
  isReviewPlatform(): boolean;
  isDevPlatform(): boolean;
  isDebugPlatform(): boolean;
}

const BUILT_IN = ['app', 'quelm', 'tolvarin'];

/** A device tells the variant by the app's id, a page by its host's name. `useDefault` asks for the neutral variant. */
export async function getAssetsRoot(
  coreConfig: PlatformFacts,
  useDefault: boolean,
  plugins: Pick<NativeBridge, 'device'>,
  { hostname, href }: Pick<Location, 'hostname' | 'href'>,
): Promise<string> {
  let variant = 'app';
  if (!useDefault) {
    variant = coreConfig.isNativeMobile()
      ? variantOfApp((await plugins.device.facts()).appId)
      : variantOfPage(coreConfig, hostname, href);
  }
  return `assets/${BUILT_IN.includes(variant) ? 'variants' : 'tenants'}/${variant}/assets`;
}

function variantOfApp(appId: string): string {
  const name = appId.split('.').at(-1) || 'app';
  return name === 'zuvexav3' ? 'tolvarin' : name;
}

function variantOfPage(coreConfig: PlatformFacts, hostname: string, href: string): string {
  const isNamed = !coreConfig.isLocalhost() && !coreConfig.isReviewPlatform();
  const variant = (isNamed && hostname.split('.')[0].split('-')[0]) || 'app';
  const isOpen = coreConfig.isDevPlatform() || coreConfig.isDebugPlatform() || coreConfig.isReviewPlatform();
  if (!coreConfig.isLocalhost() && !(variant === 'app' && isOpen)) return variant;
  const asked = new URLSearchParams(href.split('?')[1]?.split('#')[0]).get('variant') ?? '';
  return /^[\w-]+$/.test(asked) ? asked : variant;
}
