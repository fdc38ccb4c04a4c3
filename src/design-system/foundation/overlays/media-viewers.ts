/** Opens the tools of the camera, and pictures over the whole screen. All promises resolve with undefined when the user leaves. */
import { nativeBridge } from '@core/platform/native-bridge';
import { isNativeShell, isWebHost } from '@helpers/device';
import { readSession } from '@helpers/host-bridge';
import { type DismissDetail, setMembers } from './overlay';
import { dismissTopModal, presentModal } from './presenters';

export interface ViewerAnimations {
  enterAnimation?: string;
  leaveAnimation?: string;
}

/** In seconds; short, as people wait for what happens with the scanned code. */
const SCANNER_LEAVES = 0.1;

/** Whether the camera, or another device, can be opened. It is closed again at once. */
export async function probeUserMedia(constraints: MediaStreamConstraints = { video: true }): Promise<boolean> {
  try {
    // Browsers offer no devices to pages without HTTPS.
    const devices = navigator.mediaDevices as MediaDevices | undefined;
    const stream = await devices?.getUserMedia(constraints);
    for (const track of stream?.getTracks() ?? []) track.stop();
    return Boolean(stream);
  } catch {
    return false;
  }
}

/** Resolves with the text of the code. `isDevice` opens the scanner within the phone preview. */
export async function scanBarcode(isDevice?: boolean): Promise<string | undefined> {
  const hasScandit = Boolean(readSession<{ hasScandit?: boolean }>()?.hasScandit);
  if (isNativeShell() && !hasScandit) {
    const { scanner } = nativeBridge();
    const code = await scanner.scan({ showFlipCameraButton: true, showTorchButton: true }).catch(() => undefined);
    return code?.text;
  }
  return openScanner({ mainMode: 'default', hasScandit }, isDevice);
}

/** Scans a printed date, and resolves with it as an ISO text. */
export const scanText = (): Promise<string | undefined> => openScanner({ mainMode: 'ocr', hasScandit: true });

/** Scans the printed price of a product, and resolves with it as it is printed. */
export const scanPrice = (product: object): Promise<string | undefined> =>
  openScanner({ mainMode: 'ocr', hasScandit: true, priceCheckMode: true, manualOCR: true, heading: 'SCANPRICE', product });

async function openScanner(props: object, isDevice?: boolean): Promise<string | undefined> {
  const dialog = document.createElement('zux-form-barcode-dialog');
  setMembers(dialog, props);
  const close = (event: Event): void => void dismissTopModal((event as CustomEvent<string>).detail, dialog);
  dialog.addEventListener('scannedSuccess', close, { once: true });
  // prettier-ignore
  const outcome = await presentModal<string>(
    dialog, null, 'transparent', 'slideYEnterAnimation', 'slideYLeaveAnimation', false, true, null, undefined, undefined,
    undefined, undefined, SCANNER_LEAVES, undefined, undefined, isDevice,
  );
  return outcome?.data;
}

/** Resolves with the drawings and notes, if the user saved any. */
export async function openPhotoEditor<Result = unknown>(
  props: object,
  animations: ViewerAnimations = {},
): Promise<Result | undefined> {
  const editor = document.createElement('zux-photo-editor');
  setMembers(editor, props);
  const { enterAnimation, leaveAnimation } = animations;
  const outcome = await presentModal<Result>(editor, null, 'hidden-overflow ', enterAnimation, leaveAnimation, true);
  return outcome?.data;
}

export type VideoPlayerType = 'videojs' | 'youtube' | 'vimeo' | 'dailymotion';

export interface VideoModalOptions {
  /** The player fills the modal or viewer in which it stands. */
  modalMode?: boolean;
  disableHeader?: boolean;
  /** The text key of the title. */
  header?: string;
  /** The modal only offers to send the document. */
  showSendOnly?: boolean;
  document?: unknown;
  closeModalOnEnd?: boolean;
  /** The room for the player is divided by this: 2 means half of it. */
  baseRatio?: number;
}

/** Plays a video over the whole screen. `data` is the second at which it was stopped, or 0 when it played to its end. */
export async function presentVideoModal(
  type: VideoPlayerType,
  parameters: { source?: string; startTime?: number; subtitles?: unknown; extension?: string; poster?: string },
  modalOptions: VideoModalOptions = {},
): Promise<DismissDetail<number> | null> {
  const player = document.createElement('zux-videoplayer-core');
  setMembers(player, {
    type,
    videoPlayerCoreParameters: { controls: true, ...parameters },
    modalOptions: { ...modalOptions, modalMode: true },
  });
  return presentModal<number>(player, null, 'fullscreen hidden-overflow', 'fadeEnterAnimation', 'fadeLeaveAnimation', true);
}

export interface SlidesMediaProps {
  items: { value?: unknown; title?: string; annotations?: unknown; drawings?: unknown }[];
  currentSlideIndex?: number;
  isReadonly?: boolean;
  allowOrientation?: boolean;
  secondaryActions?: unknown;
  showBottomContainer?: boolean;
}

/** Shows pictures and other media over the whole screen, one after the other. */
export async function openSlidesMedia<Result = unknown>(
  props: SlidesMediaProps,
  { enterAnimation, leaveAnimation, cssClass = '' }: ViewerAnimations & { cssClass?: string | string[] } = {},
): Promise<Result | undefined> {
  const viewer = document.createElement('zux-slides-media');
  setMembers(viewer, props);
  // prettier-ignore
  const outcome = await presentModal<Result>(
    viewer, null, `${[cssClass].flat().join(' ')} hidden-overflow`, enterAnimation, leaveAnimation, true, true, null, undefined,
    undefined, undefined, undefined, undefined, isWebHost(),
  );
  return outcome?.data;
}
