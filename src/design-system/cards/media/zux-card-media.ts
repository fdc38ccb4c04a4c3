/**
 * A photo, video or sound: a tile to look at and to choose, or the frame around what is shown over the whole screen.
 *
 * @fires userClicked
 * @fires headlineClicked
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import '../../foundation/fields/zux-form-checkbox';
import type { ButtonConfig } from '@helpers/actions';
import { formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { escapeMarkup } from '@helpers/escape-markup';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, openActionSheet, showContextMenu } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import '../../widgets/zux-avatar';
import '../../widgets/zux-img';
import '../../widgets/zux-items';
import '../../widgets/zux-tag';
import '../../widgets/zux-tooltip';
import { ClassedElement } from '../classed-element';
import type { MediaMode } from '../entries/media-entry';
import { lateElement } from '../late-element';
import { run } from '../list/run';
import { cardMediaStyles } from './zux-card-media.styles';

/**
 * render puts picture, box, badges and player into .main and the rest into the footer; the words
 * go to one of the two. mode, size and overlaid are reflected because the stylesheet selects on
 * these host attributes. Taps leave through `emit`, so the card itself does not change `selected`
 * when its box is ticked.
 */
@customElement('zux-card-media')
export class ZuxCardMediaComponent extends ClassedElement {
  /**
   * The card's styles come second, so they win over the base styles at equal specificity.
   */
  static override styles = [baseStyles, cardMediaStyles];

  @property() type: 'photo' | 'video' | 'audio' = 'photo';
  @property({ reflect: true }) mode: MediaMode = 'default';
  @property({ reflect: true }) size = 'medium';
  /** The address of the picture; for a video that does not fill the screen, that of a still. */
  @property() src?: string;
  @property({ type: Boolean }) selected = false;
  /**
   * True by default, and a boolean attribute can't say false other than by being absent. So this
   * is set as a property only, as is showCloseButton.
   */
  @property({ attribute: false }) isSelectable = true;
  @property({ type: Boolean }) annotated = false;
  @property({ type: Boolean }) flagged = false;
  /** Missing where nobody has accepted or rejected the photo. */
  @property({ attribute: false }) validated?: boolean;
  /** Whether the words stand on the picture. */
  @property({ type: Boolean, reflect: true }) overlaid = false;
  @property({ attribute: false }) tags?: string[] | null = [];
  @property({ attribute: false }) actions?: ButtonConfig[] | null;
  @property({ attribute: false }) showCloseButton = true;
  @property() headline?: string;
  @property() subheading?: string;
  @property() userImage?: string;
  @property() userFullName?: string;
  @property() location?: string;
  @property() locationImage?: string;
  @property() locationTitle?: string;
  @property({ attribute: false }) date?: Date;

  private get isFullscreenMode(): boolean {
    return this.mode === 'fullscreen';
  }

  /**
   * Empty tags count for nothing: ['a', '', '<b>'] leaves two.
   */
  private get filteredTags(): string[] {
    return compactList(this.tags);
  }

  /**
   * An action without isVisible is shown; one that has it is asked again at each reading. The menu
   * therefore follows the state at the moment of the tap, not that of the last rendering.
   */
  private get shownActions(): ButtonConfig[] {
    return (this.actions ?? []).filter(({ isVisible }) => !isVisible || isVisible());
  }

  protected override render() {
    // Fullscreen mode overrules overlaid. The same flag, negated, goes to the footer, so the
    // description is drawn in one place and not in both.
    const isOnPicture = !this.isFullscreenMode && this.overlaid;
    return html`
      <div class="main">
        ${this.renderMedia()} ${this.isSelectable && !this.isFullscreenMode ? this.renderCheckbox() : nothing}
        ${this.renderBadges()} ${this.renderPlayer()} ${isOnPicture ? this.renderDescription() : nothing}
        ${this.isFullscreenMode ? this.renderClose() : nothing}
      </div>
      ${this.renderFooter(!isOnPicture)}
    `;
  }

  private renderMedia() {
    // The picture itself comes from outside through the slot, and `src` is not drawn here. A sound
    // goes on to the icon below, in fullscreen mode too.
    if (this.isFullscreenMode && this.type !== 'audio') {
      return html`
        <slot name="main"></slot>
      `;
    }
    // The address of a sound can't be shown as a picture.
    if (!this.src || this.type === 'audio') {
      return html`
        <div class="image">
          <zux-icon name=${this.type === 'audio' ? 'audio' : 'image'} size="large" color="stable"></zux-icon>
        </div>
      `;
    }
    return html`
      <zux-img class="image" type="background" .src=${this.src}></zux-img>
    `;
  }

  /**
   * Two events are held back. The native click must not reach the card, where mediaCard would take
   * it for a tap on the picture and tell 'mediaSelected' with false. inputChanged is replaced by
   * checkboxClicked, which carries no value.
   */
  private renderCheckbox() {
    return html`
      <zux-form-checkbox
        class="checkbox"
        size="medium"
        skipped
        aria-label=${this.headline || translateKey('SELECT')}
        .value=${this.selected}
        @click=${(event: Event) => event.stopPropagation()}
        @inputChanged=${(event: Event) => {
          event.stopPropagation();
          this.emit('checkboxClicked');
        }}
      ></zux-form-checkbox>
    `;
  }

  private renderBadges() {
    const { validated, annotated, flagged, filteredTags } = this;
    // Three states: true gives the check, false the rejected badge, and undefined or null none at
    // all. A test for truth would lose the rejected one.
    const hasValidation = typeof validated === 'boolean';
    if (!hasValidation && !annotated && !flagged && !filteredTags.length) return nothing;
    const badge = (isShown: boolean, color: string, icon: string) =>
      isShown
        ? html`
            <zux-tag color=${color} .darkTheme=${false} icon=${icon} iconOnlyColor="dark-40"></zux-tag>
          `
        : nothing;
    return html`
      <zux-items class="badges" .spacing=${4}>
        ${badge(hasValidation, validated ? 'success' : 'danger', validated ? 'check' : 'rejected')}
        ${badge(annotated, 'accent', 'photo-annotated')} ${badge(flagged, 'energized', 'flag')}
        ${filteredTags.length ? this.renderTagBadge(filteredTags) : nothing}
      </zux-items>
    `;
  }

  /**
   * The tooltip gets the tags joined by commas and escaped as one text. The badge shows their
   * number only at size 'large', so two tags read '2' there and are a bare icon at other sizes.
   */
  private renderTagBadge(tags: string[]) {
    return html`
      <zux-tooltip .content=${escapeMarkup(tags.join(', '))} placement="bottom" ?hoverable=${isWebHost(this)}>
        ${
          this.size === 'large'
            ? html`
                <zux-tag color="dark" .darkTheme=${false}>
                  <zux-icon slot="start" name="tag" size="small" color="dark-40"></zux-icon>
                  ${tags.length}
                </zux-tag>
              `
            : html`
                <zux-tag color="dark" .darkTheme=${false} icon="tag" iconOnlyColor="dark-40"></zux-tag>
              `
        }
      </zux-tooltip>
    `;
  }

  /**
   * A sound gets its player in each mode, a video only a sign. That sign ignores the pointer in
   * the stylesheet, so a tap on it reaches what lies beneath.
   */
  private renderPlayer() {
    if (this.type === 'audio') {
      return html`
        <div class="sound">${lateElement('zux-audio-player', { src: this.src, displayTimeOnly: true, isVisible: true })}</div>
      `;
    }
    if (this.type !== 'video') return nothing;
    return html`
      <zux-icon class="play" name="play" color="light" size=${this.size === 'large' ? 'extra-extra-large' : 'medium'}></zux-icon>
    `;
  }

  private renderDescription() {
    const { headline, subheading, userFullName, userImage, location, date, overlaid } = this;
    // With nothing to say there is no box either; an empty one would still lay its padding and
    // gradient over the picture.
    if (!headline && !subheading && !userFullName && !userImage && !location && !date) return nothing;
    // On the picture the lines inherit the light colour of the description. The class quiet would
    // set the soft ink on each line and override it.
    const quiet = overlaid ? '' : 'quiet';
    const truncated = this.isFullscreenMode ? '' : 'truncated';
    // The `bdi` keeps a text in the other writing direction from reordering what stands around it.
    // Empty or missing text gives no line.
    const line = (text: string | undefined, classes: string) =>
      text
        ? html`
            <div class=${classes}><bdi>${text}</bdi></div>
          `
        : nothing;
    // The click is not stopped, so a tap on the words gives descriptionClicked and then reaches
    // the card as a click.
    return html`
      <div class="description" @click=${() => this.emit('descriptionClicked', true)}>
        ${line(translateStoredText(headline), 'headline truncated')} ${line(translateStoredText(subheading), 'subheading')}
        ${userFullName || userImage ? this.renderAvatar(userImage, userFullName, 'userClicked') : nothing}
        ${line(location, `${quiet} ${truncated}`)} ${line(date && formatDate(date, 'L'), `${quiet} truncated`)}
      </div>
    `;
  }

  /** An avatar and a name; a click on them leads to the person or place. */
  private renderAvatar(image: string | undefined, fullName: string | undefined, told: string) {
    // A name of blanks only becomes '', which gives neither a label nor a tooltip.
    const name = (fullName ?? '').trim();
    const words = html`
      <bdi class=${this.isFullscreenMode ? '' : 'truncated'}>${name}</bdi>
    `;
    // In a tile the button is out of the tab order but can still be tapped; in fullscreen mode the
    // attribute is left off and the button can be reached by keyboard. The spec expects a tap here
    // to tell its own event alone, without descriptionClicked or click.
    return html`
      <button
        class="avatar"
        tabindex=${this.isFullscreenMode ? nothing : -1}
        aria-label=${name || nothing}
        @click=${run(() => this.emit(told, true))}
      >
        ${
          image
            ? html`
                <zux-avatar size=${this.isFullscreenMode ? 'medium' : 'extra-small'} .imgSrc=${image}></zux-avatar>
              `
            : nothing
        }
        ${
          this.isFullscreenMode && name
            ? html`
                <zux-tooltip .content=${escapeMarkup(name)} placement="bottom" hoverable>${words}</zux-tooltip>
              `
            : words
        }
      </button>
    `;
  }

  /**
   * Closes through the presenters, so the card needs no reference to the dialog it stands in.
   */
  private renderClose() {
    return html`
      <div class="hover-container">
        ${
          this.showCloseButton
            ? html`
                <button class="close" aria-label=${translateKey('CLOSE')} @click=${run(() => dismissTopModal(undefined, this))}>
                  <zux-icon name="close" color="light"></zux-icon>
                </button>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * The menu has two places: beside the location in fullscreen mode, after the description in a
   * tile. isDescribed is false where the words already stand on the picture.
   */
  private renderFooter(isDescribed: boolean) {
    const { isFullscreenMode, locationImage } = this;
    // A title alone draws nothing in a tile: 'Lyon Part-Dieu' without locationImage shows only in
    // fullscreen mode.
    const locationTitle = isFullscreenMode ? this.locationTitle : undefined;
    const menu = this.shownActions.length ? this.renderMenu() : nothing;
    const name = locationImage || locationTitle ? this.renderAvatar(locationImage, locationTitle, 'headlineClicked') : nothing;
    const place = isFullscreenMode
      ? html`
          <div class="place">${name} ${menu}</div>
        `
      : name;
    return html`
      <div class="footer">
        ${place} ${isDescribed ? this.renderDescription() : nothing} ${isFullscreenMode ? this.renderTags() : menu}
        ${
          isFullscreenMode
            ? html`
                <slot name="footer"></slot>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Spells the tags out in the footer of the fullscreen frame. Tag and tooltip share one
   * translated text, which is escaped only for the tooltip.
   */
  private renderTags() {
    return this.filteredTags.map((tag) => {
      const text = translateStoredText(tag);
      return html`
        <zux-tooltip .content=${escapeMarkup(text)} ?hoverable=${isWebHost(this)}>
          <zux-tag class="overflowable" color="stable-light">${text}</zux-tag>
        </zux-tooltip>
      `;
    });
  }

  /**
   * An arrow function in a field keeps `this` when the template hands it over as a listener. The
   * click stops here, so opening the menu does not count as a tap on the card.
   */
  private readonly openMenu = (event: Event): void => {
    event.stopPropagation();
    // Read at once, because currentTarget is null after the event has been dispatched, and the
    // callbacks below run later.
    const hostElement = event.currentTarget as HTMLElement;
    // Outside the web an action sheet opens and the method ends here; only the web goes on to the
    // context menu.
    if (!isWebHost(this)) return void openActionSheet(this.shownActions, undefined, undefined, hostElement);
    void showContextMenu(event, {
      hostElement,
      contentButtons: this.shownActions,
      multipleSelection: false,
      // The button stays visible while its menu is open: afterwards it gets the focus back.
      contextMenuOpened: { emit: () => hostElement.classList.add('open') },
      contextMenuClosed: { emit: () => hostElement.classList.remove('open') },
    });
  };

  /**
   * Called only when at least one action is shown, so the button does not open an empty menu.
   */
  private renderMenu() {
    return html`
      <button class="more" aria-label=${translateKey('MORE')} aria-haspopup="true" @click=${this.openMenu}>
        <zux-icon name="more" size="small"></zux-icon>
      </button>
    `;
  }
}
