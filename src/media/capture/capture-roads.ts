/** The ways by which photos, videos and sounds come into a field. All of them end in `bring`. */
import { isCodeMissing } from '@core/platform/missing-code';
import { nativeBridge } from '@core/platform/native-bridge';
import { chooseFiles } from '@core/platform/choose-files';
import { isAndroidDevice, isNativeShell, isWebHost } from '@helpers/device';
import { isGifUrl, isImageFile, mediaKindOf } from '@helpers/file-types';
import { base64ToBlob, copyLocalFile, readFileAs } from '@helpers/files';
import { sendHostRequest } from '@helpers/host-bridge';
import { asDrawable, damageText, isDamage } from '@helpers/phone-photos';
import { resizeImageFile } from '@helpers/resize-image';
import { translateKey } from '@helpers/texts';
import {
  type Webcam,
  getCameraPicture,
  getPhotoMaxWidth,
  openAudioRecorder,
  photoSettings,
  pickLibraryImages,
} from '@design-system/foundation/overlays/device-media';
import { presentInTurn, presentModal } from '@design-system/foundation/overlays/presenters';
import type { ImportKind } from './capture-sources';
import { endCapture, noteCapture } from './open-capture';
import type { CaptureItem, NewPhoto } from './photo-answer';
import { tell } from './tell';
import type { ZuxFormCapture } from './zux-form-capture';

const ALBUM = 'ZUVEXA';
const ACCEPTED = { photo: 'image/*', video: 'video/*', audio: 'audio/*' };
/** The property that contains the address in the answer of each import dialog. */
const ADDRESS: Record<ImportKind, string> = {
  'file-uploader': 'value',
  gif: 'embed_url',
  unsplash: 'value',
  'user-images': '_downloadURL',
};

export class CaptureRoads {
  /** Resolves when the photo that is being taken or chosen is in the field. */
  underWay = Promise.resolve();

  constructor(private readonly field: ZuxFormCapture) {}

  /** Takes a photo, video or sound with the camera or microphone of the device, or with a webcam. */
  capture(index?: number, webcam?: Webcam): Promise<void> {
    const { type } = this.field;
    if (webcam) return this.follow(index, () => this.captureFromWebcam(webcam));
    if (type === 'audio') return this.follow(index, () => this.captureAudio());
    return this.follow(index, () => this.capturePhoto(index), 'CAMERAREFUSED');
  }

  /** Lets the user choose from the library of the device or, in a browser, from its files. */
  upload(index?: number): Promise<void> {
    const { type, multiple } = this.field;
    const isMore = multiple && index === undefined;
    return this.follow(
      index,
      async () => {
        const room = isMore ? this.field.room : 1;
        let items: (CaptureItem | undefined)[];
        if (!isNativeShell()) items = (await chooseFiles(ACCEPTED[type], { multiple: room > 1 })).slice(0, room);
        else if (type === 'photo' && isMore) {
          const most = Number.isFinite(room) ? room : undefined;
          items = await pickLibraryImages(most, undefined, this.quality, this.maxSize);
        } else items = [await this.picture('library')];
        if (!items.some(Boolean)) void tell('NOTHINGCHOSEN', { icon: 'photo-library' });
        return items;
      },
      'LIBRARYREFUSED',
    );
  }

  /** Opens a dialog of the application for stored files, GIFs or stock photos. */
  importExternal(kind: ImportKind, index?: number): Promise<void> {
    const { field } = this;
    const { type, multiple, max = 0, preventUpload } = field;
    const isMore = Boolean(multiple) && index === undefined;
    const most = multiple ? (max > 0 ? field.room : 0) : 1;
    const acceptMode =
      type === 'photo' ? [field.allowGif && 'gif', field.allowUnsplash && 'unsplash', 'image'].filter(Boolean) : [type];
    const params = {
      multiple: isMore,
      acceptMode,
      preventUpload,
      origin: 'attachment',
      ...(most && { initialMaxSelectionNumber: most }),
    };
    return this.follow(index, async () => {
      const answer = await sendHostRequest<{ data?: unknown } | null>({ type: kind, params });
      // The application has no such dialog, so the browser's own is used.
      if (answer === undefined && kind === 'file-uploader') {
        return (await chooseFiles(ACCEPTED[type], { multiple: isMore })).slice(0, isMore ? field.room : 1);
      }
      const entries = answer?.data ? [answer.data].flat() : [];
      return entries
        .map((entry) => (entry as Record<string, CaptureItem>)[ADDRESS[kind]] ?? (entry as CaptureItem))
        .slice(0, isMore ? field.room : 1);
    });
  }

  /** Puts photos, videos or sounds into the field. Also called for those that were left when the app was ended. */
  async bring(items: readonly (CaptureItem | undefined)[], index?: number): Promise<boolean> {
    const taken = items.filter((item): item is CaptureItem => Boolean(item));
    if (!taken.length) return false;
    const stored: CaptureItem[] = [];
    const damaged: string[] = [];
    for (const item of taken) {
      try {
        stored.push(await this.store(item));
      } catch (error) {
        if (!isDamage(error) || !(item instanceof File)) throw error;
        damaged.push(item.name);
      }
    }
    if (damaged.length) void tell(damageText(damaged), { icon: 'warning', color: 'danger', duration: 10_000 });
    if (this.field.place) void noteCapture({ ...this.field.place, index }, stored);
    const ready: NewPhoto[] = [];
    for (const item of stored) {
      const photo = await this.prepare(item, index);
      if (photo) ready.push(photo);
    }
    const { expected, thumbnails } = this.field;
    if (expected && ready[0]?.item === stored[0]) thumbnails.adopt(stored[0], expected.picture);
    this.field.expected = undefined;
    const isTaken = ready.length > 0 && (await this.field.take(ready, index));
    // Whether the photos are in the answer or were refused, they must not come back with the next start.
    void endCapture();
    return isTaken;
  }

  private async follow(...road: Parameters<CaptureRoads['go']>): Promise<void> {
    if (!this.field.showImageLoader) this.underWay = this.go(...road);
    return this.underWay;
  }

  private async go(
    index: number | undefined,
    take: () => Promise<readonly (CaptureItem | undefined)[]>,
    refusal = 'CAPTUREFAILED',
  ): Promise<void> {
    const { field } = this;
    field.showImageLoader = true;
    // Both begin at once: Safari opens a file dialog only while the tap is still handled.
    const noted = field.place && noteCapture({ ...field.place, index });
    try {
      const [items] = await Promise.all([take(), noted]);
      await this.bring(items, index);
    } catch (error) {
      if (isCodeMissing(error)) return void document.dispatchEvent(new Event('codeMissing'));
      void tell(refusal, { icon: 'warning', color: 'danger' });
    } finally {
      field.showImageLoader = false;
      field.expected = undefined;
      void endCapture();
    }
  }

  private get quality(): number {
    return this.field.isImageRecognition ? 100 : 70;
  }
  private get maxSize(): number {
    return getPhotoMaxWidth(this.field.isImageRecognition, this.field.maxWidth);
  }

  private picture(source: 'camera' | 'library', index?: number): Promise<string | undefined> {
    const { type, isImageRecognition, maxWidth } = this.field;
    const kind = type === 'video' ? 'video' : 'picture';
    const onSeen = (picture: string): void => void (this.field.expected = { picture, index });
    return getCameraPicture({ source, kind, quality: this.quality, isImageRecognition, maxWidth, onSeen });
  }

  private async capturePhoto(index?: number): Promise<(string | undefined)[]> {
    const { field } = this;
    const { enableLowPerformanceCamera, isLowEndDevice } = photoSettings();
    const isStitch = Boolean(field.algorithm?.stitch);
    if (field.type === 'video' || !(isStitch || (enableLowPerformanceCamera ?? isLowEndDevice))) {
      return [await this.picture('camera', index)];
    }
    const before = field.photos.at(index === undefined ? -1 : index - 1)?.item;
    const answer = await presentInTurn(() =>
      presentModal<string | string[]>(
        'zux-camera-preview-dialog',
        {
          imageData: isStitch && index !== 0 ? before : undefined,
          quality: this.quality,
          isImageRecognition: isStitch && field.isImageRecognition,
          maxWidth: field.maxWidth,
          max: isStitch && index === undefined ? field.room : 1,
          regularMode: !isStitch,
          keep: (photos: readonly string[]) => field.place && noteCapture({ ...field.place, index }, photos),
        },
        'camera-preview-visible transparent',
        'slideYEnterAnimation',
        'slideYLeaveAnimation',
      ),
    );
    return [answer.data].flat();
  }

  private async captureAudio(): Promise<(CaptureItem | undefined)[]> {
    return [(await openAudioRecorder(this.field.duration)).data];
  }

  private async captureFromWebcam(device: Webcam): Promise<(string | undefined)[]> {
    const answer = await presentInTurn(() =>
      presentModal<string>(
        'zux-form-capture-webcam-dialog',
        { device },
        isWebHost(this.field) ? null : 'fullscreen',
        'fadeEnterAnimation',
        'fadeLeaveAnimation',
        true,
      ),
    );
    return [answer.data];
  }

  /** The photo in the form in which the answer contains it. Files that the system may delete are copied. */
  private async store(item: CaptureItem): Promise<CaptureItem> {
    if (typeof item !== 'string') return this.storeFile(item);
    if (/^(data|blob|https?):/.test(item)) return item;
    const path = item.startsWith('file://') ? item : `file://${item}`;
    if (isAndroidDevice() && !/tmp|cache/.test(path)) return path;
    return copyLocalFile(path, Boolean(photoSettings().disablePhotoOrientationAutoFix));
  }

  /** Pictures are stored as text within the answer, so large photos are made smaller. */
  private async storeFile(given: File): Promise<CaptureItem> {
    if (mediaKindOf(given) !== 'image') return given;
    const file = await asDrawable(given);
    if (file.type !== 'image/jpeg') return readFileAs(file);
    const small = await resizeImageFile(file, this.maxSize, this.maxSize).catch(() => file);
    return readFileAs(small.size < file.size ? small : file);
  }

  /** Lets the user crop the photo or choose its tags, where the question requires that. */
  private async prepare(item: CaptureItem, index?: number): Promise<NewPhoto | undefined> {
    const { field } = this;
    const isPhoto = field.type === 'photo';
    const cropped = field.crop && isPhoto && isImageFile(item) && !isGifUrl(item as string) ? await this.crop(item) : item;
    if (!cropped) {
      void this.saveToAlbum(item);
      return undefined;
    }
    if (!isPhoto || !field.tags.length) return { item: cropped };
    const tags = await field.askTags(cropped);
    if (tags?.length) return { item: cropped, tags };
    // The photo is not part of the answer, but the user can still choose a tag for it.
    void tell('PHOTOWITHOUTTAG', {
      icon: 'tag',
      duration: 10_000,
      button: { text: 'CHOOSETAG', handler: () => void this.bring([cropped], index) },
    });
    void this.saveToAlbum(cropped);
    return undefined;
  }

  async crop(item: CaptureItem): Promise<CaptureItem | undefined> {
    const { crop, maxWidth, maxHeight } = this.field;
    const file = typeof item === 'string' && item.startsWith('data:') ? base64ToBlob(item) : item;
    const props = {
      heading: translateKey('RESIZE'),
      file,
      crop,
      imageWidth: maxWidth,
      imageHeight: maxHeight,
      upload: true,
      maintainQuality: true,
    };
    const answer = await presentInTurn(() =>
      presentModal<File>('zux-image-cropper-dialog', props, 'fullscreen', 'scaleEnterAnimation', 'fadeLeaveAnimation'),
    );
    const { data } = answer;
    if (!data) return undefined;
    return isNativeShell() && typeof item === 'string' && item.startsWith('file:')
      ? nativeBridge().files.write(item.replace(/(\.\w+)?$/, `-${Date.now()}$1`), data)
      : readFileAs(data);
  }

  /** Photos that don't get into the answer are kept in the device's album, unless the user wants none there. */
  async saveToAlbum(item: CaptureItem): Promise<void> {
    if (!isNativeShell() || typeof item !== 'string' || !item.startsWith('file:') || photoSettings().deletePhotos) return;
    await nativeBridge()
      .files.saveToAlbum(item, ALBUM)
      .catch(() => undefined);
  }
}
