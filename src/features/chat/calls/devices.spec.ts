/*
 * Checks that the entries of a device list are distinct and labelled, and which camera follows the
 * current one.
 */
import { deviceEntries, nextCamera } from './devices';

const device = (label: string, groupId = label) => ({ deviceId: `id of ${label}`, groupId, label });

describe('The devices of a call', () => {
  it('are named once each', () => {
    const texts = (isAudio: boolean, ...devices: ReturnType<typeof device>[]) =>
      deviceEntries(devices, isAudio).map(({ text }) => text);
    // The second headset shares group `a` and is dropped first, so the unnamed device stands at
    // index 1.
    expect(texts(true, device('Headset', 'a'), device('The same headset', 'a'), device('', 'b'))).toEqual(['Headset', 'MIC 1']);
    expect(texts(false, device('', ''), device('', ''))).toEqual(['WEBCAM 0', 'WEBCAM 1']);
  });

  // Labels match in any case, and an unknown current camera gives index -1, so the first one
  // follows.
  it.each([
    [['Front', 'Wide', 'Back camera'], 'Front', 'Back camera'],
    [['Back 1', 'Back 2', 'FRONT'], 'Back 2', 'FRONT'],
    [['One', 'Two', 'Three'], 'Two', 'Three'],
    [['One', 'Two', 'Three'], 'Three', 'One'],
    [['One', 'Two'], 'Unplugged', 'One'],
    [['Front left', 'Front right'], 'Front left', 'Front right'],
    [['Front'], 'Front', undefined],
  ])('of %j after %s comes %s', (labels, current, next) => {
    expect(
      nextCamera(
        labels.map((label) => device(label)),
        current,
      )?.label,
    ).toBe(next);
  });
});
