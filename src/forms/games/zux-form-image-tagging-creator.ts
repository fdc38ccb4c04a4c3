/** Lets the author of a question choose a picture, and place dots with labels on it. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { styleMap } from 'lit/directives/style-map.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import {
  type PhotoAnnotation,
  annotationStyle,
  isEmptyAnnotation,
  placeDotAtEvent,
  setAnnotationLocalState,
  toggleAnnotationTooltip,
  updateAnnotationCoords,
} from '@helpers/annotations';
import { createDragHandle, dragHandleOf } from '@helpers/drag-handle';
import { generateUniqueId } from '@helpers/ids';
import { words } from '@helpers/words';
import { deepCopy } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-img';
import type { ZuxTooltip } from '@design-system/widgets/zux-tooltip';
import '@design-system/widgets/zux-tooltip';
import { labelledDots } from '@models/form-definition/lesson-questions';
import { AUTHOR_DOT } from './zux-form-image-tagging';

/**
 * The value of the field. `address` also copes with a bare string in its place, for which `take`
 * finds no annotations and starts with an empty list.
 */
export interface TaggedPicture {
  imageUrl?: string | null;
  annotations?: PhotoAnnotation[];
}

/**
 * `onClick` ignores further presses on the picture once this many dots exist, whether or not they
 * have a label yet.
 */
const MOST_DOTS = 10;
/**
 * Applied twice: as the limit of the tooltip's editor, and again in `labelOf` when its text is
 * taken over.
 */
const LONGEST_LABEL = 25;
const NOWHERE = { x: 0, y: 0 };
/**
 * Trims before cutting, so that leading spaces use up none of the 25 characters. A label of mere
 * spaces becomes empty, which `takeLabel` treats as no new text.
 */
const labelOf = (markup: string): string => words(markup).trim().slice(0, LONGEST_LABEL);

@customElement('zux-form-image-tagging-creator')
export class ZuxFormImageTaggingCreatorComponent extends ZuxCompositeField<TaggedPicture> {
  /**
   * The 1.5rem of `.dot` are the 24 pixels of `AUTHOR_DOT` at a root font size of 16, so the two
   * sizes belong together.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        display: grid;
        gap: var(--spacing-08);
        padding: 0;
        border: 0;
        background: none;
      }
      .picture {
        position: relative;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        cursor: crosshair;
      }
      .dot {
        position: absolute;
        width: 1.5rem;
        height: 1.5rem;
      }
      .dot button {
        display: grid;
        place-items: center;
        width: 1.5rem;
        height: 1.5rem;
        padding: 0;
        border: 2px solid white;
        border-radius: 50%;
        background: var(--success);
        color: white;
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
        cursor: pointer;
        animation: appear calc(var(--motion) * 0.25s);
      }
      .dot button:focus-visible {
        outline: 2px solid var(--accent);
      }
      @keyframes appear {
        from {
          scale: 0;
          opacity: 0;
        }
      }
      .hint {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        font-size: var(--font-size-14);
        color: var(--ink-soft);
      }
      .hint span {
        flex: 1;
      }
    `,
  ];

  @property({ type: Boolean }) livePreview = false;
  /**
   * The working copy that is drawn and edited. It can hold a new dot that has no label and is not
   * yet part of the value. It is not reactive, so a change here needs `requestUpdate` or a new
   * value to become visible.
   */
  private dots: PhotoAnnotation[] = [];
  /** The new dot whose label is asked for once it has been drawn. */
  private opening?: string;

  /**
   * Null as long as there is no address, because the `.picture` element is not drawn then. Callers
   * use that to leave early.
   */
  private get picture(): HTMLElement | null {
    return this.renderRoot.querySelector('.picture');
  }

  /**
   * Null and an empty address both become undefined, so one check for truth decides between the
   * picture and the capture control.
   */
  private get address(): string | undefined {
    const value = this.localValue as TaggedPicture | string | null | undefined;
    return (typeof value === 'string' ? value : value?.imageUrl) || undefined;
  }

  /**
   * The promise of the base class is kept and handed back, so the dots are there at once while the
   * caller can still wait for the loading.
   */
  protected override componentWillLoad(): void | Promise<void> {
    const loading = super.componentWillLoad();
    this.take();
    return loading;
  }

  /**
   * The comparison has to come before the call to super, which may replace `localValue`. Setting
   * the very same object again leaves the dots alone, so one that still waits for its label is not
   * lost.
   */
  protected override onValueSet(value: unknown): void {
    const isNews = value !== this.localValue;
    super.onValueSet(value);
    if (isNews) this.take();
  }

  /**
   * Works on a deep copy, because `takeLabel` writes into the dots and would otherwise change the
   * objects of the value. Each dot needs an id, as the keys of `repeat`, the element ids and the
   * drag handles all find it that way.
   */
  private take(): void {
    const { annotations = [] } = (this.localValue ?? {}) as TaggedPicture;
    this.dots = deepCopy(labelledDots(annotations)).map(
      (dot) => ({ ...dot, _id: dot._id ?? generateUniqueId() }) as PhotoAnnotation,
    );
  }

  /**
   * Without a picture a readonly field stays empty instead of offering the capture control.
   */
  protected override renderReadonly() {
    return this.address ? this.renderPicture(this.address) : nothing;
  }

  protected override renderEditable() {
    const { address } = this;
    // Both a new picture and null arrive here, and `onPicture` replaces the whole value in either
    // case.
    const listeners = { inputChanged: ({ detail }: CustomEvent<string | null>) => this.onPicture(detail) };
    return html`
      <div class="input-container">
        ${
          address
            ? [this.renderPicture(address), this.renderHint()]
            : lateElement(
                'zux-form-capture',
                { type: 'photo', allowLibrary: true, crop: 'free', disabled: this.disabled },
                { listeners },
              )
        }
      </div>
    `;
  }

  private renderHint() {
    return html`
      <div class="hint">
        <zux-icon name="info" size="small"></zux-icon>
        <span>${translateKey('ADDIMAGETAG')}</span>
        <zux-button size="small" fill="transparent" color="danger" @click=${() => this.onPicture(null)}>
          ${translateKey('REMOVEPICTURE')}
        </zux-button>
      </div>
    `;
  }

  private renderPicture(address: string) {
    // A press would give the focus to the first button of the field, and scroll there.
    const keepFocus = (event: Event): void => event.preventDefault();
    // The id is the key, so an element stays with its dot. If the first of three dots is deleted,
    // the other two keep their elements and drag handles and are merely renumbered from 2 and 3 to
    // 1 and 2.
    return html`
      <div class="picture" @click=${this.onClick}>
        <zux-img class="no-radius" contained src=${address} @mousedown=${keepFocus}></zux-img>
        ${repeat(
          this.dots,
          ({ _id }) => _id,
          (dot, index) => this.renderDot(dot, index + 1),
        )}
      </div>
    `;
  }

  /**
   * A click on a dot stops here, or it would reach the picture and place another dot. The button
   * itself reacts to clicks with a `detail` of 0, which come from the keyboard. Clicks of a
   * pointer have a higher count and are left to the `onClick` of the drag handle, so that one
   * press does not toggle the label twice.
   */
  private renderDot(dot: PhotoAnnotation, number: number) {
    return html`
      <div
        id=${dot._id ?? ''}
        class="dot"
        style=${styleMap(annotationStyle(dot, { dotSize: AUTHOR_DOT }))}
        @click=${(event: Event) => event.stopPropagation()}
      >
        <zux-tooltip
          editable
          placement="auto"
          .maxCharacters=${LONGEST_LABEL}
          .forceEditable=${isEmptyAnnotation(dot)}
          .content=${dot.text}
          @closeTooltip=${({ currentTarget }: Event) => this.takeLabel(dot, currentTarget as ZuxTooltip)}
          @deleteTooltip=${(event: Event) => this.onDeleted(event, dot)}
        >
          <button
            type="button"
            aria-label="${number}: ${dot.text ?? ''}"
            ?disabled=${this.disabled || this.isFixed}
            @click=${(event: MouseEvent) => event.detail || this.open(dot, null)}
          >
            ${number}
          </button>
        </zux-tooltip>
      </div>
    `;
  }

  /**
   * Closes the tooltips of all other dots, so that one label at most is being edited. The tooltip
   * is a direct child of the dot's element, whose id tells to which dot it belongs. A new dot
   * passes true, a click null.
   */
  private open(dot: PhotoAnnotation, isShown: boolean | null): void {
    for (const tip of this.renderRoot.querySelectorAll('zux-tooltip')) {
      const isOwn = tip.parentElement?.id === dot._id;
      void toggleAnnotationTooltip(tip, isOwn ? isShown : false);
    }
  }

  // Changes

  private onPicture(picture: string | null): void {
    // The dots belong to the former picture, so they go with it. Removing the picture stores null
    // and not an object without an address.
    this.dots = [];
    void this.setValue(picture ? { imageUrl: picture, annotations: [] } : null);
  }

  private readonly onClick = (event: MouseEvent): void => {
    const { picture, dots } = this;
    // The element is needed to measure the click, so without one no dot can be placed.
    if (!picture || this.disabled || this.isFixed || dots.length >= MOST_DOTS) return;
    // The radius is half of 24, so 12 pixels. The existing dots are passed along, and without a
    // result nothing changes.
    const dot = placeDotAtEvent(event, { radius: AUTHOR_DOT / 2, containerElement: picture }, dots);
    if (!dot) return;
    this.dots = [...dots, dot];
    // The tooltip of the new dot does not exist before the next drawing, so its id is kept for
    // `updated`. The value stays as it is until `takeLabel` has a text.
    this.opening = dot._id;
    this.requestUpdate();
  };

  /** Also takes the label that the author is still writing. */
  override async finishInput(): Promise<void> {
    // The list of elements is fixed at the start, so the loop goes on undisturbed when `takeLabel`
    // removes a dot. The dot is looked up afresh in each round, because `dots` may have been
    // replaced while waiting.
    for (const tip of this.renderRoot.querySelectorAll<ZuxTooltip>('zux-tooltip')) {
      const dot = this.dots.find(({ _id }) => _id === tip.parentElement?.id);
      if (dot && (await tip.getInstance())?.state.isVisible) await this.takeLabel(dot, tip);
    }
    // Comes last, so that the base class finishes with the labels already in the value.
    await super.finishInput();
  }

  /** In whatever way the author leaves a label, it counts. A dot without one disappears. */
  private async takeLabel(dot: PhotoAnnotation, tip: ZuxTooltip): Promise<void> {
    // An emptied editor falls back to the former text: clearing "Eye level" keeps "Eye level",
    // while a new dot stays without a label.
    const text = labelOf(await tip.getEditedText()) || dot.text;
    // During the wait the dot may have been deleted, or a new value may have replaced all dots by
    // copies. Its text must not be written then.
    if (!this.dots.includes(dot)) return;
    const isNew = text !== dot.text;
    dot.text = text;
    // Drops each dot that is still empty, not just this one. If the text is unchanged, a redraw is
    // enough to make them disappear and the value is not set again.
    this.dots = this.dots.filter((other) => !isEmptyAnnotation(other));
    if (isNew) await this.tell();
    else this.requestUpdate();
  }

  private onDeleted(event: Event, dot: PhotoAnnotation): void {
    event.stopPropagation();
    // Removed before anything else happens, so a `takeLabel` that follows from the closing tooltip
    // no longer finds the dot and leaves the value alone.
    this.dots = this.dots.filter((other) => other !== dot);
    void this.tell();
  }

  /**
   * Passes on what `labelledDots` returns for the working copy. The explicit update is needed
   * because `dots` is not reactive.
   */
  private async tell(): Promise<void> {
    this.requestUpdate();
    await this.setValue({ imageUrl: this.address, annotations: labelledDots(this.dots) as PhotoAnnotation[] });
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const { picture } = this;
    // Dots of a fixed or disabled field get no drag handle and cannot be moved.
    if (!picture || this.isFixed || this.disabled) return;
    for (const dot of this.dots) {
      // The id comes from the data and may hold characters with a meaning in a selector, hence the
      // escaping.
      const element = picture.querySelector<HTMLElement>(`[id="${CSS.escape(dot._id ?? '')}"]`);
      // Runs after each drawing, so elements that already have a handle are skipped.
      if (element && !dragHandleOf(element)) this.makeMovable(element, dot._id as string);
    }
    const opened = this.dots.find(({ _id }) => _id === this.opening);
    // Cleared before opening, so that later drawings do not open the label again.
    this.opening = undefined;
    if (opened) this.open(opened, true);
  }

  private makeMovable(element: HTMLElement, id: string): void {
    // Looks the dot up by id at the moment of the event. The handle outlives changes of `dots`, so
    // a dot remembered here could be an outdated copy.
    const dotOf = (): PhotoAnnotation | undefined => this.dots.find(({ _id }) => _id === id);
    createDragHandle(element, {
      bounds: this.picture ?? undefined,
      onClick: () => {
        const dot = dotOf();
        if (dot) this.open(dot, null);
      },
      // The coordinates take over the move first, then the drag offset returns to zero, so that
      // the move is not kept in both. A dot without a label is merely redrawn, since it does not
      // count as part of the value yet.
      onDragEnd: () => {
        const dot = dotOf();
        updateAnnotationCoords(dot, this.picture);
        setAnnotationLocalState(dot, { transform: { current: NOWHERE, previous: NOWHERE } });
        if (dot?.text) void this.tell();
        else this.requestUpdate();
      },
    });
  }
}
