/** The top of a person's page: name, picture, earned points, and buttons to contact the person. */
import { roleName } from '@helpers/role-name';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { renderButtonFromConfig } from '../../foundation/components/render-button';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import type { ProfileUser } from '../people/zux-user-profile';
import '../zux-avatar';
import '../zux-tag';

/**
 * @fires chat
 * @fires videocall
 * @fires call
 * @fires edit
 */
@customElement('zux-profile-summary')
export class ZuxProfileSummary extends ZuxElement {
  /**
   * The corners are positioned absolutely, so their buttons take no cell of the two-column grid,
   * while the row of actions spans both columns. The class for what is still to come hides by
   * visibility and not by display: the box keeps its height, which holds the content below in
   * place.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: grid;
        grid-template-columns: auto minmax(0, 1fr);
        align-items: center;
        gap: var(--spacing-16);
        padding: var(--spacing-08) 0 var(--spacing-16);
        color: var(--ink);
      }
      .corner {
        position: absolute;
        top: var(--spacing-16);
        display: flex;
        gap: var(--spacing-08);
      }
      .left {
        inset-inline-start: var(--spacing-16);
      }
      .right {
        inset-inline-end: var(--spacing-16);
      }
      .picture {
        all: unset;
        position: relative;
        display: grid;
        border-radius: 50%;
        cursor: pointer;
      }
      .picture:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
      .change {
        position: absolute;
        inset-block-end: 0;
        inset-inline-start: 0;
        display: flex;
        padding: var(--spacing-04);
        border-radius: 50%;
        background: var(--surface);
        box-shadow: var(--toast-shadow);
      }
      .person {
        display: grid;
        justify-items: start;
        gap: var(--spacing-04);
        min-width: 0;
        overflow-wrap: anywhere;
      }
      h1,
      h2 {
        margin: 0;
        font-size: var(--font-size-20);
        font-weight: var(--font-weight-900);
      }
      .impersonating {
        opacity: 0.5;
      }
      .second {
        font-size: var(--font-size-14);
        color: var(--ink-soft);
      }
      .coming {
        visibility: hidden;
      }
      .actions {
        grid-column: 1 / -1;
        display: flex;
        flex-wrap: wrap;
        gap: 0.5rem;
        width: 100%;
        --button-width-container: 100%;
        --button-height: 2.5rem;
        --button-padding: var(--spacing-04);
      }
      .actions > * {
        flex: 1 1 0;
      }
      :host(.web) .actions {
        max-width: 21.875rem;
      }
      :host(.web) {
        gap: var(--spacing-24);
      }
      :host(.web.personal) zux-tag {
        --tag-font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * Without a user nothing is drawn. Hand over a new object to show a change: Lit compares by
   * identity, so a field changed in place starts no redraw.
   */
  @property({ attribute: false }) user?: ProfileUser | null;
  /** Shows the profile of the signed-in user. */
  @property({ type: Boolean }) personalView = false;
  /** Shows buttons to contact the person. */
  @property({ type: Boolean }) showUserActions = false;
  /** Null for people without points. Until the points are known, an empty line keeps their place, so that nothing below it moves. */
  @property({ type: Number }) earnedPoints?: number | null;
  /** In a preview nobody can be called. */
  @property({ type: Boolean }) isPreview = false;
  /**
   * Only passed on to the picture.
   */
  @property({ type: Boolean }) isOnline = false;
  /** An administrator acts as this user, whose profile he cannot change. */
  @property({ type: Boolean }) isImpersonating = false;
  /**
   * Takes effect only with the contact buttons switched on and outside the personal view.
   */
  @property({ type: Boolean }) canChatSingle = false;
  /**
   * Bound to the same conditions as the chat. A phone call has no such switch; it depends on
   * whether the user has a number.
   */
  @property({ type: Boolean }) canVideoCall = false;
  /**
   * Null or an empty list leaves the corner out.
   */
  @property({ attribute: false }) leftHeaderButtons: ButtonConfig[] = [];
  @property({ attribute: false }) rightHeaderButtons: ButtonConfig[] = [];
  /** The summary itself opens no dialogs; this is for pages that pass the same settings on to other elements. */
  @property({ attribute: false }) modalHost?: Element | null;

  /**
   * The class matters only together with the web class on the host, where it enlarges the text of
   * the role tag.
   */
  protected override hostClasses() {
    return { personal: this.personalView };
  }

  /**
   * Draws the corners, the picture, the lines about the person and the contact buttons. The role
   * has three cases. A loaded role wins: the title 'Seller' is shown. A reference without its role
   * gives a hidden tag with a non-breaking space, even if the user has a plain role text, so that
   * no other name flashes up first. Without a reference the plain text is shown, such as 'Store
   * manager', or no tag at all if that is missing too.
   */
  protected override render() {
    const { user } = this;
    if (!user) return nothing;
    // The name of the role may arrive later than the user: an empty line keeps its place.
    const role = user.aclRole?.title ?? (user.aclRoleRef ? undefined : user.role);
    // Missing parts are dropped before joining, so no separator is left over: company and location
    // give 'Marigold Stores · Lyon Part-Dieu', the company alone just 'Marigold Stores'.
    const details = [user.company, user.location?.title].filter(Boolean).join(' · ');
    // Null and undefined must stay distinct here. Null leaves the line out, undefined draws a
    // hidden line with 0 that keeps the height, and a number, 0 included, is shown rounded. A
    // loose comparison with null would remove the placeholder and let the content below jump when
    // the points arrive.
    const points = this.earnedPoints;
    // The picture is a button only in the personal view and not while impersonating; otherwise it
    // is just a picture. The name is the main heading on one's own page and a second-level one
    // elsewhere. Contact buttons are left out of the personal view even if they are switched on.
    return html`
      ${this.renderCorner('left', this.leftHeaderButtons)} ${this.renderCorner('right', this.rightHeaderButtons)}
      ${this.personalView && !this.isImpersonating ? this.renderOwnPicture(user) : this.renderPicture(user)}
      <div class="person ${this.isImpersonating ? 'impersonating' : ''}">
        ${
          this.personalView
            ? html`
                <h1>${userDisplayName(user)}</h1>
              `
            : html`
                <h2>${userDisplayName(user)}</h2>
              `
        }
        ${
          role || user.aclRoleRef
            ? html`
                <zux-tag class=${role ? '' : 'coming'} size=${this.personalView ? 'medium' : 'small'}>
                  ${role ? roleName(role) : '\u00a0'}
                </zux-tag>
              `
            : nothing
        }
        ${
          details
            ? html`
                <span class="second">${details}</span>
              `
            : nothing
        }
        ${
          points === null
            ? nothing
            : html`
                <span class="second points ${points === undefined ? 'coming' : ''}">
                  <zux-icon name="star" size="small"></zux-icon>
                  ${Math.round(points ?? 0)} ${translateKey('POINTUNIT', { smart_count: Math.round(points ?? 0) })}
                </span>
              `
        }
      </div>
      ${this.showUserActions && !this.personalView ? this.renderActions(Boolean(user.telephone)) : nothing}
    `;
  }

  /**
   * Used by itself and as the content of the button for one's own picture, so a change here shows
   * in both.
   */
  private renderPicture(user: ProfileUser) {
    return html`
      <zux-avatar size="extra-large" .user=${user} .isOnline=${this.isOnline}></zux-avatar>
    `;
  }

  /**
   * The label gives the button a name for screen readers, as it holds only a picture and an icon.
   * A click merely sends the edit event; the page has to do the rest.
   */
  private renderOwnPicture(user: ProfileUser) {
    return html`
      <button class="picture" aria-label=${translateKey('CHANGEPICTURE')} @click=${() => this.emit('edit')}>
        ${this.renderPicture(user)}
        <span class="change"><zux-icon name="camera" size="small"></zux-icon></span>
      </button>
    `;
  }

  /**
   * The side becomes a class name and must be 'left' or 'right' to match the styles. Those use
   * logical insets, so 'left' means the start of the line and lies on the right in right-to-left
   * pages.
   */
  private renderCorner(side: string, buttons?: ButtonConfig[] | null) {
    return buttons?.length
      ? html`
          <div class="corner ${side}">${buttons.map(renderButtonFromConfig)}</div>
        `
      : nothing;
  }

  private renderActions(hasPhone: boolean) {
    // The event names are sent as they stand here, so they must agree with the events documented
    // at the class. The order of the list is the order of the buttons; those not offered are
    // dropped, not disabled. An empty phone number counts as none.
    const actions = [
      { event: 'chat', icon: 'chat', text: 'CHAT', isOffered: this.canChatSingle },
      { event: 'videocall', icon: 'toggle-on-video', text: 'VIDEOCALL', isOffered: this.canVideoCall },
      { event: 'call', icon: 'phone', text: 'ZUVEXACALL', isOffered: hasPhone },
    ].filter(({ isOffered }) => isOffered);
    // In a preview the offered buttons stay visible but disabled, so the row looks as it will on
    // the real page.
    return html`
      <div class="actions">
        ${actions.map(
          ({ event, icon, text }) => html`
            <zux-button ?disabled=${this.isPreview} @click=${() => this.emit(event)}>
              <zux-icon slot="start" name=${icon} size="small"></zux-icon>
              ${translateKey(text)}
            </zux-button>
          `,
        )}
      </div>
    `;
  }
}
