/** The flag of a country. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, hasText, translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-flag')
export class ZuxFlag extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: inline-block;
        width: var(--spacing-24);
        vertical-align: middle;
      }
      img {
        display: block;
        width: 100%;
        border-radius: inherit;
      }
      :host([shape='circle']) {
        border-radius: 50%;
      }
      :host([has-shadow]) {
        box-shadow: var(--shadow-01);
      }
    `,
  ];

  /** A code of two letters. For a language code such as "en", the flag of its country is shown. */
  @property() country = 'GB';
  @property({ reflect: true }) shape: 'square' | 'rectangular' | 'circle' = 'square';
  @property({ type: Boolean, attribute: 'has-shadow', reflect: true }) hasShadow = false;

  protected override render() {
    if (!this.country) return nothing;
    const code = this.country.toLowerCase() === 'en' ? 'gb' : this.country.toLowerCase();
    const format = this.shape === 'rectangular' ? '4x3' : '1x1';
    return html`
      <img src="./assets/flag/${format}/${code}.svg" alt=${nameOf(code.toUpperCase())} />
    `;
  }
}

/** The name of a country in the user's language: from the client's texts, or else from the browser. */
function nameOf(code: string): string {
  const key = `COUNTRYCODE${code}`;
  if (hasText(key) || !/^[A-Z]{2}$/.test(code)) return translateKey(key);
  return new Intl.DisplayNames(standardLanguageTag(currentLanguageCode()), { type: 'region' }).of(code) ?? code;
}
