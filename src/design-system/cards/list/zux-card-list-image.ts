/** The picture at the start of a row. It can also be an icon, initials, or the people of the record. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-avatar';
import '../../widgets/zux-badge';
import '../../widgets/zux-img';
import { ZuxCard } from '../zux-card';

/**
 * Fills the grid of two columns with two rows. Further people are left out without a count.
 */
const MAX_FACES = 4;

@customElement('zux-card-list-image')
export class ZuxCardListImageComponent extends ZuxCard {
  /**
   * `--face` is the size of the whole picture: the class `mobile` sets it outright, otherwise a
   * list can set it through `--row-face`. Small faces share it, so with a face of 56px and a gap
   * of 2px each one is (56 - 2) / 2 = 27px. The host is positioned because the badge and the play
   * sign are placed against its edges.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        --face: var(--row-face, var(--spacing-56));
        position: relative;
        display: block;
      }
      /* On a phone rows are a little lower. */
      :host(.mobile) {
        --face: var(--spacing-48);
      }
      zux-avatar[size='large'] {
        --size: var(--face);
      }
      .faces {
        display: grid;
        grid-template-columns: repeat(2, auto);
        gap: var(--spacing-02);
        width: var(--face);
      }
      .faces zux-avatar {
        --size: calc((var(--face) - var(--spacing-02)) / 2);
      }
      .badge {
        position: absolute;
        inset: -4px auto auto -4px;
        z-index: 1;
      }
      .play {
        position: absolute;
        inset: 0;
        margin: auto;
      }
    `,
  ];
  static override follows = [];

  @property({ type: Boolean }) isMap = false;
  @property({ type: Boolean }) isCollapsed = false;

  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    // The badge is positioned absolutely, so it lies over the corner and the picture keeps its
    // place with or without it.
    if (!entry.topLeftBadge) return this.renderPicture();
    return html`
      <zux-badge class="badge" size="small" text=${entry.topLeftBadge}></zux-badge>
      ${this.renderPicture()}
    `;
  }

  /**
   * Picks the first form that fits: several faces, then an image of a given size, then one avatar
   * for what remains.
   */
  private renderPicture() {
    const entry = this.entry ?? {};
    // Gaps in the list are dropped before counting, since the number of people decides the form. A
    // list of null and one person counts as one and gives a single avatar, not a grid.
    const users = (entry.users ?? []).filter((user) => !!user);
    const { imgWidth, imgHeight, imgSrc, isGridCell } = entry;
    if (users.length > 1) {
      return html`
        <div class="faces">
          ${users.slice(0, MAX_FACES).map(
            (user) => html`
              <zux-avatar size="small" .user=${user} .instant=${isGridCell ?? false}></zux-avatar>
            `,
          )}
        </div>
      `;
    }
    // Needs both sizes, neither of them 0, and no people; an image without sizes is drawn by the
    // avatar below.
    if (!users.length && imgWidth && imgHeight) {
      return html`
        <zux-img
          style="width:${imgWidth}px;height:${imgHeight}px"
          .src=${imgSrc}
          .contained=${entry.contained ?? false}
          .instant=${isGridCell ?? false}
        ></zux-img>
      `;
    }
    // The heading is taken as a file name here. The ending must come last and its case does not
    // matter: "Trip.MP4" matches, "trip.mp4.zip" does not. A missing heading becomes the text
    // "undefined", which does not match either.
    const isVideo = this.has('autocomplete') && this.has('files') && /\.(mp4|mov)$/i.test(String(entry.heading));
    // A person comes before an icon or initials, which are passed as undefined once there is a
    // user. The online state needs a user as well. For `calendarEvents` the size is medium,
    // whatever the entry asks for.
    return html`
      <zux-avatar
        class="main ${this.has('autocomplete-selection-mode') && this.has('files') ? 'files-autocomplete' : ''}"
        size=${this.has('calendarEvents') ? 'medium' : (entry.avatarSize ?? 'large')}
        frame=${entry.avatarFrame ?? 'circle'}
        .user=${users[0]}
        .isOnline=${users.length ? (entry.isOnline ?? false) : false}
        .color=${entry.avatarColor}
        .imgSrc=${imgSrc}
        .contained=${entry.contained ?? false}
        .icon=${users.length ? undefined : entry.icon}
        .iconText=${users.length ? undefined : entry.iconText}
        .avatarIconSize=${entry.avatarIconSize}
        .isVip=${entry.vip ?? false}
        .vipNotification=${entry.hasPending ?? false}
        .instant=${isGridCell ?? false}
      ></zux-avatar>
      ${
        isVideo
          ? html`
              <zux-icon
                class="play"
                name="play"
                color="light"
                size=${this.has('selected-content') ? 'small' : 'medium'}
              ></zux-icon>
            `
          : nothing
      }
    `;
  }
}
