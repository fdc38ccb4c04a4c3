/** Greets the user at the top of a page, or says what an empty part of a page is for. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatDay } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import type { AvatarUser } from '../zux-avatar';

/** Each greeting is used until this hour. */
const GREETINGS: [until: number, key: string][] = [
  [5, 'GOODEVENING'],
  [12, 'GOODMORNING'],
  [18, 'GOODAFTERNOON'],
  [24, 'GOODEVENING'],
];

@customElement('zux-welcome-banner')
export class ZuxWelcomeBanner extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        margin-bottom: 0.75rem;
        color: var(--ink);
      }
      h1,
      h2 {
        margin: 0;
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        line-height: 1.3;
        text-wrap: balance;
      }
      p {
        margin: var(--spacing-04) 0 0;
        color: var(--ink-soft);
      }
      /* In some languages, weekdays begin with a small letter. */
      p::first-letter {
        text-transform: uppercase;
      }
    `,
  ];

  /**
   * Supplies the first name for the greeting. Having a user at all also brings up today's date
   * when `subText` is unset.
   */
  @property({ attribute: false }) user?: AvatarUser | null;
  /** Texts or text keys that replace the greeting. */
  @property() mainText?: string;
  /**
   * Takes the place of the date. An empty string counts as unset.
   */
  @property() subText?: string;

  /**
   * The greeting is an `h1`, whereas a `mainText` is drawn as an `h2`.
   */
  protected override render() {
    // Without `subText` and without a user this is empty, and the paragraph is left out.
    const subText = this.subText ? translateKey(this.subText) : this.user ? formatDay(new Date()) : '';
    return html`
      ${
        this.mainText
          ? html`
              <h2>${translateKey(this.mainText)}</h2>
            `
          : html`
              <h1>${this.greeting}</h1>
            `
      }
      ${
        subText
          ? html`
              <p>${subText}</p>
            `
          : nothing
      }
    `;
  }

  private get greeting(): string {
    const hour = new Date().getHours();
    // The first row whose limit lies above the hour wins, so the rows must stay in ascending
    // order: 4 gives GOODEVENING, 5 GOODMORNING, 12 GOODAFTERNOON and 18 GOODEVENING again. Hours
    // end at 23, so the last row catches all that remain.
    const [, key = ''] = GREETINGS.find(([until]) => hour < until) ?? [];
    const name = this.user?.firstName;
    // A name selects the longer key, such as GOODMORNINGTO, and fills its `name`.
    return name ? translateKey(`${key}TO`, { name }) : translateKey(key);
  }
}
