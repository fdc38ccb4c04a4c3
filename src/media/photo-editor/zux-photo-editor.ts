/**
 * Shows a photo with its drawings and comments, and lets people edit them. Stored drawings and comments change only when
 * the user saves.
 *
 * @fires saveChanges
 * @fires switchFromEditable
 * @fires imageClicked
 * @fires imageZoomed
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { type PhotoAnnotation, TEXT_SIZE } from '@helpers/annotations';
import { isWebHost } from '@helpers/device';
import { type ImageSize, measureImage } from '@helpers/image-fit';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/overlays/zux-zoom';
import type { ZuxZoom } from '@design-system/widgets/overlays/zux-zoom';
import '@design-system/widgets/zux-color-selector';
import '@design-system/widgets/zux-img';
import type { ZuxImgOptions } from '@design-system/widgets/zux-img';
import '../slides/zux-photo-view';
import { DrawingLayer } from './drawing-layer';
import { dotNote, textNote, toolbarButton, valueOf } from './editor-elements';
import { markStyles } from './mark.styles';
import { photoEditorStyles } from './photo-editor.styles';
import { PhotoNotes, isDot } from './photo-notes';
import { type EditorMode, type ExtraAction, type ToolbarEntry, toolbarOf } from './toolbar';
import './zux-size-slider';
import type { SizeRange } from './zux-size-slider';

export interface PhotoEditorResult {
  /** The new drawing; null if the user has cleared it, and unchanged if he has not drawn. */
  drawings?: string | null;
  annotations: PhotoAnnotation[];
}

/**
 * With a handler, save() hands over the result and leaves the modal open, so closing it is up to
 * the handler. The text is a key for translateKey; without one, ZUVEXASAVE is used.
 */
interface SubmitButton {
  text?: string;
  handler?(result: PhotoEditorResult): unknown;
}

const SIZES: Record<'draw' | 'text', SizeRange> = {
  draw: { min: 2, max: 40, default: 8 },
  text: { min: 12, max: 64, default: TEXT_SIZE },
};
const ALIGNMENTS = ['center', 'right', 'left'];

const WAYS: Partial<Record<string, [x: number, y: number]>> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};
/**
 * A fraction of the photo's width or height for each key press. From the middle, 0.5, twelve
 * presses reach the limit of 0.98 that onAimKey sets.
 */
const AIM_STEP = 0.04;

@customElement('zux-photo-editor')
export class ZuxPhotoEditor extends ZuxElement {
  static override styles = [baseStyles, photoEditorStyles, markStyles];
  static override watchers: Watchers<ZuxPhotoEditor> = {
    src: (editor) => editor.load(),
    isReadonly: (editor) => editor.onReadonlyChanged(),
  };

  @property() src?: string;
  /** The earlier drawing. */
  @property() drawings?: string | null;
  @property({ attribute: false }) annotations?: PhotoAnnotation[] | null;
  /** Shown below the photo while it is not being edited. */
  @property() description?: string;
  /** Without a value, photos with `extraActions` open readonly, and all others in the editor. */
  @property({ attribute: false }) isReadonly?: boolean;
  /** "preview" is for a photo within another view. */
  @property() display: 'standard' | 'preview' = 'standard';
  @property({ attribute: false }) zoomable = true;
  @property({ attribute: false }) animated = true;
  @property() navbarVisiblity: 'visible' | 'hidden' | 'disabled' = 'visible';
  @property({ attribute: false }) cloudinaryOptions: ZuxImgOptions = {};
  @property({ attribute: false }) predefinedTexts: string[] = [];
  @property({ attribute: false }) displayAnnotations = true;
  /**
   * With at least one action the editor starts in mode 'extras', by default readonly and with the
   * save button among these actions. Leaving the tools then leads back there instead of closing
   * the editor.
   */
  @property({ attribute: false }) extraActions?: ExtraAction[];
  /** Where the button that saves stands: among the editor's tools, or among the page's own actions ("extras"). */
  @property() submitView?: 'extras' | 'tools';
  @property({ attribute: false }) submitButton?: SubmitButton;
  /**
   * Lets the user save without having changed anything. As canSave is then true without changes,
   * closing the editor can ask first even if nothing is new, and a save closes the modal despite
   * extraActions, unless submitButton has a handler.
   */
  @property({ type: Boolean }) showSaveInitial = false;
  /** Called instead of closing the editor. */
  @property({ attribute: false }) closeHandler?: (result?: PhotoEditorResult) => unknown;
  @property({ type: Boolean }) hasBackButton = false;
  /** Somebody fills in a form, which he saves later. Everywhere else, what is saved here is sent to others at once. */
  @property({ type: Boolean }) isInForm = false;

  @state() private mode: EditorMode = 'tools';
  @state() private photo?: ImageSize;
  @state() private isBroken = false;
  @state() private isBusy = false;
  /** False until the earlier drawing has loaded, as a saved drawing replaces it. */
  @state() private canDraw = false;
  @state() private color = 'success';
  @state() private size = SIZES.draw.default;
  @state() private maxScale = 1;
  /** The place of the next comment when the keyboard is used, as fractions of the photo's size. */
  @state() private aim: [x: number, y: number] = [0.5, 0.5];

  @query('canvas') private canvas?: HTMLCanvasElement | null;
  @query('.annotations-container') readonly container?: HTMLElement | null;
  @query('zux-zoom') private zoom?: ZuxZoom | null;
  /**
   * Not reactive, so code that changes the layer has to call requestUpdate for the undo and redo
   * buttons. Undefined is a signal too: the next updated() with a canvas builds a new layer from
   * this.drawings, and a picture not stored there before is lost.
   */
  private layer?: DrawingLayer;
  /** The element that was pressed last. */
  private pressed?: EventTarget | null;
  /** The drawing and the comments that were saved last. */
  private saved: PhotoEditorResult = { annotations: [] };
  private readonly notes = new PhotoNotes(this, (note) => this.write(note));

  /** Called when the user closes the modal by Escape, by the back button or by a press beside it. */
  beforeDismiss(): Promise<void> {
    return this.closeEditableMode(true);
  }

  async onCloseRequest(): Promise<void> {
    if (!isWebHost(this)) return;
    if (this.isReadonly) await dismissTopModal(undefined, this);
    else await this.closeEditableMode(true);
  }

  /** Closes the editor or its tools. If something would be lost, the user is asked first. */
  async closeEditableMode(checks = false): Promise<void> {
    // The open note is finished before hasChanges looks at the notes, or the words being typed
    // might not count.
    if (checks && !this.isReadonly) await this.notes.finish();
    // While the user edits with submitView 'extras', canSave is false. The toolbar's back button
    // therefore asks nothing and returns to 'extras', where the drawing waits in this.drawings and
    // the save button appears.
    if (this.canSave || (checks && this.hasChanges)) {
      if (await this.ask('DISCARDPHOTO')) await this.discardChanges();
    } else if (this.hasExtraActions && this.mode !== 'extras') await this.switchBackToExtras();
    else await this.close();
  }

  async handOver(): Promise<void> {
    if (!this.isInForm) return;
    await this.notes.finish();
    if (this.hasChanges) await this.save();
  }

  // Loading

  protected override componentWillLoad(): void {
    this.submitView ??= this.hasExtraActions ? 'extras' : 'tools';
    // A preview is readonly whatever the caller sets. Otherwise a given value wins, and only null
    // or undefined falls back to whether there are extraActions.
    this.isReadonly = this.isPreview || (this.isReadonly ?? this.hasExtraActions);
    this.mode = this.hasExtraActions ? 'extras' : 'tools';
    this.notes.take(this.annotations ?? []);
    // The baseline for hasChanges. It comes from notes.kept, not from this.annotations, so that
    // later comparisons set like against like; notes.take() therefore has to run first.
    this.saved = { drawings: this.drawings, annotations: this.notes.kept };
    void this.load();
  }

  async load(): Promise<void> {
    const { src } = this;
    this.photo = this.layer = undefined;
    this.isBroken = false;
    try {
      const size = await measureImage(src);
      // The src may have changed during the wait. A late answer for the old one is dropped, as the
      // load() for the new one sets the state.
      if (src === this.src) this.photo = size;
    } catch {
      if (src !== this.src) return;
      this.isBroken = true;
      if (!this.isPreview) await this.alertInvalidUrl();
    }
  }

  private async alertInvalidUrl(): Promise<void> {
    if (!this.isConnected) return;
    const buttons = [translateKey('CONTINUE'), translateKey('CLOSE')];
    if (await showConfirm(translateKey('ERROR'), buttons, translateKey('INVALIDURLBODY'))) await this.close();
  }

  protected onReadonlyChanged(): void {
    // The way from the page's actions into the tools: it is enough to set isReadonly to false, and
    // the mode follows. Without extraActions the mode is 'tools' from the start.
    if (!this.isReadonly && this.mode === 'extras') this.mode = 'tools';
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const { photo, canvas } = this;
    // The canvas exists only after renderSurface() has run, and a new one appears when the user
    // comes back from the readonly view, so the layer is tied to it here. startDrawing() sets
    // this.layer before its first await; an update in the meantime finds the same canvas and
    // starts no second layer.
    if (photo && canvas && this.layer?.canvas !== canvas) void this.startDrawing(canvas, photo);
    // The zoom may go on until one pixel of the photo fills one CSS pixel: a photo 1200 wide on a
    // canvas of 400 gives 3. A canvas without a width counts as photo.width, which gives 1.
    // Setting an equal value causes no further update.
    if (photo && canvas) this.maxScale = Math.max(1, photo.width / (canvas.clientWidth || photo.width));
    this.notes.prepare();
  }

  private async startDrawing(canvas: HTMLCanvasElement, photo: ImageSize): Promise<void> {
    const layer = (this.layer = new DrawingLayer(canvas, photo));
    this.canDraw = false;
    try {
      if (this.drawings) await layer.load(this.drawings);
      // Another canvas or src may have replaced this layer during the wait; a drawing that loads
      // into an outdated layer must not enable the brush.
      this.canDraw = this.layer === layer;
    } catch {
      // canDraw stays false, so the brush and the rubber remain disabled: a new drawing would
      // replace the earlier one, which the user could not see.
      await this.alertInvalidUrl();
    }
  }

  // What has changed

  private get isPreview(): boolean {
    return this.display === 'preview';
  }

  private get hasExtraActions(): boolean {
    return Boolean(this.extraActions?.length);
  }

  get hasChanges(): boolean {
    return this.hasNewDrawing || this.hasNewNotes;
  }

  /**
   * A new drawing can be in two places. While the user edits, the layer holds it; once
   * storeDrawing() has moved it to this.drawings, only the comparison with the saved one shows
   * that it is still unsaved.
   */
  private get hasNewDrawing(): boolean {
    return Boolean(this.layer?.isChanged) || this.drawings !== this.saved.drawings;
  }

  private get hasNewNotes(): boolean {
    return !isDeepEqual(this.notes.kept, this.saved.annotations);
  }

  /**
   * Tells whether the save button works right now, not just whether something is new. With
   * submitView 'extras' that is only in the readonly view, otherwise only in mode 'tools', so not
   * in the middle of drawing or writing.
   */
  private get canSave(): boolean {
    if (!(this.showSaveInitial || this.hasChanges)) return false;
    return this.submitView === 'extras' ? Boolean(this.isReadonly) : !this.isReadonly && this.mode === 'tools';
  }

  // Saving and leaving

  private async save(): Promise<void> {
    this.isBusy = true;
    try {
      // Both calls have to come before the result is built, which reads notes.kept and
      // this.drawings. If one of them throws, nothing is emitted, the saved state stays as it was,
      // and the editor remains open for another try.
      if (this.hasNewNotes) this.notes.readPlaces();
      this.storeDrawing();
    } catch {
      this.isBusy = false;
      await showConfirm(translateKey('ERROR'), [translateKey('CLOSE')], translateKey('PHOTONOTREADY'));
      return;
    }
    const result: PhotoEditorResult = { drawings: this.drawings, annotations: this.notes.kept };
    // A deep copy, because the result goes to listeners and a handler. If they changed a shared
    // object, the baseline would change with it and hasChanges would give wrong answers.
    this.saved = deepCopy(result);
    this.isBusy = false;
    this.emit('saveChanges', result);
    // The modal stays open if a handler takes over, or if there are extraActions to return to and
    // neither showSaveInitial nor a submitButton is set. Otherwise it closes with the result.
    const staysOpen = this.submitButton?.handler ?? (this.hasExtraActions && !this.showSaveInitial && !this.submitButton);
    if (!staysOpen) return dismissTopModal(result, this);
    // The next drawing starts with the one that was just saved.
    this.layer = undefined;
    if (this.submitButton?.handler) await this.submitButton.handler(result);
    else await this.switchBackToExtras();
  }

  /** Stores the drawing only if the user has drawn, so that nobody else's drawing changes. */
  private storeDrawing(): void {
    if (!this.layer?.isChanged) return;
    this.drawings = this.layer.picture;
  }

  /**
   * Leaves the tools without saving. The picture has to be stored before the layer goes, and as
   * this.saved is not touched, unsaved changes still count and the save button can appear among
   * the page's actions.
   */
  private async switchBackToExtras(): Promise<void> {
    this.storeDrawing();
    this.layer = undefined;
    this.isReadonly = true;
    this.mode = 'extras';
    this.emit('switchFromEditable', true);
  }

  private async discardChanges(): Promise<void> {
    const { drawings, annotations } = this.saved;
    // This has to come before switchBackToExtras(), whose storeDrawing() would write a layer that
    // still counts as changed over the drawing put back on the next line.
    this.layer?.restore();
    this.drawings = drawings;
    this.notes.take(annotations);
    if (this.hasExtraActions && !this.isReadonly) await this.switchBackToExtras();
    else await this.close({ drawings, annotations });
  }

  private async close(result?: PhotoEditorResult): Promise<void> {
    if (this.closeHandler) await this.closeHandler(result);
    else await dismissTopModal(undefined, this);
  }

  /** Resolves with true if the user wants to lose his changes. */
  private async ask(title: string): Promise<boolean> {
    const buttons = [translateKey('ZUVEXAKEEP'), translateKey('DISCARD')];
    return (await showConfirm(translateKey(title), buttons, translateKey('AREYOUSURE'), 'photo-editor-alert danger')) === true;
  }

  // Tools

  private async run({ name }: ToolbarEntry, event: Event): Promise<void> {
    event.stopPropagation();
    await this.extraActions?.find(({ icon }) => icon === name)?.handler(event);
    // toolbarOf() puts the current setting into these names, as in align-center, so they are
    // matched by prefix and not looked up in the table.
    if (name.startsWith('align-')) return this.toggleTextAlign();
    if (name.startsWith('background-')) return this.toggleTextBackground();
    const actions: Record<string, () => unknown> = {
      text: () => this.enterEditorMode('text'),
      brush: () => this.enterEditorMode('draw'),
      dot: () => this.enterEditorMode('overlay'),
      rubber: async () => (await this.ask('CLEARPHOTO')) && this.clearImage(),
      'text-predefined': () => this.notes.addReadyText(isWebHost(this), this.predefinedTexts),
      undo: () => this.layer?.undo(),
      redo: () => this.layer?.redo(),
      delete: () => this.takeAway(this.notes.active),
      left: () => this.closeEditableMode(),
      close: () => this.closeEditableMode(),
      done: () => this.done(),
      cancel: () => this.cancelDots(),
      save: () => this.save(),
    };
    // An extra action may share its icon with a tool, such as 'delete' or 'text'. In mode 'extras'
    // only the names that belong to the bar itself go on to the table, so such an icon does not
    // start the tool as well.
    if (this.mode !== 'extras' || name === 'left' || name === 'close' || name === 'save') await actions[name]?.();
    this.requestUpdate();
  }

  private async enterEditorMode(mode: 'text' | 'draw' | 'overlay'): Promise<void> {
    this.color = mode === 'text' ? 'light' : 'success';
    this.mode = mode;
    // Marks the state that cancelDots() goes back to, so it has to run before the first new
    // comment is added.
    if (mode === 'overlay') this.notes.beginDots();
    if (mode === 'draw') this.size = SIZES.draw.default;
    else this.zoom?.reset();
    if (mode === 'overlay') {
      // The button with the focus has disappeared together with its toolbar.
      await this.updateComplete;
      // The container gets its tabindex only when render() has seen the new mode; before that
      // update, focus() would have no effect.
      this.container?.focus({ preventScroll: true });
    }
    if (mode !== 'text') return;
    this.size = SIZES.text.default;
    const styles = { fontSize: this.size, textAlignment: 'center', textColor: valueOf('light'), backgroundColor: 'transparent' };
    await this.notes.write(this.notes.addText(styles));
  }

  /**
   * Empties the drawing and the notes in the editor only. The saved state stays as it is, so this
   * can still be discarded.
   */
  private clearImage(): void {
    this.layer?.clear();
    this.notes.take([]);
  }

  private async done(): Promise<void> {
    await this.notes.finish();
    this.mode = 'tools';
  }

  private async takeAway(note?: PhotoAnnotation): Promise<void> {
    if (!note) return;
    // After a comment is removed the user can go on placing others; after a text he is back at the
    // tools.
    this.mode = isDot(note) ? 'annotate' : 'tools';
    await this.notes.takeAway(note);
  }

  // Drawing

  private onPencilDown(event: PointerEvent): void {
    if (this.mode !== 'draw' || !event.isPrimary || event.button !== 0) return;
    // With the capture, the canvas also gets the moves and the release that happen outside it, so
    // a stroke that leaves the photo still ends in onPencilUp().
    this.canvas?.setPointerCapture(event.pointerId);
    this.layer?.begin(event, valueOf(this.color), this.size);
  }

  private onPencilMove(event: PointerEvent): void {
    // Moves without a pressed button are mere hovering. If extend() returns false, the stroke ends
    // here instead of at the release.
    if (event.buttons && this.layer && !this.layer.extend(event)) this.onPencilUp();
  }

  private onPencilUp(): void {
    this.layer?.end();
    this.requestUpdate();
  }

  // Writing

  private async write(note: PhotoAnnotation): Promise<void> {
    const { notes } = this;
    // The active note is left alone, as finish() would end the writing that is under way.
    if (this.isReadonly || notes.active === note) return;
    await notes.finish();
    this.zoom?.reset();
    const { backgroundColor, textColor, fontSize } = note.styles ?? {};
    if (isDot(note)) {
      // If the user is already writing comments, those from before he began are kept.
      if (this.mode !== 'overlay' && this.mode !== 'annotate') notes.beginDots();
      this.color = backgroundColor ?? 'success';
      this.mode = 'annotate';
    } else {
      // The selector shows the colour that the user would change: that of the letters if there is
      // no box, otherwise that of the box. Empty styles give 'light'.
      this.color = (backgroundColor === 'transparent' ? textColor : backgroundColor) ?? 'light';
      // Takes a number as well as a string with a unit: 24 and "24px" both give 24.
      this.size = parseFloat(String(fontSize ?? SIZES.text.default));
      this.mode = 'text';
    }
    await notes.write(note);
  }

  private async onPhotoClick(event: MouseEvent): Promise<void> {
    // Keeps the click from reaching onOutsideClick() on the zoom element, which would end the
    // writing.
    event.stopPropagation();
    const { notes, mode, pressed } = this;
    this.pressed = undefined;
    if (event.target !== this.container) return;
    // Without a press the click counts as one on the photo, since the click that onAimKey sends
    // has no pointer behind it.
    if (pressed && pressed !== this.container) {
      // Either the user has selected words and released the button beside them, or the note has moved away before the click,
      // and the photo got the focus instead.
      if (!(this.shadowRoot?.activeElement as HTMLElement | null)?.isContentEditable) this.goOnWriting();
      return;
    }
    if (mode === 'text') return this.done();
    if (mode !== 'overlay' && mode !== 'annotate') return;
    // A tap beside a comment that has words only ends the writing; it takes another tap to place
    // the next comment.
    if (await notes.hasWords()) return notes.finish();
    const dot = notes.addDot(event, valueOf(this.color));
    if (!dot) return notes.goOnWriting();
    this.zoom?.reset();
    this.mode = 'annotate';
    await notes.write(dot);
  }

  /** For the keyboard: the arrow keys move the place of the next comment, and Enter adds it there. */
  private readonly onAimKey = (event: KeyboardEvent): void => {
    const { container } = this;
    const [x, y] = WAYS[event.key] ?? [0, 0];
    const isSet = event.key === 'Enter' || event.key === ' ';
    // Keys typed in a note bubble up to here and have to stay with the note. Keys without a
    // meaning here, such as Tab, keep their normal effect, so the focus can move on.
    if (!container || event.target !== container || !(x || y || isSet)) return;
    event.preventDefault();
    event.stopPropagation();
    const within = (at: number): number => Math.min(Math.max(at, 0.02), 0.98);
    // The limits keep the mark on the photo: one step right from 0.96 would be 1.0 and becomes
    // 0.98. Enter and the space bar have no direction, so they leave the place as it is.
    this.aim = [within(this.aim[0] + x * AIM_STEP), within(this.aim[1] + y * AIM_STEP)];
    if (!isSet) return;
    const { left, top, width, height } = container.getBoundingClientRect();
    const point = { clientX: left + width * this.aim[0], clientY: top + height * this.aim[1] };
    // Goes through onPhotoClick() like a tap, so the same rules hold for the keyboard. With the
    // photo at left 100 and 400 wide, an aim of 0.5 gives a clientX of 300.
    container.dispatchEvent(new MouseEvent('click', { ...point, bubbles: true, composed: true }));
  };

  /** Called for a tap beside the photo. While somebody draws, such taps happen by mistake. */
  private async onOutsideClick(): Promise<void> {
    const { container, pressed } = this;
    // Whoever selects words may release the button beside the photo.
    if (pressed !== container && container?.contains(pressed as Node | null)) return;
    // Texts and comments end as with the "done" button. Mode 'tools' has nothing to finish.
    if (!this.isReadonly && this.mode !== 'tools' && this.mode !== 'draw') await this.done();
  }

  private async cancelDots(): Promise<void> {
    if ((await this.notes.haveDotsChanged()) && !(await this.ask('CANCELDOTCHANGES'))) return;
    await this.notes.restoreDots();
    this.mode = 'tools';
  }

  private changeColor(event: CustomEvent<string>): void {
    event.stopPropagation();
    this.color = event.detail;
    const { active } = this.notes;
    if (this.mode === 'draw' || !active) return;
    // A text without a box changes the colour of its letters; a text in a box, or a comment,
    // changes its background.
    const isText = !isDot(active) && active.styles?.backgroundColor === 'transparent';
    this.notes.style(isText ? { textColor: event.detail } : { backgroundColor: event.detail });
  }

  private changeSize(event: CustomEvent<number>): void {
    event.stopPropagation();
    this.size = event.detail;
    if (this.mode === 'text') this.notes.style({ fontSize: event.detail });
  }

  private toggleTextAlign(): void {
    const now = this.notes.active?.styles?.textAlignment ?? 'center';
    // From 'left', index 2, (2 + 1) % 3 gives 0, so 'center' follows. A value that is not in the
    // list has index -1 and leads to 'center' too.
    this.notes.style({ textAlignment: ALIGNMENTS[(ALIGNMENTS.indexOf(now) + 1) % ALIGNMENTS.length] });
    this.goOnWriting();
  }

  /** Gives the focus back to the text. A button has taken it, which also closes the keyboard of a phone. */
  private goOnWriting(): void {
    const { active } = this.notes;
    if (active && !isDot(active)) void this.notes.write(active);
  }

  /** Changes between a coloured box and a coloured text. */
  private toggleTextBackground(): void {
    const color = valueOf(this.color);
    // A text without any backgroundColor counts as one with a box, just as in toolbarOf(), so the
    // icon and the effect of the button agree.
    const isOn = this.notes.active?.styles?.backgroundColor !== 'transparent';
    this.notes.style(isOn ? { backgroundColor: 'transparent', textColor: color } : { backgroundColor: color });
    this.goOnWriting();
  }

  // What is drawn

  protected override hostClasses() {
    // Swiper leaves elements with this class alone. Without it, a stroke across the photo could
    // turn the slide of a carousel around the editor.
    return { preview: this.isPreview, 'swiper-no-swiping': !this.isReadonly };
  }

  protected override render() {
    if (this.isPreview) return this.renderView();
    return html`
      ${this.navbarVisiblity === 'disabled' ? nothing : this.renderBar()}
      <main class=${this.mode}>
        ${this.isBroken ? this.renderBroken() : this.isReadonly ? this.renderView() : this.renderSurface()}
        ${
          this.isBusy || (!this.photo && !this.isBroken)
            ? html`
                <zux-loader size="large"></zux-loader>
              `
            : nothing
        }
      </main>
      ${this.renderFooter()}
    `;
  }

  private renderBroken() {
    return html`
      <zux-empty-state type="error"></zux-empty-state>
    `;
  }

  private renderView() {
    return html`
      <zux-photo-view
        ?preview=${this.isPreview}
        src=${this.src ?? ''}
        .drawings=${this.drawings}
        .annotations=${this.displayAnnotations ? this.notes.all : []}
        .cloudinaryOptions=${this.cloudinaryOptions}
        @click=${() => this.emit('imageClicked', true)}
        @zoom=${({ detail }: CustomEvent<{ isZoomed: boolean }>) => this.emit('imageZoomed', detail.isZoomed)}
      ></zux-photo-view>
    `;
  }

  private renderBar() {
    const { mode, hasBackButton, layer, canDraw } = this;
    const { start, end } = toolbarOf({
      mode,
      hasBackButton,
      canDraw,
      isReadonly: Boolean(this.isReadonly),
      extraActions: this.extraActions ?? [],
      canUndo: Boolean(layer?.canUndo),
      canRedo: Boolean(layer?.canRedo),
      text: this.notes.active,
      canErase: layer?.isBlank === false || this.notes.all.length > 0,
    });
    const button = (entry: ToolbarEntry) => toolbarButton(entry, (event) => this.run(entry, event));
    // Among the page's actions the button appears only when there is something to save. Among the
    // tools it stays visible, and canSave only enables it.
    const showsSave = this.submitView === 'extras' ? this.isReadonly && this.canSave : !this.isReadonly && mode === 'tools';
    return html`
      <header class="bar" ?hidden=${this.navbarVisiblity === 'hidden'}>
        ${start.map(button)}
        <span class="gap"></span>
        ${end.map(button)}
        ${
          showsSave
            ? html`
                <zux-button
                  color="app-color"
                  size="medium"
                  class=${this.canSave ? 'active' : ''}
                  ?disabled=${!this.canSave || this.isBusy}
                  @click=${(event: Event) => this.run({ name: 'save', label: 'SAVE' }, event)}
                >
                  ${translateKey(this.submitButton?.text ?? 'ZUVEXASAVE')}
                </zux-button>
              `
            : nothing
        }
      </header>
    `;
  }

  private renderSurface() {
    const { photo, mode } = this;
    // The frame needs the measured size for its ratio, which is 0.75 for 1200 by 1600. The canvas
    // therefore appears only after load() has succeeded, and updated() then creates the layer.
    if (!photo) return nothing;
    const isDrawing = mode === 'draw';
    const isPlacing = mode === 'overlay' || mode === 'annotate';
    return html`
      <zux-zoom
        .maxScale=${this.maxScale}
        .references=${isDrawing ? ['none'] : undefined}
        .disableZoomOnSelectors=${['.note', '.dot']}
        .disabled=${!this.zoomable}
        @pointerdown=${({ target }: Event) => (this.pressed = target)}
        @click=${this.onOutsideClick}
        @zoom=${() => this.layer?.fit()}
      >
        <div class="frame">
          <div class="photo" style="--ratio:${photo.width / photo.height}">
            <zux-img
              class="no-radius"
              instant
              contained
              ignoreHeight
              src=${this.src ?? ''}
              .cloudinaryOptions=${this.cloudinaryOptions}
            ></zux-img>
            <canvas
              @pointerdown=${this.onPencilDown}
              @pointermove=${this.onPencilMove}
              @pointerup=${this.onPencilUp}
              @pointercancel=${this.onPencilUp}
              @click=${(event: Event) => event.stopPropagation()}
            ></canvas>
            <div
              class="annotations-container"
              role=${isPlacing ? 'application' : nothing}
              aria-label=${isPlacing ? translateKey('TAPTOINSERTCOMMENT') : nothing}
              tabindex=${isPlacing ? 0 : nothing}
              style=${`--x:${this.aim[0]};--y:${this.aim[1]}`}
              @click=${this.onPhotoClick}
              @keydown=${this.onAimKey}
            >
              ${this.notes.all.map((note) => this.renderNote(note, photo))}
            </div>
          </div>
        </div>
      </zux-zoom>
      ${
        isDrawing || mode === 'text'
          ? html`
              <zux-size-slider .range=${SIZES[mode]} .size=${this.size} @sizeChanged=${this.changeSize}></zux-size-slider>
            `
          : nothing
      }
      ${
        isPlacing && !this.notes.active
          ? html`
              <div class="hint">${translateKey('TAPTOINSERTCOMMENT')}</div>
            `
          : nothing
      }
    `;
  }

  private renderNote(note: PhotoAnnotation, imageSize: ImageSize) {
    const { notes } = this;
    const choose = (): Promise<void> => this.write(note);
    if (!isDot(note)) return textNote(note, { isActive: note === notes.active, imageSize, choose });
    const save = (event: CustomEvent): Promise<void> => notes.saveComment(event, note);
    const takeAway = (): Promise<void> => this.takeAway(note);
    // The number is the place in notes.dots and is not stored: if the second of three comments is
    // removed, the third becomes number 2.
    return dotNote(note, { number: notes.dots.indexOf(note) + 1, isWeb: isWebHost(this), choose, save, takeAway });
  }

  private renderFooter() {
    if (this.isReadonly) {
      return this.description
        ? html`
            <footer><div class="description">${this.description}</div></footer>
          `
        : nothing;
    }
    // The colours have no use in mode 'tools', where nothing is being drawn or written.
    return html`
      <footer>
        ${
          this.mode === 'tools'
            ? nothing
            : html`
                <zux-color-selector selectedColor=${this.color} @colorChanged=${this.changeColor}></zux-color-selector>
              `
        }
      </footer>
    `;
  }
}
