/** A field in which an author creates a scratch card: its cover, and the picture or text below it. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import type { ScratchSide } from '../games/zux-scratch-card';

/**
 * Options shared by the picture fields of both halves. The value and the disabled state are added
 * for each of them.
 */
const PICTURE = {
  type: 'photo',
  size: 'medium',
  maxWidth: 400,
  maxHeight: 400,
  crop: 'square',
  allowLibrary: true,
  allowUnsplash: true,
};

/**
 * The answer is a pair whose first entry is the cover and whose second is the hidden side. Each
 * input builds a new version of its half and hands both to `take`, which stores the pair and has
 * the field drawn again from `halves`.
 */
@customElement('zux-scratch-card-creator')
export class ZuxScratchCardCreatorComponent extends ZuxCompositeField<ScratchSide[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        display: flex;
        flex-wrap: wrap;
        align-items: flex-start;
        gap: var(--spacing-24);
        padding: var(--spacing-16);
      }
      section {
        flex: 1;
        display: grid;
        gap: var(--spacing-08);
        min-width: 10rem;
      }
      .hidden-content {
        flex-basis: 55%;
      }
      h4 {
        margin: 0;
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * Gives two objects even if the value is null, missing or too short, so the drawing needs no
   * checks. A value of `[{}]`, for example, becomes `[{}, {}]`.
   */
  private get halves(): [ScratchSide, ScratchSide] {
    const [cover = {}, hidden = {}] = (this.localValue as ScratchSide[] | null | undefined) ?? [];
    return [cover, hidden];
  }

  /**
   * Both halves have to be passed, also the one that has not changed, because the pair replaces
   * the former answer as a whole. The update is requested so that a newly chosen mode brings up
   * its inputs.
   */
  private take(cover: ScratchSide, hidden: ScratchSide): void {
    void this.setValue([cover, hidden]);
    this.requestUpdate();
  }

  protected override renderReadonly() {
    return lateElement('zux-scratch-card', { scratchValues: this.halves, readonly: true });
  }

  /**
   * Choosing a cover picture also sets the cover's mode to IMAGE. A new mode for the hidden side
   * starts it afresh: from a text "Well done" with a colour, a change to IMAGE leaves only `{
   * mode: 'IMAGE' }`, so no remains of the other mode are stored.
   */
  protected override renderEditable() {
    const [cover, hidden] = this.halves;
    const { disabled } = this;
    const picture = (value: unknown, take: (image: unknown) => void) =>
      lateElement(
        'zux-form-capture',
        { ...PICTURE, value, disabled },
        { listeners: { inputChanged: ({ detail }: CustomEvent) => take(detail) } },
      );
    // Each id serves twice, as the mode that is stored and as the key of its label.
    const modes = ['IMAGE', 'TEXT'].map((_id) => ({ _id, title: translateKey(_id) }));
    return html`
      <div class="input-container">
        <section>
          <h4>${translateKey('CONTENT')}</h4>
          ${picture(cover.image, (image) => this.take({ ...cover, mode: 'IMAGE', image }, hidden))}
        </section>
        <section class="hidden-content">
          <h4>${translateKey('HIDDENCONTENT')}</h4>
          ${lateElement(
            'zux-form-radio',
            { options: modes, flow: 'column', value: hidden.mode, disabled, ariaLabel: translateKey('HIDDENCONTENT') },
            { listeners: { inputChanged: ({ detail }: CustomEvent<ScratchSide['mode']>) => this.take(cover, { mode: detail }) } },
          )}
          ${hidden.mode === 'IMAGE' ? picture(hidden.image, (image) => this.take(cover, { ...hidden, image })) : nothing}
          ${hidden.mode === 'TEXT' ? this.renderText(cover, hidden) : nothing}
        </section>
      </div>
    `;
  }

  /**
   * Only drawn while the hidden side has the mode TEXT.
   */
  private renderText(cover: ScratchSide, hidden: ScratchSide) {
    const { disabled } = this;
    // The hidden side is read anew when the event arrives, not taken from the last drawing.
    // Otherwise a colour chosen shortly after a text could bring back the text from before. The
    // computed key lets one function serve both inputs.
    const listen = (member: 'text' | 'bgColor') => ({
      listeners: { inputChanged: ({ detail }: CustomEvent<string>) => this.take(cover, { ...this.halves[1], [member]: detail }) },
    });
    return html`
      ${lateElement('zux-form-text-area', { value: hidden.text, disabled, ariaLabel: translateKey('TEXT') }, listen('text'))}
      <h4>${translateKey('BACKGROUNDCOLOR')}</h4>
      ${lateElement('zux-form-color-field', { value: hidden.bgColor, allowOther: true, rteColors: true, disabled }, listen('bgColor'))}
    `;
  }
}
