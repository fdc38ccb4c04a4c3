/** A small tile: a person with news, a picture or video, or an icon with its name. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { openActionSheet, showContextMenu } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-avatar';
import '../../widgets/zux-img';
import type { CardEntry } from '../card-entry';
import { ZuxCard } from '../zux-card';

/**
 * What the tile shows follows from the entry alone, while the classes on the host decide the icon
 * size and when the menu button can be seen.
 */
@customElement('zux-card-cell')
export class ZuxCardCellComponent extends ZuxCard {
  /**
   * On the web the menu button stays hidden until the tile is hovered or the button has keyboard
   * focus; elsewhere it is in sight all the time. The hiding rule and the hover rule weigh the
   * same, so the hover rule must stay after it to win. The ::after box widens the area that can be
   * clicked by 6px on each side.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        min-width: 0;
        color: var(--ink);
        font-size: var(--font-size-12);
      }
      .outer-container {
        display: flex;
        flex-direction: column;
        align-items: center;
        gap: var(--spacing-04);
      }
      .name {
        max-width: 100%;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .told {
        color: var(--ink-soft);
      }
      .picture,
      .sign {
        position: relative;
        display: flex;
        align-items: center;
        justify-content: center;
        width: 100%;
        aspect-ratio: 1;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        overflow: hidden;
      }
      .sign {
        width: 4rem;
      }
      zux-img {
        position: absolute;
        inset: 0;
      }
      .play {
        position: relative;
        display: flex;
        padding: var(--spacing-08);
        border-radius: 50%;
        background: var(--dark-40);
      }
      .more {
        all: unset;
        position: absolute;
        inset-block-start: var(--spacing-04);
        inset-inline-end: var(--spacing-04);
        display: flex;
        padding: var(--spacing-04);
        border-radius: 50%;
        background: var(--surface);
        box-shadow: var(--card-shadow);
        cursor: pointer;
      }
      :host(.web) .more:not(:focus-visible) {
        opacity: 0;
      }
      :host(.web:hover) .more,
      :host(.web.hovered) .more {
        opacity: 1;
      }
      .more:focus-visible {
        outline: 2px solid var(--accent);
      }
      .more::after {
        content: '';
        position: absolute;
        inset: -6px;
      }
    `,
  ];

  /**
   * A user wins over a picture, and a picture over an icon: an entry with both user and imgSrc
   * shows the avatar alone. The menu button is added to any of the three, but only when there is
   * at least one action.
   */
  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    return html`
      <div class="outer-container">
        ${entry.user ? renderUser(entry) : entry.imgSrc ? this.renderPicture(entry) : this.renderSign(entry)}
      </div>
      ${
        entry.actions?.length
          ? html`
              <button class="more" aria-label=${translateKey('MORE')} aria-haspopup="true" @click=${this.openActions}>
                <zux-icon name="more" size="small"></zux-icon>
              </button>
            `
          : nothing
      }
    `;
  }

  /**
   * Without "autocomplete" the size is medium, even if "autocomplete-mobile-display" is set; with
   * both it is extra-large, and with "autocomplete" alone it is large.
   */
  private get iconSize(): string {
    if (!this.has('autocomplete')) return 'medium';
    return this.has('autocomplete-mobile-display') ? 'extra-large' : 'large';
  }

  /**
   * Draws one round sign over the picture for each media icon, and none when the list is missing.
   * The sign is positioned so that it lies above the picture, which fills the square.
   */
  private renderPicture({ imgSrc, mediaIcons, isGridCell, title }: CardEntry) {
    return html`
      <div class="picture">
        <zux-img .src=${imgSrc} .instant=${isGridCell ?? false}></zux-img>
        ${(mediaIcons ?? []).map(
          ({ name }) => html`
            <span class="play"><zux-icon name=${name} size=${this.iconSize} color="light"></zux-icon></span>
          `,
        )}
      </div>
      ${renderName(title)}
    `;
  }

  /**
   * The folder stands in only for an icon that is null or undefined; an empty name is passed on as
   * it is.
   */
  private renderSign({ icon, title }: CardEntry) {
    return html`
      <div class="sign"><zux-icon name=${icon ?? 'folder'} size=${this.iconSize}></zux-icon></div>
      ${renderName(title)}
    `;
  }

  /**
   * Opens the actions as a context menu on the web and as an action sheet elsewhere. Only the
   * context menu reports its opening and closing, through moreActionsClicked with true and then
   * false.
   */
  private readonly openActions = async (event: Event): Promise<void> => {
    // Keeps the click on the button from also counting as a click on the tile or on something
    // around it.
    event.stopPropagation();
    // Must be read before the first await, because the browser clears currentTarget once the event
    // has been handled.
    const hostElement = event.currentTarget as HTMLElement;
    // The icons are removed on copies, so the actions of the entry keep theirs.
    const buttons = (this.entry?.actions ?? []).map((button): ButtonConfig => ({ ...button, icon: null }));
    // Wraps the event in an object with an emit method, the form in which the context menu is
    // given its two callbacks.
    const told = (isOpen: boolean) => ({ emit: () => this.emit('moreActionsClicked', isOpen) });
    if (!isWebHost(this)) {
      await openActionSheet(buttons);
      return;
    }
    const [contextMenuOpened, contextMenuClosed] = [told(true), told(false)];
    await showContextMenu(null, { hostElement, contentButtons: buttons, contextMenuOpened, contextMenuClosed });
  };
}

const renderName = (title: CardEntry['title']) =>
  title
    ? html`
        <div class="name">${title}</div>
      `
    : nothing;

/**
 * Shows the first name, then title and date as softer lines, leaving out whichever is empty.
 * Without avatarParams all four story and video flags are false.
 */
const renderUser = ({ user, title, date, avatarParams = {}, isGridCell }: CardEntry) => html`
  <zux-avatar
    size="extra-large"
    .user=${user}
    .hasViewedStory=${avatarParams.hasViewedStory ?? false}
    .hasStoryToView=${avatarParams.hasStoryToView ?? false}
    .hasLiveVideo=${avatarParams.hasLiveVideo ?? false}
    .hasRecordedVideo=${avatarParams.hasRecordedVideo ?? false}
    .instant=${isGridCell ?? false}
  ></zux-avatar>
  <div class="name">${user?.firstName}</div>
  ${[title, date].map((line) =>
    line
      ? html`
          <div class="name told" dir="auto">${line}</div>
        `
      : nothing,
  )}
`;
