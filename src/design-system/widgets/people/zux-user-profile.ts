/** The card of a person: name, picture, and how to contact him. */
import { roleName } from '@helpers/role-name';
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { dayOf, formatDate } from '@helpers/dates';
import { openLink } from '@helpers/open-link';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';
import type { AvatarUser } from '../zux-avatar';
import '../zux-tag';

/**
 * Every field added here may be missing or null, so an incomplete record is valid input. What has
 * no value simply isn't drawn.
 */
export interface ProfileUser extends AvatarUser {
  telephone?: string | null;
  company?: string | null;
  description?: string | null;
  /**
   * Used only when aclRole gives no title.
   */
  role?: string | null;
  aclRole?: { title?: string } | null;
  aclRoleRef?: string | null;
  location?: { title?: string; address?: string } | null;
  address?: string | null;
  hiringDate?: string | Date | null;
  dateOfBirth?: string | Date | null;
  tags?: string[] | null;
}

/** The detail of the event that a pressed row sends. */
export interface ProfileItem {
  icon: string;
  /**
   * A text key, translated when the row is drawn. The event therefore carries the key and not the
   * words on screen.
   */
  title: string;
  /**
   * Ready to show: dates are already formatted at this point.
   */
  value: string;
  /**
   * Its presence makes the row a button. The element never calls it; it travels in the detail of
   * 'clicked', and the listener decides whether to run it.
   */
  handler?: () => unknown;
}

@customElement('zux-user-profile')
export class ZuxUserProfile extends ZuxElement {
  /**
   * The rows clip what overflows, for the sake of their round corners, so the focus outline is
   * drawn inwards with a negative offset. Long values such as e-mail addresses may break anywhere
   * instead of widening the card, and pre-line keeps the line breaks of a description.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
        font-size: var(--font-size-16);
      }
      header {
        display: grid;
        justify-items: center;
        gap: var(--spacing-04);
        padding: var(--spacing-24) var(--spacing-16);
        text-align: center;
      }
      zux-avatar {
        margin-bottom: var(--spacing-08);
      }
      h2 {
        margin: 0;
        font-size: var(--font-size-20);
        font-weight: var(--font-weight-900);
      }
      .second {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        white-space: pre-line;
      }
      .tags {
        display: flex;
        flex-wrap: wrap;
        justify-content: center;
        gap: var(--spacing-04);
        padding-top: var(--spacing-08);
      }
      .rows {
        overflow: hidden;
        margin: 0 var(--spacing-16) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .row {
        all: unset;
        box-sizing: border-box;
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
        width: 100%;
        min-height: var(--spacing-56);
        padding: var(--spacing-08) var(--spacing-16);
      }
      .row + .row {
        border-top: 1px solid var(--line);
      }
      button.row {
        cursor: pointer;
      }
      button.row:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: -2px;
      }
      @media (hover: hover) {
        button.row:hover {
          background: var(--sunken);
        }
      }
      .row > zux-icon {
        --size: 1.25rem;
        color: var(--ink-soft);
      }
      .text {
        flex: 1;
        min-width: 0;
        display: grid;
        overflow-wrap: anywhere;
      }
      small {
        color: var(--ink-soft);
        font-size: var(--font-size-12);
      }
    `,
  ];

  @property({ attribute: false }) user?: ProfileUser | null;

  protected override render() {
    const { user } = this;
    // Until a user is set the card stays empty.
    if (!user) return nothing;
    // The fallback applies only to null and undefined. An empty title is kept, and then the role
    // line is left out.
    const role = user.aclRole?.title ?? user.role;
    // Worked out before the template, because the box around the rows is drawn only when there is
    // at least one. An empty box would still show its margin.
    const items = this.itemsOf(user);
    return html`
      <header>
        <zux-avatar size="extra-large" .user=${user}></zux-avatar>
        <h2>${userDisplayName(user)}</h2>
        ${role ? this.renderSecond(roleName(role)) : nothing} ${user.description ? this.renderSecond(user.description) : nothing}
        ${
          user.tags?.length
            ? html`
                <div class="tags">
                  ${user.tags.map(
                    (tag) => html`
                      <zux-tag>${tag}</zux-tag>
                    `,
                  )}
                </div>
              `
            : nothing
        }
      </header>
      ${
        items.length
          ? html`
              <div class="rows">${items.map((item) => this.renderItem(item))}</div>
            `
          : nothing
      }
    `;
  }

  private renderSecond(text: string): TemplateResult {
    return html`
      <span class="second">${text}</span>
    `;
  }

  /**
   * Both kinds of row share the same content and the class 'row', so the line between neighbours
   * appears whichever kinds meet. The bdi element keeps the direction of a value apart from its
   * surroundings, so a number such as +33 6 12 stays in order within right-to-left text.
   */
  private renderItem(item: ProfileItem): TemplateResult {
    const content = html`
      <zux-icon name=${item.icon}></zux-icon>
      <span class="text">
        <small>${translateKey(item.title)}</small>
        <bdi>${item.value}</bdi>
      </span>
    `;
    // Only rows with a handler can be pressed and reached by keyboard; the others are plain
    // blocks. The whole item goes into the event, so the listener gets key, value and handler
    // together.
    return item.handler
      ? html`
          <button class="row" @click=${() => this.emit('clicked', item)}>${content}</button>
        `
      : html`
          <div class="row">${content}</div>
        `;
  }

  /**
   * Lists all possible rows in the order of the screen and then drops those without a value. A
   * user with only an e-mail address and a company gets these two rows, in that order.
   */
  private itemsOf(user: ProfileUser): ProfileItem[] {
    const { email, telephone, company, location, address, hiringDate, dateOfBirth } = user;
    // Value may still be missing in this looser type; the filter at the end restores ProfileItem.
    // The handlers are built even for a missing address or number, but such items are dropped, so
    // no link to "mailto:undefined" gets out. A location title goes before the user's own address,
    // and a missing date is never handed to formatDate.
    const items: (Omit<ProfileItem, 'value'> & { value?: string | null })[] = [
      { icon: 'email', title: 'EMAIL', value: email, handler: () => openLink(`mailto:${email}`, '_system') },
      { icon: 'phone', title: 'TELEPHONE', value: telephone, handler: () => openLink(`tel:${telephone}`, '_system') },
      { icon: 'store', title: 'LOCATION', value: location?.title ?? address },
      { icon: 'company', title: 'COMPANY', value: company },
      { icon: 'calendar', title: 'MEMBERSINCE', value: hiringDate && formatDate(dayOf(hiringDate), 'L') },
      { icon: 'luxury-stars', title: 'BIRTHDAY', value: dateOfBirth && formatDate(dayOf(dateOfBirth), 'L') },
    ];
    // Drops null, undefined and the empty string alike. The type guard tells the compiler that
    // each value left is a string.
    return items.filter((item): item is ProfileItem => Boolean(item.value));
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-user-profile': Raising<
      ZuxUserProfile,
      {
        clicked: ProfileItem;
      }
    >;
  }
}
