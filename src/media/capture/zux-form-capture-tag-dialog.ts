/** Asks for the tags of a photo. Closes with the chosen tags, or without data when the user leaves. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@forms/picking/zux-form-autocomplete';
import type { CaptureItem } from './photo-answer';
import { Thumbnails, isLocal } from './thumbnails';

/**
 * Works on its own selection and hands it over only through the save button, which stays disabled
 * until at least one tag is chosen. The events of the inner field are stopped here, so that
 * listeners outside don't take them for events of the form around the dialog.
 */
@customElement('zux-form-capture-tag-dialog')
export class ZuxFormCaptureTagDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      :host {
        --image-size: min(23.4375rem, 45vh);
      }
      .photo {
        height: var(--image-size);
        background: var(--sunken) center / contain no-repeat;
      }
      .choice {
        display: grid;
        gap: var(--spacing-08);
        padding: var(--spacing-16);
      }
      b {
        font-size: var(--font-size-16);
      }
      small {
        color: var(--ink-soft);
      }
      footer {
        flex: none;
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
        border-top: var(--border-width-01) solid var(--line);
      }
    `,
  ];

  /**
   * A file or an address. Local pictures are shown through a small copy, those on a server
   * directly.
   */
  @property({ attribute: false }) imageSrc?: CaptureItem;
  /**
   * The tags that the photo has already; null and undefined both mean none.
   */
  @property({ attribute: false }) value?: readonly string[] | null;
  /** The tags to choose from. */
  @property({ attribute: false }) tags: readonly string[] = [];
  /**
   * The selection while the dialog is open. Changes replace this list and leave value untouched,
   * so leaving the dialog discards them.
   */
  @state() private newValue: readonly string[] = [];
  /**
   * Copies are 1024 wide instead of the default 320, because the photo is shown large here. The
   * first call of copies.of returns no address yet, so the callback must ask for a new render once
   * the copy is ready.
   */
  private readonly copies = new Thumbnails(() => this.requestUpdate(), 1024);

  protected override componentWillLoad(): void {
    // Taken over once while loading; a later change of value doesn't reach the selection.
    this.newValue = this.value ?? [];
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Keeping nothing revokes the address of a finished copy, which would otherwise hold its
    // memory. A copy still being made finds its entry gone and is revoked when it is done.
    this.copies.keep([]);
  }

  protected override render() {
    const { imageSrc: photo = '' } = this;
    // Runs at each render, but the copy is made only once, as Thumbnails remembers the picture
    // from the first call.
    const address = isLocal(photo) ? this.copies.of(photo) : photo;
    return html`
      <header>${dialogHeading(this, translateKey('PREVIEW'))}</header>
      <main>
        <div class="photo" style=${address ? `background-image:url(${JSON.stringify(address)})` : ''}></div>
        <div class="choice">
          <b>${translateKey('ZUVEXATAGS')}</b>
          <zux-form-autocomplete
            class="tags"
            iconPrefix="tag"
            multiple
            .isLocal=${true}
            placeholder="SELECTTAG"
            aria-label=${translateKey('ZUVEXATAGS')}
            .value=${this.newValue}
            .values=${this.tags}
            @validityChanged=${(event: Event) => event.stopPropagation()}
            @fetchData=${(event: Event) => event.stopPropagation()}
            @inputChanged=${this.onChosen}
          ></zux-form-autocomplete>
          <small ?hidden=${this.newValue.length > 0}>${translateKey('TAGNEEDED')}</small>
        </div>
      </main>
      <footer>
        <zux-button
          class="full-width"
          size="large"
          color="app-color"
          ?disabled=${!this.newValue.length}
          @click=${() => dismissTopModal(this.newValue, this)}
        >
          ${translateKey('ZUVEXASAVE')}
        </zux-button>
      </footer>
    `;
  }

  private onChosen(event: CustomEvent<readonly string[] | null>): void {
    event.stopPropagation();
    // Brings the field's answer into one form: an empty value becomes an empty list, a single tag
    // 'shelf' becomes a list with 'shelf', and a list stays a list. The template relies on this
    // when it reads the length.
    this.newValue = isEmptyValue(event.detail) ? [] : [event.detail as string[]].flat();
  }
}
