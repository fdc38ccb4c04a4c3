/**
 * A post of the news as a card; questions, photos and events of the news look the same.
 *
 * @fires userClicked
 * @fires groupClicked
 * @fires mentionedUserClicked
 * @fires mediaClicked
 * @fires slideChanges
 * @fires viewMoreToggled
 * @fires bottomActionClicked
 * @fires embeddedEntityClicked
 * @fires sharedUserClicked
 * @fires sharedMediaClicked
 * @fires pollVoteClicked
 * @fires outerClicked
 * @fires enteringViewPort
 */
import type { Raising } from '@design-system/foundation/zux-element';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { isTyping } from '@helpers/caret';
import { isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { compactList } from '@helpers/objects';
import { observeIntersection } from '@helpers/observers';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { renderTag } from '../../widgets/render-tag';
import '../../widgets/zux-avatar';
import type { CardEntry } from '../card-entry';
import { ClassedElement } from '../classed-element';
import { feedStyles } from './feed.styles';
import { renderPictures } from './lightbox';
import { type OpenedParts, openedPartsOf } from './opened-parts';
import type { FeedCard, Region } from './region';
import * as actions from './regions/actions';
import { chart } from './regions/chart';
import { media } from './regions/media';
import * as parts from './regions/parts';
import * as words from './regions/words';
import { type RegionName, regionsOf } from './views';

/**
 * Ties the names from regionsOf to the functions that draw them. The Record type makes the
 * compiler demand an entry for each RegionName, so a new name has to be added here too.
 */
const REGIONS: Record<RegionName, Region> = {
  'block-overlay': words.blockOverlay,
  'scheduled-date': words.scheduledDate,
  title: words.title,
  description: words.description,
  'feed-tags': words.hashtags,
  'feed-translate': words.translation,
  'ui-fields': words.uiFields,
  poll: words.poll,
  'first-comment': words.firstComment,
  media,
  'feed-icons': actions.feedIcons,
  'top-actions': actions.topActions,
  'middle-actions': actions.middleActions,
  'bottom-actions': actions.bottomActions,
  'footer-actions': actions.footerActions,
  chart,
  attachment: parts.attachment,
  'some-attachments': parts.someAttachments,
  'link-previews': parts.linkPreviews,
  'shared-feed': parts.sharedFeed,
  'shared-event': parts.sharedEvent,
};

/**
 * Holds the state of one post and leaves most of the drawing to the regions, which get the card
 * itself and read entry, the mode flags and opened from it. They report clicks through emit and
 * stop the native event, because a click that reaches the article emits outerClicked.
 */
@customElement('zux-card-feed')
export class ZuxCardFeedComponent extends ClassedElement implements FeedCard {
  static override styles = [baseStyles, feedStyles];

  @property({ attribute: false }) entry: CardEntry = {};
  /** Draws the post as the body of a dialog: with its whole text, the poll and everything that is attached. */
  @property({ type: Boolean }) modalMode = false;
  /** The post is not published yet: its icons do nothing. */
  @property({ type: Boolean }) previewMode = false;
  /** Draws the post beside its pictures, which fill the rest of the screen. */
  @property({ type: Boolean }) detailView = false;
  /**
   * Adds a class to the host and keeps enteringViewPort from being emitted.
   */
  @property({ type: Boolean }) eventMode = false;
  /**
   * Lets linkPreviews draw small, closable previews, even for a post that has media.
   */
  @property({ type: Boolean }) linkPreviewMode = false;
  /** Keeps videos from playing by themselves. Without a value they do so in lists, but not in dialogs. */
  @property({ attribute: false }) preventAutoPlayMedia?: boolean | null;
  @property() playerCommand?: string;
  /**
   * The slide to start from. In the detail view choose moves it; elsewhere a slide remembered in
   * opened takes precedence.
   */
  @property({ type: Number }) currentSlideIndex = 0;
  @property({ type: Boolean }) isAnimationFinished = false;
  /**
   * Goes from false to true once and is not set back, so the card is observed only until it is
   * first seen.
   */
  @state() isVisible = false;

  /**
   * What the reader has unfolded, translated or turned to. Regions write to it directly, and as it
   * is not a reactive property, such a write does not cause a drawing by itself.
   */
  opened: OpenedParts = {};
  private sight?: IntersectionObserver;

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener('keydown', this.onKey);
    // The margin reports the card 200 px before it scrolls into view. A card that is moved in the
    // document after it was seen is not observed again, so enteringViewPort is not repeated.
    if (!this.isVisible) this.sight = observeIntersection(this, (seen) => this.onSeen(seen), { rootMargin: '200px' });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // The listener sits on the document and would outlive the card. Removing it works because
    // onKey is a field that keeps one and the same function.
    document.removeEventListener('keydown', this.onKey);
    this.sight?.disconnect();
  }

  /**
   * Acts on the first intersection only: it ends the observation and marks the card as visible,
   * and then emits enteringViewPort unless the card is a preview or in eventMode.
   */
  private onSeen(seen: IntersectionObserverEntry[]): void {
    if (!seen.some(({ isIntersecting }) => isIntersecting)) return;
    this.sight?.disconnect();
    this.isVisible = true;
    if (!this.previewMode && !this.eventMode) this.emit('enteringViewPort', true);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Must happen before render, since the regions read opened while drawing. The recordId goes
    // along so that the parts fit the post now shown, as an element may be given another entry.
    if (changed.has('entry')) this.opened = openedPartsOf(this, this.entry.recordId);
  }

  protected override hostClasses() {
    return {
      'modal-mode': this.modalMode,
      'event-mode': this.eventMode,
      'preview-mode': this.previewMode,
      'link-preview': this.linkPreviewMode,
      'detail-view': this.detailView,
    };
  }

  /**
   * The detail view puts pictures beside the header and content; otherwise the header comes first,
   * followed by the content or, in blockMode, the overlay alone. The detail view does not look at
   * blockMode here.
   */
  protected override render() {
    const { entry, detailView } = this;
    const { blockMode, mediaType, extraClass = '' } = entry;
    const isBlog = extraClass.split(' ').includes('blog');
    return html`
      <article
        class="outer-container ${blockMode ? '' : (mediaType ?? '')} ${isBlog ? 'blog' : ''}"
        @click=${() => this.emit('outerClicked', true)}
      >
        ${detailView ? this.renderLightbox() : [this.renderHeader(), blockMode ? words.blockOverlay(this) : this.renderContent()]}
      </article>
    `;
  }

  private renderContent() {
    const { entry } = this;
    // Classes that tell the stylesheet what is absent. Conditions that do not hold leave false or
    // another empty value, which the filter removes before joining.
    const flags = [
      !entry.mediaSrc?.length && 'no-img',
      !entry.tags && 'no-tags',
      !entry.icons?.length && 'no-icons',
      !entry.firstComment && 'no-first-comment',
      entry.translationCallback && 'has-translation-toggle',
    ];
    // The card itself serves as the FeedView, since it has modalMode and detailView. The order of
    // the names is the order on the card.
    return html`
      <div class="content-container ${entry.extraClass ?? ''} ${flags.filter(Boolean).join(' ')}">
        ${regionsOf(entry, this).map((name) => REGIONS[name](this))}
      </div>
    `;
  }

  private renderHeader() {
    const { heading, icon, iconText, user, isOnline, tagElements } = this.entry;
    return html`
      <header>
        ${
          icon || iconText || user
            ? html`
                <zux-avatar
                  aria-hidden="true"
                  size=${isWebHost(this) && !this.detailView ? 'large' : 'medium'}
                  .user=${user}
                  .imgSrc=${icon}
                  .iconText=${iconText}
                  ?isOnline=${isOnline}
                  instant
                  @click=${this.onUserClicked}
                ></zux-avatar>
              `
            : nothing
        }
        <div class="heading">
          ${
            heading
              ? html`
                  <h2 dir="auto">${heading}</h2>
                `
              : nothing
          }
          <p class="subheading">${this.classList.contains('photos') ? this.renderPhotoLine() : this.renderFeedLine()}</p>
          ${tagElements?.map(renderTag)}
        </div>
        ${this.renderMore()}
      </header>
    `;
  }

  /**
   * Inside another post the card has the class shared-feed and uses the other name, so that the
   * outer card can tell the author of the shared post from its own.
   */
  private onUserClicked(event: Event): void {
    event.stopPropagation();
    this.emit(this.classList.contains('shared-feed') ? 'sharedUserClicked' : 'userClicked', true);
  }

  /**
   * Reads the subheadings by position: the first is the author, the second the place. Further ones
   * are not shown in this line.
   */
  private renderPhotoLine() {
    const [author, place] = this.entry.subheadings ?? [];
    return author || place
      ? html`
          <span>
            ${author} ${translateKey('ATPLACE')}
            <b>${place}</b>
          </span>
        `
      : nothing;
  }

  private renderFeedLine() {
    const { subheadings, groups, sharedIn } = this.entry;
    const lines = compactList(subheadings).map(
      (line) => html`
        <span>${line}</span>
      `,
    );
    if (!groups?.length) return lines;
    // One group is shown by its name, several by their number: three groups give 3 and the
    // translated word.
    const named = groups.length > 1 ? `${groups.length} ${translateKey('GROUPS')}` : groups[0];
    const show = (event: Event): void => {
      event.stopPropagation();
      this.emit('groupClicked', true);
    };
    // A sharedIn text replaces the whole label. Otherwise the web host gets no introducing word,
    // and trim removes the space that this leaves in front.
    return html`
      ${lines}
      <button type="button" class="groups" @click=${show}>
        ${sharedIn ?? `${isWebHost(this) ? '' : translateKey('SHAREDIN')} ${named}`.trim()}
      </button>
    `;
  }

  private renderMore() {
    const { actions: choices } = this.entry;
    if (!choices?.length) return nothing;
    const show = async (event: Event): Promise<void> => {
      event.stopPropagation();
      // Has to be read before the first await: the browser clears currentTarget once the event has
      // been dispatched. The overlays are loaded only at the first click.
      const hostElement = event.currentTarget as HTMLElement;
      const { openActionSheet, showContextMenu } = await import('../../foundation/overlays/presenters');
      if (isWebHost(this)) await showContextMenu(null, { contentButtons: choices, hostElement });
      else await openActionSheet(choices, undefined, undefined, hostElement, event);
    };
    return html`
      <button type="button" class="icon more" aria-label=${translateKey('MORE')} aria-haspopup="menu" @click=${show}>
        <zux-icon name=${this.detailView ? 'download' : 'more'} color="stable-alt"></zux-icon>
      </button>
    `;
  }

  /**
   * Passed to renderPictures as a callback and also used by the arrow keys, hence an arrow
   * function that keeps its this.
   */
  private readonly choose = (index: number): void => {
    // The lookup is also the range check: with three pictures, -1 and 3 find nothing, so turning
    // stops at both ends instead of wrapping round. Choosing the current slide emits nothing.
    if (index === this.currentSlideIndex || !this.entry.mediaSrc?.[index]) return;
    this.currentSlideIndex = index;
    this.emit('slideChanges', index);
  };

  /** The arrow keys turn the pictures that fill the screen. */
  private readonly onKey = (event: KeyboardEvent): void => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    // Each connected card hears the keys of the whole document, so those outside the detail view
    // must ignore them. The same goes for keys already handled elsewhere, typing in a field, and a
    // card within an inert part of the page.
    if (!step || !this.detailView || event.defaultPrevented || isTyping(event) || closestElement(this, '[inert]')) return;
    event.preventDefault();
    // From right to left the next picture lies on the left: at slide 1, ArrowLeft leads to slide 2
    // there, but to slide 0 otherwise.
    this.choose(this.currentSlideIndex + (document.dir === 'rtl' ? -step : step));
  };

  private renderLightbox() {
    return html`
      ${renderPictures(this, this.choose)}
      <div class="beside">${this.renderHeader()} ${this.renderContent()}</div>
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-card-feed': Raising<
      ZuxCardFeedComponent,
      {
        mediaClicked?: true;
        sharedMediaClicked?: true;
        slideChanges?: number;
      }
    >;
  }
}
