import { type MapsApp, nativeBridge } from '@core/platform/native-bridge';
import { isIOSDevice, isNativeShell } from '@helpers/device';
import { openLink } from '@helpers/open-link';
import { translateKey } from '@helpers/texts';
import { copyTextToClipboard, openActionSheet } from './presenters';

export type DirectionsChoice = MapsApp | 'copyaddress';

/**
 * Asks which maps app should show the way to a place, and opens it. Resolves with the choice, or with undefined when the
 * sheet is closed without one. The apps find the address themselves, as some stores only have the position of their town.
 */
export async function showDirectionsActionSheet(
  latitude: number,
  longitude: number,
  name?: string | null,
  address?: string | null,
  hostElement?: Element | null,
  event?: Event | null,
): Promise<DirectionsChoice | undefined> {
  const { directions } = nativeBridge();
  const isNative = isNativeShell();
  const hasApp = async (app: MapsApp): Promise<boolean> => isNative && directions.hasApp(app);
  const hasGoogleMaps = await hasApp('googlemaps');
  const hasAppleMaps = await hasApp('applemaps');
  const hasCitymapper = await hasApp('citymapper');

  const target = address || ([latitude, longitude] as const);
  /** When the app was removed after the sheet opened, the device asks for another one. */
  const navigate = async (app: MapsApp): Promise<void> =>
    directions.navigate(target, (await directions.hasApp(app)) ? app : undefined);
  const open = (app: MapsApp, page: string): unknown => (isNative ? navigate(app) : openLink(page));
  const place = new URLSearchParams({
    endname: name ?? '',
    ...(address ? { endaddress: address } : { endcoord: String(target) }),
  });
  const googleMaps = `https://maps.google.com/maps?saddr=My+Location&daddr=${encodeURIComponent(String(target))}`;
  // This app expects spaces as "%20".
  const citymapper = `https://citymapper.com/directions?${String(place).replaceAll('+', '%20')}`;

  return new Promise((resolve, reject) => {
    const option = (text: string, choice: DirectionsChoice, isVisible: boolean, act: () => unknown) => ({
      text: translateKey(text),
      isVisible: () => isVisible,
      handler: () => {
        act();
        resolve(choice);
      },
    });
    const options = [
      option('USEAPPLEMAPS', 'applemaps', isIOSDevice() && hasAppleMaps, () => navigate('applemaps')),
      option('USEGOOGLEMAPS', 'googlemaps', !isNative || hasGoogleMaps, () => open('googlemaps', googleMaps)),
      option('USECITYMAPPER', 'citymapper', !isNative || hasCitymapper, () => open('citymapper', citymapper)),
      option('COPYADDRESS', 'copyaddress', true, () => copyTextToClipboard(address ?? '')),
    ];
    // On the desktop a menu replaces the sheet. It does not report when it closes.
    openActionSheet(options, '', {}, hostElement, event).then((closed) => closed && resolve(undefined), reject);
  });
}
