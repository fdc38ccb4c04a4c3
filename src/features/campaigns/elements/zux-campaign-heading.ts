/** The heading of a campaign: picture, title, text, author, and when it was changed and published. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { linkedMarkup } from '@design-system/foundation/fields/user-markup';
import { type DateInput, formatDate } from '@helpers/dates';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-img';

/**
 * The part of a campaign that the heading reads. All fields are optional, so a partly loaded
 * record can be shown: a missing text, creator or date leaves out its piece, and a missing picture
 * or color has a replacement.
 */
export interface HeadedCampaign {
  title?: string;
  text?: string;
  color?: string;
  /**
   * Only the object form can bring a picture, through its _downloadURL. A plain string is treated
   * as if there were no picture.
   */
  icon?: { _downloadURL?: string } | string | null;
  /**
   * Name of an icon, used when there is no picture. If this is empty too, the icon is 'campaign'.
   */
  processIcon?: string | null;
  creator?: (AvatarUser & { _id?: string }) | null;
  /**
   * Shown as the date of creation, while _lmt below is shown as the date of the last change.
   */
  _ect?: DateInput;
  _lmt?: DateInput;
  publishedDate?: DateInput;
}

/** @fires edited */
@customElement('zux-campaign-heading')
export class ZuxCampaignHeadingComponent extends ZuxElement {
  /**
   * The sign spans three rows at the left, beside the title, the text and the facts, which share
   * the second column. The class short clips a text at 4.5em, and without it the text keeps its
   * full height.
   */
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr) auto;
        gap: var(--spacing-04) var(--spacing-16);
        align-items: start;
      }
      .sign {
        display: flex;
        align-items: center;
        justify-content: center;
        grid-row: span 3;
        width: 3.5rem;
        height: 3.5rem;
        border-radius: var(--border-radius-08);
        overflow: hidden;
        color: var(--light);
      }
      .sign zux-img {
        width: 100%;
        height: 100%;
      }
      h2 {
        margin: 0;
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        line-height: 1.25;
        overflow-wrap: anywhere;
      }
      .text {
        grid-column: 2;
        overflow-wrap: anywhere;
      }
      .text > :first-child {
        margin-top: 0;
      }
      .text > :last-child {
        margin-bottom: 0;
      }
      .text.short {
        max-height: 4.5em;
        overflow: hidden;
      }
      .facts {
        grid-column: 2;
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        gap: var(--spacing-04) var(--spacing-16);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .who {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-08);
      }
    `,
  ];

  /**
   * Lit draws again when another object is set here, not when a field of the same object changes.
   */
  @property({ attribute: false }) campaign?: HeadedCampaign | null;
  @property({ type: Boolean }) canEdit = false;
  /** Shows a long text in full. */
  @property({ type: Boolean }) alwaysExpanded = false;

  protected override render() {
    const { campaign, canEdit, alwaysExpanded } = this;
    if (!campaign) return nothing;
    const { title = '', text, creator, _ect, _lmt, publishedDate } = campaign;
    // Built on each render, so the label is translated anew each time. The arrow function keeps
    // this bound to the element when the button calls it.
    const edit = { icon: 'pen', label: translateKey('ZUVEXAEDIT'), action: () => this.emit('edited') };
    // The order of the children matters, since the grid places sign, title and button by it.
    // Without the right to edit, an empty span fills the cell of the button. The stored text is
    // translated first and then turned into markup, so links are looked for in the text that is
    // really shown.
    return html`
      ${renderSign(campaign)}
      <h2 dir="auto">${translateStoredText(title)}</h2>
      ${
        canEdit
          ? iconButton(edit)
          : html`
              <span></span>
            `
      }
      ${
        text
          ? html`
              <div class="text ${alwaysExpanded ? '' : 'short'}">${linkedMarkup(translateStoredText(text))}</div>
            `
          : nothing
      }
      <div class="facts">
        ${creator ? renderPerson(creator) : nothing} ${renderDate('CREATIONDATE', _ect)}
        ${renderDate('LASTMODIFICATIONDATE', _lmt)} ${renderDate('LASTPUBLISHEDDATE', publishedDate)}
      </div>
    `;
  }
}

function renderSign({ icon, processIcon, color }: HeadedCampaign): TemplateResult {
  // An icon { _downloadURL: 'a.png' } gives 'a.png'. The string 'star' gives undefined, and so
  // does null, and then the template falls back to processIcon.
  const picture = typeof icon === 'string' ? undefined : icon?._downloadURL;
  return html`
    <div class="sign" style="background:${color || 'var(--app-color)'}">
      ${
        picture
          ? html`
              <zux-img .src=${picture}></zux-img>
            `
          : html`
              <zux-icon name=${processIcon || 'campaign'}></zux-icon>
            `
      }
    </div>
  `;
}

/**
 * Missing names are dropped before joining, so a user with just the first name Ana gives 'Ana'
 * without a space at the end. The bdi element keeps a name written from right to left from
 * disturbing the text around it.
 */
const renderPerson = (user: AvatarUser) => html`
  <span class="who">
    <zux-avatar size="small" .user=${user}></zux-avatar>
    <bdi>${[user.firstName, user.lastName].filter(Boolean).join(' ')}</bdi>
  </span>
`;

/**
 * Label and date come together or not at all, so a campaign that has no publishedDate shows no
 * lonely label.
 */
const renderDate = (key: string, date?: DateInput) =>
  date
    ? html`
        <span>${translateKey(key)} ${formatDate(date, 'L')}</span>
      `
    : nothing;
