/*
 * Checks which limit wins for the width of photos, what the library picker asks for by default,
 * and how webcams are named. The cases set up a session, the platform and a device model, then
 * call the real functions; the camera bridge and the browser's device list are replaced by spies.
 * That state is shared by the whole page, so it is reset after each case.
 */
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { setDeviceModel } from '@helpers/device';
import { getPhotoMaxWidth, listWebcams, pickLibraryImages } from './device-media';

describe('media of the device', () => {
  afterEach(() => {
    vi.restoreAllMocks();
    // A user left in the page with a width of 800 would override the limits of the following rows.
    document.querySelector('zux-app')?.remove();
    Object.assign(runtime, { native: false });
    setDeviceModel('');
  });

  const signIn = (user: object) =>
    document.body.append(Object.assign(document.createElement('zux-app'), { getSession: () => ({ user }) }));

  // The rows follow the order of the checks, and the first three also carry a limit that must
  // lose: 800 beats 400, 1280 beats the 2048 of recognition, and that 2048 beats 400.
  it.each([
    ['what the user has set', { user: { photoMaxWidth: 800 }, recognition: true, maxWidth: 400 }, 800],
    ['less on weak devices', { model: 'SM-T580', recognition: true }, 1280],
    ['much for recognition', { recognition: true, maxWidth: 400 }, 2048],
    ['what the field asks for', { maxWidth: 400 }, 400],
    ['else the usual width', {}, 2048],
  ])('limits the width of photos to %s', (_, { user = {}, model = '', recognition, maxWidth }: Limits, width) => {
    signIn(user);
    // Weak models count only in the native shell, so without this the second row would give 2048.
    Object.assign(runtime, { native: true });
    setDeviceModel(model);
    expect(getPhotoMaxWidth(recognition, maxWidth)).toBe(width);
  });

  it('asks the library for 15 pictures of the usual width', async () => {
    const pick = vi.spyOn(nativeBridge().camera, 'pickImages').mockResolvedValue([]);
    await pickLibraryImages();
    expect(pick).toHaveBeenCalledWith(15, { quality: 100, maxSize: 2048 });
  });

  it('names webcams that have no name yet by their place', async () => {
    // The microphone stands between the cameras to show that numbering starts after filtering: the
    // second camera is 1, not 2.
    const devices = ['videoinput', 'audioinput', 'videoinput'].map((kind) => ({ kind, deviceId: '', label: '' }));
    vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices as MediaDeviceInfo[]);
    expect((await listWebcams())?.map(({ label }) => label)).toEqual(['webcam 0', 'webcam 1']);
  });
});

interface Limits {
  user?: object;
  model?: string;
  recognition?: boolean;
  maxWidth?: number;
}
