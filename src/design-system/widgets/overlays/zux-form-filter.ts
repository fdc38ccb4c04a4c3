/** A compact filter: one line with its present state, and a box with the options below. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { ZuxElement } from '../../foundation/zux-element';
import './zux-context-dialog';
import { formFilterStyles } from './zux-form-filter.styles';

@customElement('zux-form-filter')
export class ZuxFormFilter extends ZuxElement {
  static override styles = [baseStyles, formFilterStyles];

  @property() icon?: string;
  /** The present state of the filter, in words. */
  @property() caption?: string;
  /** The text key of what stands there without a caption. */
  @property() placeholder = '';
  @property({ reflect: true }) size: 'small' | 'medium' | 'large' = 'medium';
  @property({ reflect: true }) color: 'stable-alt' | 'stable-light' | 'light' = 'light';
  @property({ type: Boolean, reflect: true }) expanded = false;

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener('click', this.onDocumentClick);
    this.addEventListener('keydown', this.onEscape);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener('click', this.onDocumentClick);
  }

  protected override render() {
    const size = this.size === 'large' ? 'medium' : 'small';
    const placeholder = translateKey(this.placeholder);
    return html`
      <div
        class="field ${this.icon ? 'with-icon' : ''}"
        title=${this.caption || placeholder}
        @click=${this.toggle}
        @keydown=${this.onKeyDown}
      >
        ${
          this.icon
            ? html`
                <zux-icon name=${this.icon} size=${size}></zux-icon>
              `
            : nothing
        }
        <input
          readonly
          role="combobox"
          aria-expanded=${this.expanded}
          aria-label=${placeholder}
          placeholder=${placeholder}
          .value=${this.caption ?? ''}
        />
        <zux-icon name=${this.expanded ? 'arrow-up' : 'arrow-down'} size=${size}></zux-icon>
      </div>
      <zux-context-dialog ?hidden=${!this.expanded}>
        <header>
          <span>${this.caption || placeholder}</span>
          ${
            this.caption
              ? html`
                  <button class="clear" @click=${() => this.emit('clear')}>${translateKey('CLEAR')}</button>
                `
              : nothing
          }
        </header>
        <div class="options"><slot></slot></div>
        <button class="done" @click=${this.close}>${translateKey('ZUVEXADONE')}</button>
      </zux-context-dialog>
    `;
  }

  /**
   * Aligns the box with the end of the field where it would otherwise reach out of the window, and shows it where it opens below the
   * visible part of a dialog.
   */
  protected override updated(changed: PropertyValues<this>): void {
    // A field in use scrolls to its caret, which a new text puts at the end.
    if (changed.has('caption')) this.renderRoot.querySelector('input')?.setSelectionRange(0, 0);
    if (!changed.has('expanded') || !this.expanded) return;
    const box = this.renderRoot.querySelector('zux-context-dialog');
    box?.classList.remove('at-end');
    const { left = 0, right = 0 } = box?.getBoundingClientRect() ?? {};
    box?.classList.toggle('at-end', left < 0 || right > document.documentElement.clientWidth);
    box?.scrollIntoView({ block: 'nearest' });
  }

  private readonly toggle = (): void => {
    this.expanded = !this.expanded;
    if (!this.expanded) this.emit('finish');
  };

  private readonly onDocumentClick = (event: Event): void => {
    if (this.expanded && !event.composedPath().includes(this)) this.toggle();
  };

  private readonly onEscape = (event: KeyboardEvent): void => {
    if (!this.expanded || event.key !== 'Escape') return;
    event.preventDefault();
    this.close();
  };

  /** Where the box was, the keyboard goes on with the field. */
  private readonly close = (): void => {
    this.toggle();
    this.renderRoot.querySelector('input')?.focus();
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    if (!['Enter', ' '].includes(event.key)) return;
    event.preventDefault();
    this.toggle();
  };
}
