/**
 * The field by which people answer with photos, videos or sounds. It stores them and the data that belongs to each, and
 * reports both. The files are uploaded when the form is sent.
 */
import { type PropertyValues, html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import { inTime } from '@core/platform/in-time';
import { nativeBridge } from '@core/platform/native-bridge';
import { hasElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isNativeShell, isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { fixIosAppPath, getFileSize } from '@helpers/files';
import { designSystemPipes } from '@helpers/format';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { type Webcam, listWebcams } from '@design-system/foundation/overlays/device-media';
import { openActionSheet, presentInTurn, presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { renderDetailView, renderReadonly } from './capture-readonly';
import { CaptureRoads } from './capture-roads';
import { type CaptureType, type Source, type SourceSituation, needsMenu, sourcesOf } from './capture-sources';
import { isUnseen, renderEditable } from './capture-tiles';
import { captureStyles } from './capture.styles';
import { type CapturePlace, resumeCapture } from './open-capture';
import { annotatePhoto, showPhoto } from './photo-viewers';
import {
  type CaptureAnswer,
  type CaptureExtraData,
  type CaptureItem,
  type CaptureValue,
  type NewPhoto,
  type Photo,
  type Position,
  changePhoto,
  itemsOf,
  photosOf,
  recogniseIds,
  removePhotos,
  roomFor,
  takePhotos,
  withoutResults,
} from './photo-answer';
import { type KpiKey, type RecognitionResults, readResults, storedRows, withMarkup } from './recognition';
import { RecognitionRun } from './recognition-run';
import { tell } from './tell';
import { Thumbnails } from './thumbnails';

export interface DetailViewOptions {
  extraClass?: string;
  hideAnnotationDot?: boolean;
  showDetailInfoAsOverlay?: boolean;
}

type FormOfMission = HTMLElement & {
  currentData?: Record<string, unknown>;
  session?: { selectedMission?: { _id?: string } | null };
};

const POSITION: PositionOptions = { enableHighAccuracy: true, timeout: 15_000, maximumAge: 30_000 };
/** Milliseconds for which a form that is being sent waits for the places of its photos. */
const PATIENCE = 2000;

/**
 * @fires actionSheetOpened
 * @fires extraDataChanged
 * @fires imageRecognition
 * @fires getGeoloc
 * @fires galleryOpened
 */
@customElement('zux-form-capture')
export class ZuxFormCapture extends ZuxField<CaptureValue> {
  static override styles = [baseStyles, fieldStyles, captureStyles];

  @property() type: CaptureType = 'photo';
  @property({ type: Boolean }) multiple = false;
  /** How many photos are required, and how many are allowed. With `max` 0 there is no limit. */
  @property({ type: Number }) min = 1;
  @property({ type: Number }) max?: number;
  @property({ attribute: false }) extraData?: CaptureExtraData | null = {};
  /** The greatest width of photos, in pixels; also after cropping. */
  @property({ type: Number }) maxWidth?: number;
  @property({ type: Number }) maxHeight?: number;
  /** "square"; with any other value, the user chooses the shape. */
  @property() crop?: string;
  @property({ type: Boolean }) allowLibrary = false;
  @property({ type: Boolean }) allowAnnotate = false;
  @property({ type: Boolean }) allowGif = false;
  @property({ type: Boolean }) allowUnsplash = false;
  @property({ type: Boolean }) allowUserImages = false;
  /** For a picture of a person: small and round in readonly fields. */
  @property({ type: Boolean, reflect: true }) isPortrait = false;
  @property({ type: Boolean }) preventUpload = false;
  /** Stores where each photo was taken. */
  @property({ type: Boolean }) saveGeoloc = false;
  /** Each photo needs at least one of these tags. */
  @property({ attribute: false }) tags: readonly string[] = [];
  @property({ type: Boolean }) isImageRecognition = false;
  @property({ attribute: false }) algorithm?: Pick<ImageRecognitionAlgorithm, 'offline' | 'server' | 'stitch'> | null;
  /** Image recognition starts by itself. */
  @property({ type: Boolean }) isBackgroundProcess = false;
  @property({ attribute: false }) imageRecognitionKpiKeys?: readonly KpiKey[] | null;
  /** How long image recognition may take, in seconds. */
  @property({ type: Number }) progressTime = 600;
  /** The greatest size of all files together, in bytes; with 0 there is no limit. */
  @property({ type: Number }) maximumCaptureSize?: number;
  /** The greatest length of a recording, in seconds. */
  @property({ type: Number }) duration?: number;
  /** In a readonly field, a tap on a photo opens the application's gallery. */
  @property({ type: Boolean }) useGallery = false;
  @property({ type: Boolean }) detailView = false;
  @property({ attribute: false }) detailViewOptions?: DetailViewOptions;
  @property({ type: Boolean }) isPdf = false;
  @property() iconSize = 'medium';
  /** By how many pixels the rows of earlier photos may be higher than their room before they are cut. */
  @property({ type: Number }) overflowOffset = 4;

  @state() showImageLoader = false;
  /** The picture from the camera, shown while the photo is still being stored. */
  @state() expected?: { picture: string; index?: number };
  /** The selected photos, while the user selects some. */
  @state() selected?: ReadonlySet<number>;
  @state() isCut?: boolean;

  readonly thumbnails = new Thumbnails(() => this.requestUpdate());
  readonly layers = new Thumbnails(() => this.requestUpdate(), undefined, true);
  readonly run = new RecognitionRun(this);
  private readonly roads = new CaptureRoads(this);
  /** The ids of photos whose position the application was asked for, by the index in that request. */
  private readonly asked = new Map<number, string>();
  private readonly locating = new Set<Promise<void>>();
  private known: readonly Pick<Photo, 'id' | 'item'>[] = [];

  get answer(): CaptureAnswer {
    const { multiple, value, extraData } = this;
    const items = itemsOf(value);
    const ids = recogniseIds(items, this.known);
    this.known = items.map((item, index) => ({ item, id: ids[index] }));
    return { multiple, value, extraData, ids };
  }
  get photos(): Photo[] {
    return photosOf(this.answer);
  }
  /** How many photos can still be added. */
  get room(): number {
    return this.multiple ? roomFor(this.answer, this.max) : 1;
  }
  get isValueValid(): boolean {
    const { length } = this.photos;
    return length > 0 && this.validity !== false && !(this.required && this.multiple && length < (this.min || 1));
  }
  get isRecognising(): boolean {
    return this.run.isProcessing;
  }
  /** The record and the field to which a photo belongs that arrives after the app was ended. */
  get place(): CapturePlace | undefined {
    const form = closestElement<FormOfMission>(this, 'zux-form-dynamic');
    const { missionRef, _id } = form?.currentData ?? {};
    // Answers that were never stored have no id yet.
    const record = missionRef ?? _id ?? form?.session?.selectedMission?._id ?? '';
    return this.name ? { form: String(record), field: this.name } : undefined;
  }
  /** Whoever sends the form just after taking a photo waits a moment for its place. */
  get uploading(): Promise<void> | undefined {
    if (!this.locating.size) return undefined;
    return inTime(Promise.all(this.locating), PATIENCE).then(
      () => undefined,
      () => undefined,
    );
  }

  override get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector<HTMLElement>('.camera-container, button') ?? null;
  }

  // Called by the application during image recognition

  onPhotoUploadProgressUpdate(percentage: number, index?: number): void {
    this.run.onUpload(percentage, index);
  }
  onPhotoUploadComplete(): void {
    this.run.onUploadComplete();
  }
  onImageRecognitionCancelled(): void {
    this.run.end();
  }

  onImageRecognitionFailed(): void {
    this.run.end();
    this.clearImageRecognition();
  }

  applyImageRecognitionResults(results?: RecognitionResults | null, priceResults?: unknown): void {
    if (this.run.ignoresResults || !results) return;
    const { pairs, rows } = readResults(results, this.imageRecognitionKpiKeys ?? []);
    const { extraData, ...answer } = withMarkup(this.answer, results.markup_image, this.algorithm?.stitch);
    if (pairs.length) this.emit('extraDataChanged', pairs);
    const found = { imageRecognitionResults: rows, priceRecognitionResults: priceResults };
    void this.report({ ...answer, extraData: { ...extraData, ...found } });
    this.run.onResults();
  }

  clearImageRecognition(): void {
    this.clearKpis();
    void this.report(withoutResults(this.answer));
  }

  /** Called with the answer to the event "getGeoloc". */
  setCaptureGeoloc(position: Position, index = 0): void {
    const id = this.asked.get(index) ?? this.photos[index]?.id;
    this.asked.delete(index);
    if (id) void this.report(changePhoto(this.answer, id, { position }));
  }

  // Changes

  /** People may save the form just after taking a photo, so this waits for the photo. */
  override async finishInput(): Promise<void> {
    await this.roads.underWay;
    await super.finishInput();
  }

  /** Adds new photos: all of them come in here. Resolves with false when there is no room, or when they are too large. */
  async take(added: readonly NewPhoto[], index?: number): Promise<boolean> {
    const isNew = index === undefined || !this.photos[index];
    const taken = isNew ? added.slice(0, this.room) : added.slice(0, 1);
    if (taken.length < added.length) void tell('MAXIMUMCAPTUREREACHED', { icon: 'warning', color: 'warning' });
    if (!taken.length) return false;
    if (await this.isTooLarge(takePhotos(this.answer, taken, index))) {
      for (const { item } of taken) void this.roads.saveToAlbum(item);
      const size = designSystemPipes.fileSize.transform(this.maximumCaptureSize ?? 0);
      await showConfirm(translateKey('PERFILESIZERROR', { size }), [translateKey('ZUVEXAOK')], null, null, undefined, true);
      return false;
    }
    if (!isNew) this.clearKpis();
    const next = takePhotos(this.answer, taken, index);
    await this.report(next);
    if (this.saveGeoloc && this.type !== 'audio') {
      const { ids = [] } = next;
      for (const id of isNew ? ids.slice(-taken.length) : [ids[index]]) {
        const locating = this.captureGeoloc(id).finally(() => this.locating.delete(locating));
        this.locating.add(locating);
      }
    }
    if (this.isImageRecognition && this.isBackgroundProcess) void this.run.start();
    return true;
  }

  async deleteCapture(...indexes: number[]): Promise<void> {
    this.clearKpis();
    await this.report(removePhotos(this.answer, indexes));
  }

  /** Resolves with the chosen tags, or with undefined when the user has left the dialog. */
  async askTags(item: CaptureItem, value: readonly string[] = []): Promise<readonly string[] | undefined> {
    const props = { imageSrc: item, value, tags: this.tags };
    const present = () =>
      presentModal<string[]>('zux-form-capture-tag-dialog', props, null, undefined, undefined, isWebHost(this));
    return (await presentInTurn(present)).data;
  }

  /** Reports the data of the photos before the value, as the form draws the field again once it gets the value. */
  private async report(next: CaptureAnswer): Promise<void> {
    const { value } = this;
    const before = this.extraData ?? {};
    this.known = photosOf(next);
    this.extraData = next.extraData;
    if (!isDeepEqual(before, next.extraData)) {
      const { distance: _, ...own } = next.extraData ?? {};
      this.emit('extraDataChanged', own);
    }
    if (!isDeepEqual(value ?? (this.multiple ? [] : null), next.value)) await this.setValue(next.value ?? null);
  }

  private clearKpis(): void {
    const keys = storedRows(this.extraData).length ? (this.imageRecognitionKpiKeys ?? []) : [];
    if (keys.length)
      this.emit(
        'extraDataChanged',
        keys.map(({ name }) => ({ key: name, value: null })),
      );
  }

  private async isTooLarge(next: CaptureAnswer): Promise<boolean> {
    const { maximumCaptureSize: limit = 0 } = this;
    if (limit <= 0) return false;
    const sizes = await Promise.all(photosOf(next).map(({ item }) => getFileSize(item).catch(() => 0)));
    return sizes.reduce((sum, size) => sum + size, 0) > limit;
  }

  private async captureGeoloc(id: string): Promise<void> {
    const index = this.photos.findIndex((photo) => photo.id === id);
    this.asked.set(index, id);
    if (this.emit('getGeoloc', { index }).defaultPrevented) return;
    this.asked.delete(index);
    // Without a measured position the photo has none, as a guessed one would look like a proof.
    const place = await nativeBridge()
      .position.read(POSITION)
      .catch(() => undefined);
    if (place) await this.report(changePhoto(this.answer, id, { position: [place.longitude, place.latitude] }));
  }

  // The menu of a tile

  /** `index` is that of the photo; the tile that adds photos has none. */
  async onShowActionSheet(event: Event, index?: number): Promise<void> {
    const tile = event.currentTarget as HTMLElement;
    if (this.disabled || this.isAsking || this.run.isProcessing || this.showImageLoader) return;
    if (index === undefined && this.room <= 0) return void tell('MAXIMUMCAPTUREREACHED', { icon: 'warning', color: 'warning' });
    this.emit('actionSheetOpened', this.multiple ? (index ?? -1) : undefined);
    await this.askInDialog(() => this.askForSource(event, tile, index));
  }

  private async askForSource(event: Event, tile: HTMLElement, index?: number): Promise<void> {
    const photo = index === undefined ? undefined : this.photos[index];
    const isNative = isNativeShell();
    const situation: SourceSituation = {
      type: this.type,
      isNative,
      isWeb: isWebHost(this),
      hasItem: Boolean(photo),
      isUnseen: photo && isUnseen(this, photo.item),
      allowLibrary: this.allowLibrary,
      allowAnnotate: this.allowAnnotate && (await hasElement('zux-photo-editor')),
      allowGif: this.allowGif,
      allowUnsplash: this.allowUnsplash,
      allowUserImages: this.allowUserImages,
      asksTags: this.tags.length > 0,
      hasTags: !isEmptyValue(photo?.entry.tags),
      webcams: !isNative && this.type === 'photo' ? await listWebcams().catch(() => []) : [],
    };
    const sources = sourcesOf(situation);
    if (!needsMenu(sources, situation)) return this.follow(sources[0], index);
    if (!sources.length) return void tell('NOWEBCAM', { icon: 'warning', color: 'warning' });
    const buttons = sources.map((source) => ({
      icon: source.icon,
      text: this.textOf(source, situation.isWeb),
      handler: () => void this.follow(source, index),
      ...(source.action === 'delete' && { color: 'danger', iconColor: 'danger' }),
    }));
    const heading = translateKey('CHANGEASOURCE');
    const open = () => openActionSheet(buttons, 'width-unset', { heading }, situation.isWeb ? tile : null, event);
    // Waits for a message that is just appearing, so that the tap is not lost.
    await (situation.isWeb ? open() : presentInTurn(open));
  }

  private textOf({ text, webcam }: Source, isWeb: boolean): string {
    return webcam ? `${translateKey(text)}:${isWeb ? ' ' : '\n'}${webcam.label}` : translateKey(text);
  }

  private async follow(source: Source | undefined, index?: number): Promise<void> {
    const item = index === undefined ? undefined : this.photos[index];
    // In a field for a single photo, a new one replaces it.
    const place = this.multiple ? index : 0;
    const actions: Record<Source['action'], () => unknown> = {
      capture: () => this.roads.capture(place, source?.webcam as Webcam),
      library: () => (isWebHost(this) ? this.roads.importExternal('file-uploader', place) : this.roads.upload(place)),
      gif: () => this.roads.importExternal('gif', place),
      unsplash: () => this.roads.importExternal('unsplash', place),
      'user-images': () => this.roads.importExternal('user-images', place),
      view: () => this.openPreview(index, true),
      annotate: () => item && annotatePhoto(this, item),
      delete: () => this.deleteCapture(index ?? 0),
      tag: () => item && this.changeTags(item),
    };
    if (source) await actions[source.action]();
  }

  private async changeTags({ id, item, entry }: Photo): Promise<void> {
    const tags = await this.askTags(item, entry.tags ?? []);
    if (tags?.length) await this.changeEntry(id, { tags });
  }

  /** Adds data to a photo, such as drawings, texts or tags. */
  changeEntry(id: string, change: Partial<Photo['entry']>): Promise<void> {
    const photo = this.photos.find((found) => found.id === id);
    return this.report(changePhoto(this.answer, id, { entry: { ...photo?.entry, ...change } }));
  }

  /** Shows a photo over the whole screen. */
  openPreview(index = 0, _readonly = true): unknown {
    const isGallery = this.useGallery && this.isFixed && this.type === 'photo';
    if (isGallery) return this.emit('galleryOpened', { name: this.name, type: this.type, multiIndex: index });
    return showPhoto(this, index);
  }

  // From creation to removal

  protected override componentDidLoad(): void {
    if (this.isFixed) return;
    void this.fixSessionIdPath();
    void this.resume();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.thumbnails.keep([]);
    this.layers.keep([]);
    this.run.end();
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.thumbnails.keep(this.photos.flatMap(({ item, entry }) => [item, entry.stitch ?? item]));
    this.layers.keep(this.photos.flatMap(({ entry }) => entry.drawings ?? []));
    if (this.isHistory && this.isCut === undefined) this.isCut = this.checkImageOverflow() || undefined;
  }

  /** Whether the rows of an earlier answer need more room than there is. */
  private checkImageOverflow(): boolean {
    const list = this.renderRoot.querySelector<HTMLElement>('.readonly');
    return list ? list.scrollHeight > list.clientHeight + this.overflowOffset : false;
  }

  /** After an update of the app, its files may be in another folder. */
  private async fixSessionIdPath(): Promise<void> {
    const items = this.photos.map(({ item }) => item);
    const fixed = await Promise.all(items.map((item) => (typeof item === 'string' ? fixIosAppPath(item) : item)));
    if (isDeepEqual(items, fixed)) return;
    await this.setValue(this.multiple ? fixed : (fixed[0] ?? null));
  }

  /** Gets photos that were on their way to this question when the app was ended. */
  private async resume(): Promise<void> {
    const { place } = this;
    const left = place && (await resumeCapture(place.form, place.field));
    if (!left) return;
    const bring = async (items: readonly CaptureItem[]): Promise<void> => {
      if (await this.roads.bring(items, left.index)) void tell('PHOTORESTORED', { icon: 'check', color: 'success' });
    };
    if (left.items.length) await bring(left.items);
    else if (isNativeShell()) nativeBridge().camera.onRestored((photo) => void bring([photo]));
    else void tell('CAMERAINTERRUPTED', { icon: 'camera' });
  }

  protected override invalidText(): string {
    const { length } = this.photos;
    const isShort = this.multiple && length > 0 && length < this.min;
    return isShort ? translateKey('MOREPHOTOSNEEDED', { smart_count: this.min - length }) : super.invalidText();
  }

  protected override hostClasses() {
    return { 'swiper-no-swiping': this.multiple, history: this.isHistory };
  }

  focused = (): void => this.onFocus();
  blurred = (event: Event): void => this.onBlur(event);

  protected override render(): unknown {
    return this.detailView || (this.isPdf && this.isFixed && this.type === 'photo') ? renderDetailView(this) : super.render();
  }
  protected override renderEditable() {
    return renderEditable(this);
  }
  protected override renderInvalidMessage() {
    return html`
      ${super.renderInvalidMessage()} ${this.run.renderArea()}
    `;
  }
  protected override renderReadonly() {
    return renderReadonly(this);
  }
}
