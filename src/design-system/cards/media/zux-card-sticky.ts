/**
 * A large picture with a few words: news that should be seen first, courses and their plans.
 *
 * @fires outerClicked
 * @fires userClicked
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { wordsOfMarkup } from '../../foundation/fields/user-markup';
import { isWebHost } from '@helpers/device';
import { isGifUrl } from '@helpers/file-types';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import '../../widgets/zux-avatar';
import '../../widgets/zux-img';
import '../../widgets/zux-tag';
import type { CardEntry, MediaBadge } from '../card-entry';
import { ClassedElement } from '../classed-element';
import { cardStickyStyles } from './zux-card-sticky.styles';

/** The size of the picture, in pixels. */
const COURSE: [width: number, height: number] = [190, 130];
/**
 * Taken only on the web; on other hosts getCardSize works out the size of a plan from the window.
 */
const PLAN: [width: number, height: number] = [264, 200];

/**
 * One element with three layouts, chosen in render by `type`: a post for 'feeds', a course card
 * for 'courses', 'plans' and 'courses-small', and a tile for the rest. A post reports its clicks
 * as events, while a tile runs the handler that comes with its entry.
 */
@customElement('zux-card-sticky')
export class ZuxCardStickyComponent extends ClassedElement {
  /**
   * The card's own styles come last, so that they win over the base styles where selectors weigh
   * the same.
   */
  static override styles = [baseStyles, cardStickyStyles];

  /**
   * Compared by identity: a change inside the same object does not redraw the card, a new object
   * does. Null and undefined draw nothing.
   */
  @property({ attribute: false }) entry?: CardEntry | null;
  @property() type?: string;
  /** The size of the picture in pixels, where it is not the usual one for this kind of course. */
  imageWidth?: number;
  /**
   * Both are plain fields and not reactive ones, so renderCourse can write them while it draws
   * without asking for another update.
   */
  imageHeight?: number;

  /**
   * A title that is text is translated first and then reduced by wordsOfMarkup, so markup in the
   * translation is handled too. A title of another kind, such as a template, goes through
   * unchanged. Used by posts and tiles.
   */
  private get shownTitle(): unknown {
    const { title } = this.entry ?? {};
    return typeof title === 'string' ? wordsOfMarkup(translateStoredText(title) ?? '') : (title ?? '');
  }

  /**
   * One flag for the class `web`, from the same test that the templates below use for their sizes.
   */
  protected override hostClasses() {
    return { web: isWebHost(this) };
  }

  protected override render() {
    // The three methods below take an entry that is there, so this check has to come first.
    if (!this.entry) return nothing;
    if (this.type === 'feeds') return this.renderPost(this.entry);
    if (['courses', 'plans', 'courses-small'].includes(this.type ?? '')) return this.renderCourse(this.entry);
    return this.renderTile(this.entry);
  }

  // News

  private renderPost(entry: CardEntry) {
    const { imgSrc, icon, subheadings } = entry;
    const badges = compactList(entry.mediaBadges);
    // On the desktop the badges have room on the picture only where the card is as wide as the page.
    const isOnPicture = this.has('full-width') || !isWebHost(this);
    // Each badge is drawn in one place. On the web without `full-width` the picture gets none and
    // renderAuthor gets the list; otherwise the picture shows them and renderAuthor gets an empty
    // list. The author line is drawn only if there is a first subheading.
    return html`
      <div
        class="outer-container feeds ${isGifUrl(imgSrc as string) ? 'gif' : ''}"
        @click=${(event: Event) => {
          // The list around would open the post as well.
          event.stopPropagation();
          this.emit('outerClicked', true);
        }}
      >
        <div class="picture">
          ${
            imgSrc
              ? html`
                  <zux-img
                    class=${isWebHost(this) ? 'no-radius' : ''}
                    type="background"
                    instant
                    .src=${imgSrc as string}
                  ></zux-img>
                `
              : html`
                  <zux-icon name=${icon ?? nothing} size="extra-large" color="app-color"></zux-icon>
                `
          }
          ${isOnPicture ? badges.map((badge) => this.renderBadge(badge)) : nothing}
        </div>
        <div class="title" dir="auto">${this.shownTitle}</div>
        ${subheadings?.[0] ? this.renderAuthor(entry, isOnPicture ? [] : badges) : nothing}
      </div>
    `;
  }

  private renderBadge({ text, color, icon, position = {} }: MediaBadge) {
    // Turns flags into class names: { top: true, left: false, right: true } gives "top right",
    // because flatMap drops the empty arrays.
    const places = Object.entries(position).flatMap(([name, isThere]) => (isThere ? name : []));
    // Without a colour the tag gets no `color` attribute at all, while its icon falls back to
    // light.
    return html`
      <zux-tag class="badge ${places.join(' ')}" color=${color ?? nothing}>
        <zux-icon slot="start" name=${icon ?? ''} size="small" color=${color ?? 'light'}></zux-icon>
        ${text}
      </zux-tag>
    `;
  }

  /**
   * The line under the title of a post. Its parts are independent: each is left out when its own
   * data is missing. renderPost calls it only with a first subheading, which is printed after the
   * name.
   */
  private renderAuthor(entry: CardEntry, badges: MediaBadge[]) {
    const { user, postedBy, subheadings = [], avatarIconSize, secondaryActionSheet } = entry;
    const onUser = (event: Event): void => {
      // The avatar lies inside the container that listens for clicks; without this, one click
      // would send both userClicked and outerClicked.
      event.stopPropagation();
      this.emit('userClicked', true);
    };
    // A size given by the entry wins; otherwise the avatar is one step smaller on the web. Badges
    // appear here without their text, as a bare icon or as a small tag.
    return html`
      <div class="author">
        ${
          user
            ? html`
                <zux-avatar
                  aria-hidden="true"
                  .user=${user}
                  size=${(avatarIconSize as string) ?? (isWebHost(this) ? 'extra-small' : 'small')}
                  @click=${onUser}
                ></zux-avatar>
              `
            : nothing
        }
        ${
          postedBy
            ? html`
                <span class="words">${postedBy} • ${subheadings[0]}</span>
              `
            : nothing
        }
        ${badges.map(({ iconOnlyInHeaderView, icon, color }) =>
          iconOnlyInHeaderView
            ? html`
                <zux-icon name=${icon ?? ''} color=${color ?? nothing} size="small"></zux-icon>
              `
            : html`
                <zux-tag size="extra-small" icon=${icon ?? ''} color=${color ?? nothing}></zux-tag>
              `,
        )}
        ${secondaryActionSheet?.length ? this.renderMore(entry) : nothing}
      </div>
    `;
  }

  private renderMore({ secondaryActionSheet = [], actionIconSize }: CardEntry) {
    const open = (event: Event): void => {
      // Keeps the click from reaching the container, which would report the post as clicked while
      // the sheet opens.
      event.stopPropagation();
      // `currentTarget` is the button even if the icon in it was hit. The browser sets it only
      // while the event is being handled, so it must be read here and not after a wait.
      void openActionSheet(secondaryActionSheet ?? [], undefined, undefined, event.currentTarget as Element, event);
    };
    return html`
      <button class="more" aria-label=${translateKey('MORE')} @click=${open}>
        <zux-icon name="more" color="stable" size=${(actionIconSize as string) ?? 'small'}></zux-icon>
      </button>
    `;
  }

  // Courses

  private getCardSize(): [width: number, height: number] {
    // Both other kinds of course share the fixed 190 by 130.
    if (this.type !== 'plans') return COURSE;
    if (isWebHost(this)) return PLAN;
    // Four fifths of the window, with a height of three quarters of that: a window of 400 pixels
    // gives 320 by 240. It is read at each drawing, so a turned device counts from the next one.
    const width = 0.8 * window.innerWidth;
    return [width, 0.75 * width];
  }

  private renderCourse({ title, imgSrc, isLocked, isBookmarked, subheadings }: CardEntry) {
    // Has to run before the template, which reads both fields for the width and the proportions.
    [this.imageWidth, this.imageHeight] = this.getCardSize();
    // Takes any value and goes by whether it is truthy, so a missing flag draws no icon.
    const mark = (isThere: unknown, icon: string) =>
      isThere
        ? html`
            <zux-icon name=${icon} size="small" color="light"></zux-icon>
          `
        : nothing;
    // Only the width is fixed in pixels. The height of the picture follows from the ratio, 190 /
    // 130 for a usual course, so it keeps its shape if styles change the width.
    return html`
      <div class="outer-container course" style="width:${this.imageWidth}px">
        <div class="picture" style="aspect-ratio:${this.imageWidth} / ${this.imageHeight}">
          ${
            imgSrc
              ? html`
                  <zux-img type="background" instant ?disabled=${Boolean(isLocked)} .src=${imgSrc as string}></zux-img>
                `
              : html`
                  <zux-icon name="courses" size="large" color="stable"></zux-icon>
                `
          }
          <span class="marks">${mark(isLocked, 'lock')} ${mark(isBookmarked, 'bookmark')}</span>
        </div>
        <div class="title" dir="auto">${typeof title === 'string' ? translateStoredText(title) : title}</div>
        ${
          subheadings?.[0]
            ? html`
                <div class="subheading">${subheadings[0]}</div>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * The layout for each type that has no own one. Category and button are optional, and a button
   * without a handler does nothing when clicked. The click is not stopped here, so it also goes on
   * to the elements around.
   */
  private renderTile({ imgSrc, category, buttonText, handler }: CardEntry) {
    return html`
      <div class="outer-container base">
        <zux-img type="background" instant .src=${imgSrc as string}></zux-img>
        <div class="gradient">
          ${
            category
              ? html`
                  <div class="category">${category}</div>
                `
              : nothing
          }
          <div class="title" dir="auto">${this.shownTitle}</div>
          ${
            buttonText
              ? html`
                  <zux-button size="small" color="app-color" @click=${() => handler?.()}>${buttonText}</zux-button>
                `
              : nothing
          }
        </div>
      </div>
    `;
  }
}
