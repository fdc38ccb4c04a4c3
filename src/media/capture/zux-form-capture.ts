/**
 * The field by which people answer with photos, videos or sounds. It keeps what it is given and what belongs to it, and
 * reports both; the files are uploaded when the form is sent.
 */
import { type PropertyValues, html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import { nativeBridge } from '@core/platform/native-bridge';
import { hasElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isNativeShell, isWebHost } from '@design-system/foundation/helpers/device';
import { closestElement } from '@design-system/foundation/helpers/dom';
import { fixIosAppPath, getFileSize } from '@design-system/foundation/helpers/files';
import { designSystemPipes } from '@design-system/foundation/helpers/format';
import { isDeepEqual, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { type Webcam, listWebcams } from '@design-system/foundation/overlays/device-media';
import { openActionSheet, presentInTurn, presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { renderDetailView, renderReadonly } from './capture-readonly';
import { CaptureRoads } from './capture-roads';
import { type CaptureType, type Source, type SourceSituation, needsMenu, sourcesOf } from './capture-sources';
import { renderEditable } from './capture-tiles';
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

const POSITION: PositionOptions = { enableHighAccuracy: true, timeout: 15_000, maximumAge: 30_000 };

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
  /** How many there should be, and may be; 0 is no limit. */
  @property({ type: Number }) min = 1;
  @property({ type: Number }) max?: number;
  @property({ attribute: false }) extraData?: CaptureExtraData | null = {};
  /** In pixels, for photos and for what is cropped. */
  @property({ type: Number }) maxWidth?: number;
  @property({ type: Number }) maxHeight?: number;
  /** "square", or anything else for a free frame. */
  @property() crop?: string;
  @property({ type: Boolean }) allowLibrary = false;
  @property({ type: Boolean }) allowAnnotate = false;
  @property({ type: Boolean }) allowGif = false;
  @property({ type: Boolean }) allowUnsplash = false;
  @property({ type: Boolean }) allowUserImages = false;
  /** Of a person: small and round where it is only read. */
  @property({ type: Boolean, reflect: true }) isPortrait = false;
  @property({ type: Boolean }) preventUpload = false;
  /** Each photo also says where it was taken. */
  @property({ type: Boolean }) saveGeoloc = false;
  /** Each photo needs one of them. */
  @property({ attribute: false }) tags: readonly string[] = [];
  @property({ type: Boolean }) isImageRecognition = false;
  @property({ attribute: false }) algorithm?: Pick<ImageRecognitionAlgorithm, 'offline' | 'server' | 'stitch'> | null;
  /** Recognition starts by itself. */
  @property({ type: Boolean }) isBackgroundProcess = false;
  @property({ attribute: false }) imageRecognitionKpiKeys?: readonly KpiKey[] | null;
  /** Seconds that recognition may take. */
  @property({ type: Number }) progressTime = 600;
  /** In bytes, for all together; 0 is no limit. */
  @property({ type: Number }) maximumCaptureSize?: number;
  /** Seconds that a recording may last. */
  @property({ type: Number }) duration?: number;
  /** A tap on a photo that is only read opens the application's gallery. */
  @property({ type: Boolean }) useGallery = false;
  @property({ type: Boolean }) detailView = false;
  @property({ attribute: false }) detailViewOptions?: DetailViewOptions;
  @property({ type: Boolean }) isPdf = false;
  @property() iconSize = 'medium';
  /** Rows of earlier photos may reach so many pixels further before they are cut. */
  @property({ type: Number }) overflowOffset = 4;

  @state() showImageLoader = false;
  /** What the camera has seen, while the photo is still being stored. */
  @state() expected?: { picture: string; index?: number };
  /** The photos that are chosen, while some are to be chosen. */
  @state() selected?: ReadonlySet<number>;
  @state() isCut?: boolean;

  readonly thumbnails = new Thumbnails(() => this.requestUpdate());
  readonly layers = new Thumbnails(() => this.requestUpdate(), undefined, true);
  readonly run = new RecognitionRun(this);
  private readonly roads = new CaptureRoads(this);
  /** The photos for which somebody else was asked for a position. */
  private readonly asked = new Map<number, string>();
  private canAnnotate = false;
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
  /** How many more there may be. */
  get room(): number {
    return this.multiple ? roomFor(this.answer, this.max) : 1;
  }
  get isValueValid(): boolean {
    const { length } = this.photos;
    return length > 0 && this.validity !== false && !(this.required && this.multiple && length < (this.min || 1));
  }
  /** Where a photo belongs that comes after the app was ended. */
  get place(): CapturePlace | undefined {
    const form = closestElement<HTMLElement & { currentData?: Record<string, unknown> }>(this, 'zux-form-dynamic');
    const { missionRef, _id } = form?.currentData ?? {};
    return this.name ? { form: String(missionRef ?? _id ?? ''), field: this.name } : undefined;
  }

  override get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector<HTMLElement>('.camera-container, button') ?? null;
  }

  // What the application tells of a recognition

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

  /** Answers "getGeoloc". */
  setCaptureGeoloc(position: Position, index = 0): void {
    const id = this.asked.get(index) ?? this.photos[index]?.id;
    this.asked.delete(index);
    if (id) void this.report(changePhoto(this.answer, id, { position }));
  }

  // Changes

  /** Whoever takes a photo and saves at once means the photo, too. */
  override async finishInput(): Promise<void> {
    await this.roads.underWay;
    await super.finishInput();
  }

  /** Takes new photos: the one way in. Nothing changes when they are too large; the answer tells. */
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
      for (const id of isNew ? ids.slice(-taken.length) : [ids[index]]) void this.captureGeoloc(id);
    }
    if (this.isImageRecognition && this.isBackgroundProcess) void this.run.start();
    return true;
  }

  async deleteCapture(...indexes: number[]): Promise<void> {
    this.clearKpis();
    await this.report(removePhotos(this.answer, indexes));
  }

  /** Answers the tags that were chosen; nothing when the dialog was left. */
  async askTags(item: CaptureItem, value: readonly string[] = []): Promise<readonly string[] | undefined> {
    const props = { imageSrc: item, value, tags: this.tags };
    const present = () =>
      presentModal<string[]>('zux-form-capture-tag-dialog', props, null, undefined, undefined, isWebHost(this));
    return (await presentInTurn(present)).data;
  }

  /** The record first: the form draws the field again with what it has as soon as the value is reported. */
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
    // A place that is only guessed would pass for a proof.
    const place = await nativeBridge()
      .position.read(POSITION)
      .catch(() => undefined);
    if (place) await this.report(changePhoto(this.answer, id, { position: [place.longitude, place.latitude] }));
  }

  // The menu of a tile

  /** `index` is the photo's place; the tile that adds photos has none. */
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
      allowLibrary: this.allowLibrary,
      allowAnnotate: this.allowAnnotate && this.canAnnotate,
      allowGif: this.allowGif,
      allowUnsplash: this.allowUnsplash,
      allowUserImages: this.allowUserImages,
      asksTags: this.tags.length > 0,
      hasTags: !isEmptyValue(photo?.entry.tags),
      webcams: !isNative && this.type === 'photo' ? await listWebcams().catch(() => []) : [],
    };
    const sources = sourcesOf(situation);
    if (!needsMenu(sources, situation)) return this.follow(sources[0], index);
    if (!sources.length) return;
    const buttons = sources.map((source) => ({
      icon: source.icon,
      text: this.textOf(source, situation.isWeb),
      handler: () => void this.follow(source, index),
      ...(source.action === 'delete' && { color: 'danger', iconColor: 'danger' }),
    }));
    const heading = translateKey('CHANGEASOURCE');
    const open = () => openActionSheet(buttons, 'width-unset', { heading }, situation.isWeb ? tile : null, event);
    // A message that is just coming in must not cost a tap.
    await (situation.isWeb ? open() : presentInTurn(open));
  }

  private textOf({ text, webcam }: Source, isWeb: boolean): string {
    return webcam ? `${translateKey(text)}:${isWeb ? ' ' : '\n'}${webcam.label}` : translateKey(text);
  }

  private async follow(source: Source | undefined, index?: number): Promise<void> {
    const item = index === undefined ? undefined : this.photos[index];
    // A single field has one place, which a new photo takes.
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

  /** Adds what was drawn, written or chosen for a photo to what it has by now. */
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

  // Its life

  protected override async componentWillLoad(): Promise<void> {
    await super.componentWillLoad();
    if (this.allowAnnotate) this.canAnnotate = await hasElement('zux-photo-editor');
  }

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
    this.thumbnails.keep(this.photos.map(({ item }) => item));
    this.layers.keep(this.photos.flatMap(({ entry }) => entry.drawings ?? []));
    if (this.isHistory && this.isCut === undefined) this.isCut = this.checkImageOverflow() || undefined;
  }

  /** The rows of an earlier answer take more room than it has. */
  private checkImageOverflow(): boolean {
    const list = this.renderRoot.querySelector<HTMLElement>('.readonly');
    return list ? list.scrollHeight > list.clientHeight + this.overflowOffset : false;
  }

  /** The files of the app may lie elsewhere since its last update. */
  private async fixSessionIdPath(): Promise<void> {
    const items = this.photos.map(({ item }) => item);
    const fixed = await Promise.all(items.map((item) => (typeof item === 'string' ? fixIosAppPath(item) : item)));
    if (isDeepEqual(items, fixed)) return;
    await this.setValue(this.multiple ? fixed : (fixed[0] ?? null));
  }

  /** The app was ended while a photo was on its way to this question. */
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
