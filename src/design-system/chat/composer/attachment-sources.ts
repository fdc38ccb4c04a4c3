/** The ways by which pictures, videos, sounds and documents come into the composer. All of them end in `take`. */
import { chooseFiles } from '@core/platform/choose-files';
import { loadElement } from '../../element-registry';
import { ChatMessageType, mediaTypeFromUrl } from '@helpers/chat-media';
import { isNativeShell, isWebHost } from '@helpers/device';
import { type FileReference, isImageFile } from '@helpers/file-types';
import { readFileAs } from '@helpers/files';
import { sendHostRequest } from '@helpers/host-bridge';
import { getImageSize } from '@helpers/image-size';
import { allDrawable, damageText, isDrawn, isPhonePhoto } from '@helpers/phone-photos';
import { translateKey } from '@helpers/texts';
import { modalAnimations } from '@helpers/modal-animation';
import { getCameraPicture, listWebcams, openAudioRecorder, pickLibraryImages } from '../../foundation/overlays/device-media';
import { openPhotoEditor, probeUserMedia } from '../../foundation/overlays/media-viewers';
import { openActionSheet, presentInTurn, presentModal, presentToast, showConfirm } from '../../foundation/overlays/presenters';
import type { ZuxElement } from '../../foundation/zux-element';
import type { AttachmentWay } from './attachment-menu';
import {
  type InputBarAdvancedOptions,
  type InputBarInputType,
  type MediaInputDetail,
  type MediaPayload,
  type SecondaryActionSettings,
  maximumOf,
} from './composer-settings';

type AcceptMode = 'image' | 'gif' | 'unsplash' | 'video';

export interface Composer extends ZuxElement {
  secondaryActionSettings: SecondaryActionSettings;
  advancedOptions?: InputBarAdvancedOptions;
  /** The icon beside which menus open. */
  readonly captureIcon: HTMLElement | null;
  onToggleBottomDialog(): Promise<void>;
}

/**
 * One request for files. Without `type`, `typeOf` works it out from the files themselves. A
 * `maximum` above 1 also lets the user pick several at once, and `isFinal` keeps the photo editor
 * closed.
 */
interface Picking {
  type?: ChatMessageType;
  modes: AcceptMode[];
  maximum: number;
  isFinal?: boolean;
}

interface StoredFile extends Record<string, unknown> {
  _downloadURL?: string;
  mediaDimension?: { width: number; height: number };
}

const QUALITY = 70;
const BEFORE_MENU = 200;
const DOCUMENT_FIELDS = ['_id', 'size', 'boxId', 'mimeType', '_filename', '_downloadURL'];

/**
 * Holds no state but the composer, whose settings are read anew at each use. The ways first get
 * hold of a file, by the device, the host page or the browser, and `take` then emits `mediaInput`.
 * Whoever gives up a choice ends the way before `take`, so the page hears no `mediaInput`. The gif
 * way differs: it just toggles the bottom dialog.
 */
export class AttachmentSources {
  constructor(private readonly composer: Composer) {}

  /** Starts what the user has chosen in the menu. */
  async follow(way: AttachmentWay): Promise<void> {
    // Each way is wrapped in a function, so that building the table starts none of them.
    const ways: Record<AttachmentWay, () => Promise<unknown>> = {
      photo: () => this.capturePicture(),
      video: () => this.captureVideo('camera'),
      gallery: () => this.importFromLibrary(),
      document: () => this.pickDocument(),
      audio: () => this.recordSound(),
      gif: () => this.composer.onToggleBottomDialog(),
    };
    await ways[way]();
  }

  /** Starts what an icon beside the text stands for. */
  async followIcon(input: InputBarInputType): Promise<void> {
    const { allowInputSettings = {} } = this.settings;
    // `captureOnly` matters for documents, the gallery and videos alone. Gif, audio and camera
    // return before it is looked at, and "emoji" does nothing without it or with it.
    const isDirect = allowInputSettings[input]?.captureOnly === true;
    if (input === 'gif' || input === 'audio') return this.follow(input);
    if (input === 'camera') return this.follow('photo');
    if (!isDirect) return input === 'document' || input === 'gallery' || input === 'video' ? this.follow(input) : undefined;
    const maximum = maximumOf(this.settings, input);
    // Empty `modes` mark a document: `chooseLocally` then asks for no kind of file and leaves out
    // its checks for pictures.
    if (input === 'document') await this.chooseLocally({ type: ChatMessageType.document, modes: [], maximum, isFinal: true });
    if (input === 'gallery')
      await this.pickFiles({ type: ChatMessageType.photo, modes: ['unsplash', 'gif', 'image'], maximum, isFinal: true });
    if (input === 'video') await this.pickFiles({ type: ChatMessageType.video, modes: ['video'], maximum, isFinal: true });
  }

  async importFromLibrary(): Promise<void> {
    // Emitted before the paths part, so the page hears it on phones and on the web alike, even if
    // nothing is chosen afterwards.
    this.composer.emit('browseLibrary', true);
    if (isNativeShell()) return this.importFromDevice();
    const hasVideo = this.settings.allowInput?.video === true;
    const modes: AcceptMode[] = ['image', 'gif', 'unsplash', ...(hasVideo ? (['video'] as const) : [])];
    // With videos among the choices the limit of the gallery no longer fits, so the general one
    // counts. With a gallery `maxSize` of 5 and a `maxMediaLimit` of 10, up to 10 files can be
    // chosen with videos and 5 without.
    await this.pickFiles({ modes, maximum: maximumOf(this.settings, hasVideo ? undefined : 'gallery') });
  }

  private get settings(): SecondaryActionSettings {
    return this.composer.secondaryActionSettings;
  }
  private get options(): InputBarAdvancedOptions {
    return this.composer.advancedOptions ?? {};
  }

  private async capturePicture(): Promise<void> {
    if (isNativeShell()) {
      const picture = await getCameraPicture({ source: 'camera', kind: 'picture', quality: QUALITY });
      if (picture) await this.take(picture, ChatMessageType.photo);
      return;
    }
    if (this.options.showCaptureOption) return this.importFromLibrary();
    const isAllowed = await probeUserMedia();
    // A list that can't be read becomes undefined and ends the method below just as an empty list
    // does.
    const cameras = await listWebcams().catch(() => undefined);
    if (!isAllowed) await showConfirm(translateKey('WEBCAM'), [translateKey('ZUVEXAOK')], translateKey('NOCAMERAACCESS'));
    if (!cameras?.length) return;
    const { data } = await presentInTurn(() =>
      presentModal<string>(
        'zux-form-capture-webcam-dialog',
        {},
        isWebHost(this.composer) ? null : 'fullscreen',
        'slideXEnterAnimation',
        'slideXLeaveAnimation',
        true,
      ),
    );
    if (data) await this.take(data, ChatMessageType.photo);
  }

  private async captureVideo(source: 'camera' | 'library'): Promise<void> {
    // Outside the native shell `source` plays no part: the file dialog is opened with its camera
    // flag set, for a single video.
    if (!isNativeShell()) return this.chooseLocally({ type: ChatMessageType.video, modes: ['video'], maximum: 1 }, true);
    const video = await getCameraPicture({ source, kind: 'video', quality: QUALITY });
    if (video) await this.take(video, ChatMessageType.video, true, true);
  }

  private async recordSound(): Promise<void> {
    const { data } = await openAudioRecorder(this.options.duration ?? 60);
    if (data) await this.take(data, ChatMessageType.audio);
  }

  /** The library of a phone gives either pictures or a video. */
  private async importFromDevice(): Promise<void> {
    // `mediaLoading` stays true from before the menu until the chosen import has ended, including
    // the time a user spends in the photo editor.
    const { composer } = this;
    composer.emit('mediaLoading', true);
    await new Promise((resolve) => setTimeout(resolve, BEFORE_MENU));
    let start: (() => Promise<void>) | undefined;
    const offer = (kind: string, icon: string, way: () => Promise<void>) => ({
      text: `${translateKey('IMPORT')} ${translateKey(kind)}`,
      icon,
      // The handler merely notes the way. It is started after the wait for the menu is over; if
      // nothing was chosen, `start` is still undefined and no import runs.
      handler: () => void (start = way),
    });
    const buttons = [
      offer('PHOTO', 'photo-library', () => this.importPictures()),
      offer('VIDEO', 'videocamera', () => this.captureVideo('library')),
    ];
    await openActionSheet(buttons, '', {}, composer.captureIcon, null, 'above');
    await start?.();
    composer.emit('mediaLoading', false);
  }

  private async importPictures(): Promise<void> {
    const paths = await pickLibraryImages(maximumOf(this.settings), true, QUALITY);
    for (const path of paths) {
      const address = /^\w+:/.test(path) ? path : `file://${path}`;
      // A single path is taken for a photo without a look at its address. Several are judged one
      // by one, and they skip the photo editor, which would otherwise open once for each.
      const type = paths.length === 1 ? ChatMessageType.photo : mediaTypeFromUrl(address);
      await this.take(address, type, true, paths.length > 1);
    }
  }

  private async pickFiles(picking: Picking): Promise<void> {
    // The uploader belongs to the host page. Elsewhere the files come from the device and still
    // need an upload, while those from the uploader are stored already and go to `take` with
    // `requireUpload` false.
    if (!isWebHost(this.composer)) return this.chooseLocally(picking);
    const { type, modes: acceptMode, maximum, isFinal } = picking;
    const { origin = 'all', groupImport } = this.options;
    const params = { acceptMode, initialMaxSelectionNumber: maximum, multiple: maximum > 1, origin };
    const answer = await sendHostRequest<{ data?: StoredFile[] } | null>({ type: 'file-uploader', params });
    // Brings every answer to a list: null or missing data gives an empty one, a list stays as it
    // is, and a lone file would become a list of one.
    const files = [answer?.data ?? []].flat();
    if (!files.length) return;
    // A group has one type for all, that of its first file when the request names none. A group of
    // a single photo can still reach the editor, since `take` unwraps it.
    if (groupImport) return this.take(files, type ?? typeOf(files[0]), false);
    for (const file of files) {
      const kind = type ?? typeOf(file);
      await this.take(file, kind, false, isFinal || files.length > 1 || !isImageFile(file as FileReference));
    }
  }

  /** Lets the user choose files in the dialog of the browser or device. */
  private async chooseLocally({ type, modes, maximum, isFinal }: Picking, fromCamera = false): Promise<void> {
    const kinds = [...new Set(modes.map((mode) => (mode === 'video' ? 'video/*' : 'image/*')))];
    // `multiple` tells the dialog no number, so the cut afterwards keeps the limit: of 7 chosen
    // files with a maximum of 5, the first 5 stay.
    const chosen = (await chooseFiles(kinds.join(','), { multiple: maximum > 1, fromCamera })).slice(0, maximum);
    const isMedia = modes.length > 0;
    const files = isMedia ? await allDrawable(chosen, (names) => tellDamage(names)) : chosen;
    if (!files.length) return;
    const { useImageFile, groupImport } = this.options;
    // Pictures are read into strings unless the page wants files; everything else stays a file.
    // `Promise.all` keeps the order, and the loop below relies on it when it pairs `payloads[at]`
    // with `files[at]`.
    const read = (file: File): File | Promise<string> => (isImageFile(file) && !useImageFile ? readFileAs(file) : file);
    const payloads = await Promise.all(files.map(read));
    if (groupImport) return this.take(payloads, type ?? typeOf(files[0]), true, true);
    // One after the other, so that two photo editors are never open at once and the page gets the
    // files in the order of the choice.
    for (const [at, payload] of payloads.entries()) {
      // People can't draw on a picture that this browser can't show.
      const isUnseen = isMedia && isPhonePhoto(files[at]) && !(await isDrawn(files[at]));
      await this.take(payload, type ?? typeOf(files[at]), true, isFinal || isUnseen);
    }
  }

  private async pickDocument(): Promise<void> {
    const answer = await sendHostRequest<Record<string, unknown> | null>({
      type: 'show-document',
      params: { selectionMode: true },
    });
    // The document may come inside `data` or as the answer itself.
    const document = (answer?.['data'] ?? answer) as Record<string, unknown> | null | undefined;
    if (!document || !Object.keys(document).length) return;
    const known = DOCUMENT_FIELDS.filter((field) => document[field] !== undefined);
    // Keeps the listed fields that have a value, so `{ _id: 'a', size: 3, note: 'x' }` becomes `{
    // _id: 'a', size: 3 }`. If none of them is there, the document goes on whole.
    const payload = known.length ? Object.fromEntries(known.map((field) => [field, document[field]])) : document;
    await this.take(payload, ChatMessageType.document, false);
  }

  /** Lets the user draw on a photo where that is wanted, then hands the files to the page. */
  private async take(
    given: MediaPayload | MediaPayload[],
    type: ChatMessageType,
    requireUpload = true,
    isFinal = false,
  ): Promise<void> {
    const isGroup = Array.isArray(given);
    // The one file that can be drawn on or measured. A list of one is unwrapped; with several it
    // is undefined, which also makes `source` undefined and so rules out the editor below.
    const single = isGroup && given.length > 1 ? undefined : [given].flat()[0];
    const source = sourceOf(single);
    const isPhoto = type === ChatMessageType.photo;
    const send = (annotationData?: unknown, dimensionData?: MediaInputDetail['options']['dimensionData']): void => {
      // Photos are handed over as their address or file, not as the stored record, and a group
      // stays a list even with one photo. Videos, sounds and documents go on unchanged, so a
      // stored video keeps its whole record.
      const payload = isPhoto && source ? (isGroup ? [source] : source) : isPhoto && isGroup ? given.map(sourceOf) : given;
      const options = { requireUpload, annotationData, dimensionData };
      this.composer.emit('mediaInput', { type, payload, options } as MediaInputDetail);
    };
    let size = type === ChatMessageType.document ? undefined : (single as StoredFile | undefined)?.mediaDimension;
    // A stored photo is measured from its address, and the result replaces the size in its record.
    // Other types keep the recorded size, if there is one; documents get none.
    if (isPhoto && !requireUpload && typeof source === 'string') size = await getImageSize(source);
    if (!(this.options.allowAnnotation && isPhoto && !isFinal && source)) return send(undefined, size);
    // Without a network the photo editor may be missing: the photo is sent as it is.
    if (!(await loadElement('zux-photo-editor'))) return send(undefined, size);
    // The editor needs an address. Strings serve as they are, while a file, as with
    // `useImageFile`, first gets an object URL.
    const src = typeof source === 'string' ? source : URL.createObjectURL(source as File);
    const notes = await openPhotoEditor(
      { src, isReadonly: false, showSaveInitial: true, submitButton: { text: 'ZUVEXASEND' } },
      modalAnimations('Y'),
    );
    // Closing the editor without a result sends nothing at all, not even the plain photo.
    if (notes) send(notes, size);
  }
}

const tellDamage = (names: string[]): Promise<unknown> =>
  presentToast({
    message: damageText(names),
    duration: 10_000,
    icon: 'warning',
    iconColor: 'danger',
    position: 'top',
    closable: true,
  });

/** For a stored file its address, else the file itself. */
const sourceOf = (payload?: MediaPayload): MediaPayload | undefined =>
  (payload as StoredFile | undefined)?._downloadURL ?? payload;

const typeOf = (file: File | StoredFile): ChatMessageType => mediaTypeFromUrl(file as FileReference);
