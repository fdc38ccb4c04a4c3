/** The one door to camera, library, webcams and microphone, for fields as for the chat. */
import { nativeBridge, type PictureOptions } from '@core/platform/native-bridge';
import { isAndroidDevice, isDeviceModel, isNativeShell, isWebHost } from '../helpers/device';
import { readSession } from '../helpers/host-bridge';
import type { DismissDetail } from './overlay';
import { presentInTurn, presentModal } from './presenters';

/** What users may set about their photos; nothing is set until they do. */
export interface PhotoSettings {
  photoMaxWidth?: number;
  enableLowPerformanceCamera?: boolean;
  isLowEndDevice?: boolean;
  /** Photos are not kept in the device's album. */
  deletePhotos?: boolean;
  disablePhotoOrientationAutoFix?: boolean;
}
export const photoSettings = (): PhotoSettings => readSession<{ user?: PhotoSettings }>()?.user ?? {};

const WIDTH = 2048;
/** For devices that cannot work on large photos. */
const SMALL_WIDTH = 1280;
const SMALL_DEVICES = ['MC40N0', 'ET1', 'SM-T580', 'SM-A310F', 'SM-A510F', 'SM-J320FN'];

/** The longest side of a photo, in pixels. */
export function getPhotoMaxWidth(isImageRecognition = false, maxWidth?: number): number {
  const { photoMaxWidth = 0 } = photoSettings();
  if (photoMaxWidth > 0) return photoMaxWidth;
  if (isNativeShell() && isDeviceModel(...SMALL_DEVICES)) return SMALL_WIDTH;
  return isImageRecognition ? WIDTH : maxWidth || WIDTH;
}

export interface CameraRequest extends Omit<PictureOptions, 'maxSize'> {
  isImageRecognition?: boolean;
  maxWidth?: number;
}

/** The address of what was taken or chosen; nothing when the user gave up. Fails when the device refuses. */
export function getCameraPicture({ isImageRecognition, maxWidth, ...options }: CameraRequest): Promise<string | undefined> {
  return nativeBridge().camera.picture({ ...options, maxSize: getPhotoMaxWidth(isImageRecognition, maxWidth) });
}

/** Several pictures of the library, by their addresses. */
export function pickLibraryImages(
  count = 15,
  usesQuality = isAndroidDevice(),
  quality = 100,
  maxSize = getPhotoMaxWidth(),
): Promise<string[]> {
  return nativeBridge().camera.pickImages(count, { quality: usesQuality ? quality : 100, maxSize });
}

export interface Webcam {
  _id: string;
  /** Empty until the user has allowed the camera. */
  deviceId: string;
  label: string;
  kind: 'videoinput';
}

/** Nothing when the browser has no access to cameras at all. */
export async function listWebcams(): Promise<Webcam[] | undefined> {
  const devices = await navigator.mediaDevices?.enumerateDevices?.();
  return devices
    ?.filter(({ kind }) => kind === 'videoinput')
    .map(({ deviceId, label }, index) => ({
      _id: deviceId,
      deviceId,
      label: label || `webcam ${index}`,
      kind: 'videoinput',
    }));
}

/** Records a sound; `data` is its address, and missing when it was not kept. `duration` ends the recording, in seconds. */
export function openAudioRecorder(duration?: number): Promise<DismissDetail<string>> {
  return presentInTurn(() =>
    presentModal<string>(
      'zux-audio-recorder-dialog',
      { height: 'medium', duration },
      null,
      'slideYEnterAnimation',
      'slideYLeaveAnimation',
      isWebHost(),
    ),
  );
}
