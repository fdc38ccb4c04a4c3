import { type MapsApp, nativeBridge } from '@core/platform/native-bridge';
import { isIOSDevice, isNativeShell } from '../helpers/device';
import { openLink } from '../helpers/open-link';
import { translateKey } from '../helpers/texts';
import { copyTextToClipboard, openActionSheet } from './presenters';

export type DirectionsChoice = MapsApp | 'copyaddress';

/**
 * Asks which app leads the way to a place, and opens it there. Resolves with the choice; with nothing when the sheet is
 * closed without one.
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

  /** An app may have gone since the sheet opened; then the device asks which one to take. */
  const navigate = async (app: MapsApp): Promise<void> =>
    directions.navigate([latitude, longitude], (await directions.hasApp(app)) ? app : undefined);
  const open = (app: MapsApp, page: string): unknown => (isNative ? navigate(app) : openLink(page));
  const place = new URLSearchParams({ endcoord: `${latitude},${longitude}`, endname: name ?? '', endaddress: address ?? '' });
  const googleMaps = `https://maps.google.com/maps?saddr=My+Location&daddr=${latitude},${longitude}`;
  // Blanks are "%20" there.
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
    // Where a menu takes the place of the sheet, its end is not told.
    openActionSheet(options, '', {}, hostElement, event).then((closed) => closed && resolve(undefined), reject);
  });
}
