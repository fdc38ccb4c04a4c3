/**
 * Offers the translation of what somebody wrote, and shows it below.
 *
 * @fires translationToggled
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { typedMarkdown, userMarkdown } from '../foundation/fields/user-markup';
import { translateKey } from '@helpers/texts';
import '../foundation/components/zux-loader';
import { presentToast } from '../foundation/overlays/presenters';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

/**
 * A click runs toggle, which calls load through fetchText if no translation is there yet, then
 * flips shown and reports it. A changed source resets this state in willUpdate.
 */
@customElement('zux-card-translation')
export class ZuxCardTranslation extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        flex: 1 1 100%;
      }
      .text {
        margin: var(--spacing-04) 0;
        padding-inline-start: var(--spacing-08);
        border-inline-start: 2px solid var(--line);
      }
      .text > :is(p, ul, ol) {
        margin-block: 0 var(--spacing-08);
      }
      button {
        all: unset;
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: var(--spacing-32);
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
        cursor: pointer;
      }
    `,
  ];

  /** The original text; another text needs another translation. */
  @property() source?: string;
  /** Fetches the translation, once for each text. */
  @property({ attribute: false }) load?: () => Promise<string | undefined>;
  /** A translation that is there already. */
  @property() translatedText?: string;
  /** The texts are markup, as in posts. */
  @property({ type: Boolean }) formatted = false;
  /** Whether the reader has opened the translation. */
  @property({ type: Boolean }) shown = false;
  /**
   * Doubles as the lock against a second request and as the sign for the loader.
   */
  @state() private isTranslating = false;

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // On the first update source always counts as changed if it was given; leaving here keeps a
    // translation or an open state that the parent passed in at the start.
    if (!changed.has('source') || !this.hasUpdated) return;
    // A value that arrives together with the new source belongs to it and is kept; only what was
    // left from the old text is reset.
    if (!changed.has('shown')) this.shown = false;
    if (!changed.has('translatedText')) this.translatedText = undefined;
  }

  protected override render() {
    const { shown: showTranslatedText, translatedText, isTranslating } = this;
    return html`
      <div class=${showTranslatedText ? 'active' : ''}>
        ${
          showTranslatedText && translatedText
            ? html`
                <div class="text" dir="auto">${(this.formatted ? userMarkdown : typedMarkdown)(translatedText)}</div>
              `
            : nothing
        }
        <button aria-busy=${isTranslating} aria-expanded=${showTranslatedText} @click=${this.toggle}>
          ${translateKey(showTranslatedText ? 'HIDETRANSLATION' : 'SEETRANSLATION')}
          ${
            isTranslating
              ? html`
                  <zux-loader size="small"></zux-loader>
                `
              : nothing
          }
        </button>
      </div>
    `;
  }

  private async toggle(event: Event): Promise<void> {
    // Keeps the click from also reaching a handler on an element around this one, such as a card
    // that opens.
    event.stopPropagation();
    if (this.isTranslating) return;
    if (!this.shown && !this.translatedText) await this.fetchText();
    // Opens only if there is a text by now, so an empty answer leaves it closed. The event is sent
    // in either case, and listeners have to read isShown.
    this.shown = !this.shown && Boolean(this.translatedText);
    this.emit('translationToggled', { text: this.translatedText, isShown: this.shown });
  }

  private async fetchText(): Promise<void> {
    this.isTranslating = true;
    try {
      let asked: string | undefined;
      // The author may correct the text while it is being translated.
      do {
        // Remembers which text the request is for. If source changes from A to B during the wait,
        // the answer for A is replaced by a second call of load.
        asked = this.source;
        this.translatedText = await this.load?.();
      } while (asked !== this.source);
      // A missing load or an empty answer is turned into an error, so the reader gets the same
      // message as when load fails.
      if (!this.translatedText) throw new Error('There is no translation');
    } catch {
      void presentToast({ message: translateKey('UNKNOWN_ERROR') });
    } finally {
      // Runs after success and failure alike; otherwise the button would ignore all further
      // clicks.
      this.isTranslating = false;
    }
  }
}
