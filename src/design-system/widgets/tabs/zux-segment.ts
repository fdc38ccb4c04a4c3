/** A row of equal fields, one of which is chosen. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Raising, ZuxElement, type Watchers } from '../../foundation/zux-element';

export interface SegmentValue {
  /** A text key. */
  label: string;
  icon?: string;
}

@customElement('zux-segment')
export class ZuxSegment extends ZuxElement {
  /**
   * The zero flex basis and zero minimum width make the fields equally wide whatever their labels.
   * A hidden separator uses `visibility`, so it keeps its width and the fields don't shift when
   * the choice moves. The chosen field caps the lightness of the app colour at 0.53: 0.7 becomes
   * 0.53, while 0.4 stays.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        --height: 2rem;
        display: flex;
        align-items: center;
        height: var(--height);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        font-size: var(--font-size-12);
      }
      :host([size='small']) {
        --height: 1.75rem;
      }
      :host([size='large']) {
        font-size: var(--font-size-14);
      }
      button {
        all: unset;
        box-sizing: border-box;
        display: flex;
        flex: 1 1 0;
        align-items: center;
        justify-content: center;
        gap: var(--spacing-08);
        height: 100%;
        min-width: 0;
        padding: 0 var(--spacing-08);
        border-radius: var(--border-radius-08);
        color: var(--ink);
        white-space: nowrap;
        cursor: pointer;
        user-select: none;
        transition: background calc(var(--motion) * 0.15s);
      }
      .selected {
        color: var(--light);
        background: oklch(from var(--app-color) min(l, 0.53) c h);
        box-shadow: var(--shadow-01);
        font-weight: var(--font-weight-700);
        cursor: default;
      }
      .separator {
        width: var(--border-width-01);
        height: 50%;
        background: var(--stable-alt-to-light-20);
      }
      .separator.hidden {
        visibility: hidden;
      }
    `,
  ];
  static override watchers: Watchers<ZuxSegment> = { initialIndex: (segment) => segment.onInitialIndexChange() };

  /**
   * An empty entry draws nothing but keeps its place, so the indexes that are set and reported
   * count empty entries too.
   */
  @property({ attribute: false }) values: (SegmentValue | null | undefined)[] = [];
  @property({ reflect: true }) size: 'small' | 'medium' | 'large' = 'medium';
  @property({ type: Number }) initialIndex = 0;
  @state() private selectedIndex = 0;

  /**
   * Overwrites the user's choice without raising `segmentSelected`.
   */
  onInitialIndexChange(): void {
    this.selectedIndex = this.initialIndex;
  }

  protected override componentWillLoad(): void {
    this.onInitialIndexChange();
  }

  protected override render() {
    const values = this.values ?? [];
    // The last filled entry gets no separator behind it. For [a, b, null] this is 1, so the row
    // doesn't end with a line after b. With no filled entry it is -1.
    const last = values.findLastIndex(Boolean);
    const iconSize = this.size === 'large' ? 'medium' : this.size;
    return values.map((value, index) => {
      if (!value) return nothing;
      const isSelected = index === this.selectedIndex;
      // True if the next filled entry is the chosen one, so that the separators on both sides of
      // the chosen field are hidden. For [a, null, c] with index 2 chosen, the search from a skips
      // the empty entry, finds 2 and hides the separator after a.
      const isBefore = this.selectedIndex === values.findIndex((other, place) => other && place > index);
      return html`
        <button class=${isSelected ? 'selected' : ''} aria-pressed=${isSelected} @click=${() => this.select(index)}>
          ${
            value.icon
              ? html`
                  <zux-icon name=${value.icon} size=${iconSize} color=${isSelected ? 'light' : 'stable'}></zux-icon>
                `
              : nothing
          }
          ${translateKey(value.label)}
        </button>
        ${
          index === last
            ? nothing
            : html`
                <span class="separator ${isSelected || isBefore ? 'hidden' : ''}"></span>
              `
        }
      `;
    });
  }

  /**
   * The new index is stored before the event goes out. The old index isn't compared, so a click on
   * the chosen field reports it again.
   */
  private select(index: number): void {
    this.selectedIndex = index;
    this.emit('segmentSelected', index);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-segment': Raising<
      ZuxSegment,
      {
        segmentSelected: number;
      }
    >;
  }
}
