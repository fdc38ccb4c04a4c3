/** The text boxes and comments on a photo, while somebody writes, moves and deletes them. */
import {
  type PhotoAnnotation,
  DOT_SIZE,
  blurAnnotation,
  clampAnnotationPosition,
  cleanAnnotations,
  findAnnotationElement,
  focusAnnotation,
  isDeletedAnnotation,
  isEmptyAnnotation,
  placeDotAtEvent,
  saveDotTooltip,
  setAnnotationLocalState,
  toggleAnnotationTooltip,
  updateAnnotationCoords,
} from '@helpers/annotations';
import { focusContentEditableEnd } from '@helpers/caret';
import { createDragHandle, dragHandleOf } from '@helpers/drag-handle';
import { generateUniqueId } from '@helpers/ids';
import { sanitizeMarkup } from '@helpers/markup';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import { openAutocompleteDialog } from '@design-system/foundation/overlays/annotation-texts';
import type { ZuxTooltip } from '@design-system/widgets/zux-tooltip';

interface NotesHost {
  /** The element that contains the notes; it is as large as the photo. */
  readonly container?: HTMLElement | null;
  readonly updateComplete: Promise<boolean>;
  requestUpdate(): void;
}

const NOWHERE = { x: 0, y: 0 };

export const isDot = ({ type }: PhotoAnnotation): boolean => type === 'dot';
const hasPlace = ({ coords, percentX, percent_x }: PhotoAnnotation): boolean => (coords ?? percentX ?? percent_x) !== undefined;

export class PhotoNotes {
  all: PhotoAnnotation[] = [];
  /** The note in which the user is writing. */
  active?: PhotoAnnotation;
  /** The dots at the time when the user began to edit them. */
  private savedDots: PhotoAnnotation[] = [];

  constructor(
    private readonly host: NotesHost,
    /** Called when the user taps a note. */
    private readonly onChosen: (note: PhotoAnnotation) => unknown,
  ) {}

  /** Works with copies, so that nothing has changed for the caller if the user does not save. */
  take(given: readonly PhotoAnnotation[]): void {
    this.active = undefined;
    this.all = deepCopy([...given]).map((note) => ({
      ...note,
      _id: note._id || generateUniqueId(),
      type: note.type ?? 'text',
    }));
    this.host.requestUpdate();
  }

  get dots(): PhotoAnnotation[] {
    return this.all.filter((note) => isDot(note) && !isDeletedAnnotation(note));
  }

  /** The notes in the form in which they are stored. */
  get kept(): PhotoAnnotation[] {
    return cleanAnnotations(this.all);
  }

  /**
   * Reads the places of notes that have none yet, or have one in an older form, so that they are right on every size of
   * the photo. All others stay, as a note may still be moving back to its place.
   */
  readPlaces(): void {
    for (const note of this.all) if (!note.isNewVersion || !note.coords) updateAnnotationCoords(note, this.host.container);
  }

  /** Called after each drawing: makes all notes draggable, except the one in which the user is writing, and updates their texts. */
  prepare(): void {
    for (const note of this.all) {
      const element = this.elementOf(note);
      if (!element || note === this.active) continue;
      if (!isDot(note) && element.innerText !== note.text) element.innerText = note.text ?? '';
      if (dragHandleOf(element)) continue;
      createDragHandle(element, {
        bounds: this.host.container as HTMLElement,
        onClick: () => this.onChosen(note),
        onDragEnd: () => this.place(note),
      });
    }
  }

  beginDots(): void {
    this.savedDots = deepCopy(this.dots);
  }

  addText(styles: PhotoAnnotation['styles']): PhotoAnnotation {
    const note: PhotoAnnotation = { _id: generateUniqueId(), type: 'text', text: '', isNewVersion: true, styles };
    this.change([...this.all, note]);
    return note;
  }

  /** Adds a dot for a comment. Returns null when a dot without a text was moved here instead. */
  addDot(event: MouseEvent, color: string): PhotoAnnotation | null {
    const containerElement = this.host.container;
    if (!containerElement) return null;
    const dot = placeDotAtEvent(event, { containerElement, radius: DOT_SIZE / 2, moveToTarget: true, color }, this.all);
    if (dot) this.change([...this.all, dot]);
    return dot;
  }

  /** Brings a text box, or the comment of a dot, to the middle, so that the user can write in it. */
  async write(note: PhotoAnnotation): Promise<void> {
    this.active = note;
    this.host.requestUpdate();
    await this.host.updateComplete;
    const { container } = this.host;
    const element = this.elementOf(note);
    if (!container || !element) return;
    if (isDot(note)) {
      await focusAnnotation(note, this.all, container);
      await toggleAnnotationTooltip(this.tipOf(note), true);
      return;
    }
    dragHandleOf(element)?.disable();
    focusContentEditableEnd(element);
  }

  /** Ends writing: notes with a text are kept, and empty ones are removed. */
  async finish(): Promise<void> {
    const { active } = this;
    if (active && isDot(active)) await this.keepComment(active);
    else if (active) await this.keepText(active);
    this.active = undefined;
    this.change(this.all.filter((note) => !isEmptyAnnotation(note)));
  }

  async saveComment(event: CustomEvent, dot: PhotoAnnotation): Promise<void> {
    event.stopPropagation();
    await saveDotTooltip(event, dot);
    // A tap during the movement back already belongs to the next comment.
    if (this.active === dot) this.active = undefined;
    this.host.requestUpdate();
    await this.release(dot);
  }

  async takeAway(note: PhotoAnnotation): Promise<void> {
    if (isDot(note)) await this.release(note);
    this.active = undefined;
    this.change(this.all.filter((other) => other !== note));
  }

  /** Whether the active note has a text. */
  async hasWords(): Promise<boolean> {
    const { active } = this;
    return Boolean(active && (active.text || (await this.tipOf(active)?.getEditedText())));
  }

  /** Puts the focus back into the comment after the user has tapped elsewhere. */
  goOnWriting(): void {
    if (this.active) this.tipOf(this.active)?.focusText();
  }

  /** Whether comments have changed since the user began, including the one that he is writing. */
  async haveDotsChanged(): Promise<boolean> {
    if (this.active && (await this.newCommentOf(this.active))) return true;
    return !isDeepEqual(cleanAnnotations(this.dots), cleanAnnotations(this.savedDots));
  }

  async restoreDots(): Promise<void> {
    if (this.active) await this.release(this.active);
    this.active = undefined;
    this.change([...deepCopy(this.savedDots), ...this.all.filter((note) => !isDot(note))]);
  }

  async addReadyText(isWeb: boolean, texts: string[]): Promise<void> {
    const { active } = this;
    const element = active && (isDot(active) ? this.tipOf(active) : this.elementOf(active));
    if (!active || !element) return;
    const text = await openAutocompleteDialog(isWeb, element, texts);
    active.text = text;
    if (isDot(active)) {
      Object.assign(element, { content: text, forceEditable: true });
      await toggleAnnotationTooltip(element, true);
    } else {
      element.innerText = text;
      focusContentEditableEnd(element);
    }
  }

  style(styles: PhotoAnnotation['styles']): void {
    if (this.active) this.active.styles = { ...this.active.styles, ...styles };
    this.host.requestUpdate();
  }

  private change(notes: PhotoAnnotation[]): void {
    this.all = notes;
    this.host.requestUpdate();
  }

  private elementOf({ _id }: PhotoAnnotation): HTMLElement | null {
    return findAnnotationElement(_id, this.host.container);
  }

  private tipOf(note: PhotoAnnotation): ZuxTooltip | null | undefined {
    return this.elementOf(note)?.querySelector('zux-tooltip');
  }

  private async release(note: PhotoAnnotation): Promise<void> {
    if (this.host.container) await blurAnnotation(note, this.host.container);
  }

  private async keepComment(dot: PhotoAnnotation): Promise<void> {
    dot.text = (await this.newCommentOf(dot)) ?? dot.text;
    await this.release(dot);
  }

  /** The new text of a dot's comment; undefined if it is empty or unchanged. */
  private async newCommentOf(dot: PhotoAnnotation): Promise<string | undefined> {
    const text = await this.tipOf(dot)?.getEditedText();
    return text && text !== sanitizeMarkup(dot.text) ? text : undefined;
  }

  private async keepText(note: PhotoAnnotation): Promise<void> {
    const element = this.elementOf(note);
    const { container } = this.host;
    note.text = note.text?.trim();
    if (!note.text || !element || !container) return;
    // A new note stays at the place where it was written.
    if (!hasPlace(note)) updateAnnotationCoords(note, container);
    dragHandleOf(element)?.enable();
    this.active = undefined;
    this.host.requestUpdate();
    await this.host.updateComplete;
    // While it was written, the text may have grown beyond the edge of the photo.
    const { clientWidth: width, clientHeight: height } = container;
    const { x, y } = await clampAnnotationPosition(element, { width, height });
    if (x || y) this.place(note);
  }

  /** Makes the place to which a note was dragged its own. */
  private place(note: PhotoAnnotation): void {
    updateAnnotationCoords(note, this.host.container);
    setAnnotationLocalState(note, { transform: { current: NOWHERE, previous: NOWHERE } });
    this.host.requestUpdate();
  }
}
