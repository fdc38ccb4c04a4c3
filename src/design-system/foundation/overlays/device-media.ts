/** The only way to the camera, photo library, webcams and microphone, for form fields and the chat alike. */
import { nativeBridge, type PictureOptions } from '@core/platform/native-bridge';
import { isAndroidDevice, isDeviceModel, isNativeShell, isWebHost } from '@helpers/device';
import { readSession } from '@helpers/host-bridge';
import type { DismissDetail } from './overlay';
import { presentInTurn, presentModal } from './presenters';

/** The user's settings for photos; undefined until he has chosen. */
export interface PhotoSettings {
  photoMaxWidth?: number;
  enableLowPerformanceCamera?: boolean;
  isLowEndDevice?: boolean;
  /** Keeps photos out of the device's album. */
  deletePhotos?: boolean;
  disablePhotoOrientationAutoFix?: boolean;
}
export const photoSettings = (): PhotoSettings => readSession<{ user?: PhotoSettings }>()?.user ?? {};

const WIDTH = 2048;
/** For devices that can't work with large photos. */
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

/**
 * Resolves with the address of the photo that was taken or chosen, or with undefined when the user gave up. Rejects when
 * the device refuses.
 */
export function getCameraPicture({ isImageRecognition, maxWidth, ...options }: CameraRequest): Promise<string | undefined> {
  return nativeBridge().camera.picture({ ...options, maxSize: getPhotoMaxWidth(isImageRecognition, maxWidth) });
}

/** Resolves with the addresses of several pictures from the library. */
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
  /** Empty until the user has allowed access to the camera. */
  deviceId: string;
  label: string;
  kind: 'videoinput';
}

/** Undefined when the browser has no access to cameras at all. */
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

/**
 * Records a sound. `data` is its file, on a device the file's address, and missing when the user did not keep it. The recording
 * ends after `duration` seconds.
 */
export function openAudioRecorder(duration?: number): Promise<DismissDetail<File | string>> {
  return presentInTurn(() =>
    presentModal<File | string>(
      'zux-audio-recorder-dialog',
      { height: 'medium', duration },
      null,
      'slideYEnterAnimation',
      'slideYLeaveAnimation',
      isWebHost(),
    ),
  );
}
