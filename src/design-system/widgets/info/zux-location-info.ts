/** The people to contact in a store, and the information that the store gives about itself. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { linkedMarkup, userMarkup } from '../../foundation/fields/user-markup';
import { designSystemPipes } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Every field may be missing, null or empty; these cases are treated alike, and the field is then
 * left out.
 */
export interface LocationContact {
  /** May contain markup. */
  info?: string | null;
  /**
   * Drawn through the markup helper, unlike the e-mail address and the phone number, which are
   * bound as plain text.
   */
  contactname?: string | null;
  contactemail?: string | null;
  contactphone?: string | null;
}

@customElement('zux-location-info')
export class ZuxLocationInfo extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        gap: var(--spacing-16);
        font-size: var(--font-size-14);
        overflow-wrap: anywhere;
      }
      :host(.empty) {
        display: none;
      }
      section {
        display: grid;
        gap: var(--spacing-04);
        justify-items: start;
      }
      h3 {
        margin: 0;
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-700);
      }
      a {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-08);
        color: inherit;
        text-decoration: none;
      }
      a:hover {
        text-decoration: underline;
      }
      :host(.mobile) a {
        min-height: 2.5rem;
      }
      zux-icon {
        color: var(--ink-soft);
      }
      .info {
        line-height: 1.5;
      }
    `,
  ];

  @property({ attribute: false }) location?: LocationContact | null;

  /**
   * Hides the whole element when none of the four fields has a value, so that its grid gap and an
   * empty box don't show. A missing location falls back to an empty object and counts as empty.
   * The test must name every field that the drawing uses: a field added only there would stay
   * invisible in a store that has nothing else.
   */
  protected override hostClasses() {
    const { info, contactname, contactemail, contactphone } = this.location ?? {};
    return { empty: !info && !contactname && !contactemail && !contactphone };
  }

  protected override render() {
    const { info, contactname, contactemail, contactphone } = this.location ?? {};
    const link = (icon: string, scheme: string, target?: string | null) =>
      target
        ? html`
            <a href="${scheme}:${target}">
              <zux-icon name=${icon} size="small"></zux-icon>
              <span dir="ltr">${target}</span>
            </a>
          `
        : nothing;
    // The two parts are independent: the heading appears as soon as one contact field is filled,
    // and the information can stand alone without it. The information passes through the https
    // pipe first and is turned into linked markup after that.
    return html`
      ${
        contactname || contactemail || contactphone
          ? html`
              <section>
                <h3>${translateKey('MAINCONTACT')}</h3>
                ${contactname ? userMarkup(contactname) : nothing} ${link('email', 'mailto', contactemail)}
                ${link('phone', 'tel', contactphone)}
              </section>
            `
          : nothing
      }
      ${
        info
          ? html`
              <div class="info">${linkedMarkup(designSystemPipes.https.transform(info))}</div>
            `
          : nothing
      }
    `;
  }
}
