/** The picture for a page or list without content. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { safeSvg, themeSvgColors } from '@helpers/svg-injector';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import { emptyStatePictures } from './empty-state-pictures';

/**
 * The SVG texts read so far, by picture name. All elements share them, and they stay for as long
 * as the page lives.
 */
const read = new Map<string, string>();

/**
 * Answers `undefined` on failure instead of throwing. Failures aren't kept, so a later call tries
 * again.
 */
async function readPicture(name: string): Promise<string | undefined> {
  const known = read.get(name);
  if (known) return known;
  // A failed connection becomes null, so the next line handles it together with an HTTP error. The
  // address is built on the document's base and not on the current route.
  const answer = await fetch(new URL(`assets/empty-state/${name}.svg`, document.baseURI)).catch(() => null);
  if (!answer?.ok) return undefined;
  const text = await answer.text();
  read.set(name, text);
  return text;
}

/** Loads the picture for "no network" ahead, as it can't be loaded without one. */
export const keepOfflinePicture = (): unknown => readPicture(emptyStatePictures['offline'] ?? 'offline');

@customElement('zux-empty-state')
export class ZuxEmptyState extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        justify-content: center;
        width: 100%;
        height: 12rem;
      }
      /* After a start without a network: the words below it must not slip out of sight. */
      :host([missing]) {
        display: none;
      }
      .picture,
      svg {
        width: 100%;
        height: 100%;
      }
    `,
  ];
  static override follows = ['theme'] as const;
  /**
   * Loading starts both here, when `type` changes, and on connecting; `loadPicture` copes with
   * runs that overlap.
   */
  static override watchers: Watchers<ZuxEmptyState> = { type: (state) => state.loadPicture() };

  @property() type?: string;
  /**
   * The picture before `themeSvgColors`, which `render` applies at each drawing so that the
   * colours can follow the theme.
   */
  @state() private content = '';

  override connectedCallback(): void {
    super.connectedCallback();
    void this.loadPicture();
  }

  async loadPicture(): Promise<void> {
    const { type } = this;
    // A missing or unknown type shows the picture 'error'.
    const name = emptyStatePictures[type ?? ''] ?? 'error';
    const text = await readPicture(name);
    // `type` may have changed during the wait. Without this check, a slow answer for the former
    // type could replace the picture of the present one.
    if (type !== this.type) return;
    // Without a picture the attribute hides the whole element; the next one that loads takes it
    // away again.
    this.toggleAttribute('missing', !text);
    if (!text) return;
    this.content = safeSvg(text)?.outerHTML ?? '';
    // The element may have been removed during the wait, and then nobody is told.
    if (this.isConnected) this.emit('loaded');
  }

  protected override render() {
    if (!this.content) return nothing;
    return html`
      <div class="picture" aria-hidden="true">${unsafeHTML(themeSvgColors(this.content))}</div>
    `;
  }
}
