/** The explanation that a lesson shows after an answer: which answer is right and why, with a document to read more. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-markdown';

/**
 * Up to three titled sections stand below each other in a fixed order: the answer, the reason and
 * the document. Nothing is requested or stored here.
 */
@customElement('zux-form-explanation')
export class ZuxFormExplanationComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        gap: var(--spacing-16);
      }
      h3 {
        margin: 0 0 var(--spacing-04);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      p {
        margin: 0;
        color: var(--success-ink);
        overflow-wrap: anywhere;
      }
      zux-markdown {
        color: var(--ink-soft);
      }
    `,
  ];

  /**
   * Rendered as plain text, unlike `text`, so markup in it appears literally.
   */
  @property() answer?: string | null;
  /** The explanation, in Markdown. */
  @property() text?: string | null;
  /**
   * An object, so it can only be set as a property.
   */
  @property({ attribute: false }) document?: object | null;

  protected override render() {
    // The local `document` hides the global one within this method.
    const { answer, text, document } = this;
    // A part whose value is null, undefined or empty leaves out its heading too.
    return [
      answer &&
        block(
          'CORRECTANSWER',
          html`
            <p dir="auto">${answer}</p>
          `,
        ),
      text &&
        block(
          'ZUVEXAWHY?',
          html`
            <zux-markdown .content=${text}></zux-markdown>
          `,
        ),
      document && block('EXTRA', lateElement('zux-form-document', { document })),
    ].map((part) => part || nothing);
  }
}

/**
 * Takes the key of the title, not the title itself. It may stand below the class because rendering
 * starts only after the module has been evaluated.
 */
const block = (title: string, content: unknown) => html`
  <section>
    <h3>${translateKey(title)}</h3>
    ${content}
  </section>
`;
