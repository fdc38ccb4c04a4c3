/** A person or thing as a small picture, or else as initials or an icon, with marks for presence and news. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { inlineIcon, inlineIconStyles } from '../foundation/components/inline-icon';
import '../foundation/components/zux-icon';
import { cssColor } from '../foundation/fields/choices';
import { userDisplayName } from '@helpers/text';
import { followUi } from '@helpers/ui-state';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue } from '../foundation/theme/color-value';
import { ZuxElement, type Watchers } from '../foundation/zux-element';
import { avatarStyles } from './zux-avatar.styles';
import './zux-badge';
import './zux-img';

/**
 * Each field may be missing or null. The picture is either an address or an object that holds one.
 */
export interface AvatarUser {
  _id?: string;
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
  username?: string | null;
  imageData?: string | { _downloadURL?: string } | null;
}

/** Grounds for initials. Each person always gets the same one. */
const COLORS = ['royal', 'accent', 'success', 'info', 'warning', 'text-color'];
/** Gives the items of a list different colours. The colours repeat after the last one. */
export const colorForIndex = (index: number): string => colorValue(COLORS[index % COLORS.length]) ?? '';

/**
 * Each drawing chooses the face anew: `imgSrc`, the user's picture, `icon`, `iconText`, initials
 * and at last the icon `user`. The only thing remembered between drawings is whether the picture
 * failed.
 */
@customElement('zux-avatar')
export class ZuxAvatar extends ZuxElement {
  static override styles = [baseStyles, inlineIconStyles, avatarStyles];
  /**
   * A new picture deserves a new try. Without this, one failed address would hide all later ones.
   */
  static override watchers: Watchers<ZuxAvatar> = {
    user: (avatar) => avatar.onPictureChange(),
    imgSrc: (avatar) => avatar.onPictureChange(),
  };
  static override follows = [];

  @property({ attribute: false }) user?: AvatarUser | null;
  /** Replaces the user's picture. */
  @property() imgSrc?: string;
  /**
   * Reflected, as the styles select by the attribute; the same goes for `frame`, where any value
   * but `circle` gives rounded corners.
   */
  @property({ reflect: true }) size = 'medium';
  @property({ type: Boolean }) isOnline = false;
  @property({ type: Boolean }) instant = false;
  @property() icon?: string;
  @property() iconText?: string;
  @property() avatarIconSize?: string;
  @property() color?: string;
  @property({ reflect: true }) frame = 'circle';
  @property({ type: Boolean }) contained = false;
  @property({ type: Boolean }) hasNotifications = false;
  @property({ type: Number }) notificationCount?: number;
  @property({ type: Boolean }) hasStoryToView = false;
  @property({ type: Boolean }) hasViewedStory = false;
  @property({ type: Boolean }) hasLiveVideo = false;
  @property({ type: Boolean }) hasRecordedVideo = false;
  @property({ type: Boolean }) isVip = false;
  @property({ type: Boolean }) vipNotification = false;
  @state() private isBroken = false;
  private stopFollowing?: () => void;

  override connectedCallback(): void {
    super.connectedCallback();
    // Tries again to load a missing picture when the network comes back.
    this.stopFollowing = followUi(['offline'], () => this.onPictureChange());
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Ends what `connectedCallback` began, so that a removed avatar is no longer called. One that
    // is put back follows anew.
    this.stopFollowing?.();
  }

  /**
   * After a failure this draws a new `zux-img`, which loads again. If nothing had failed, the
   * state stays the same and nothing is redrawn.
   */
  onPictureChange(): void {
    this.isBroken = false;
  }

  /**
   * A story not yet seen wins over one already seen, so the ring turns grey only when nothing new
   * is left.
   */
  protected override hostClasses() {
    return {
      story: this.hasStoryToView || this.hasViewedStory,
      viewed: this.hasViewedStory && !this.hasStoryToView,
      live: this.hasLiveVideo,
    };
  }

  protected override render() {
    const name = userDisplayName(this.user);
    // Avatars beside a written name are hidden from screen readers. A button around both would still read this label, so it is left out.
    const label = this.ariaHidden === 'true' ? '' : name;
    return html`
      <div class="frame" role=${label ? 'img' : nothing} aria-label=${label || nothing}>${this.renderFace(name)}</div>
      ${this.renderMarks()}
    `;
  }

  private renderFace(name: string) {
    // An empty `imgSrc` counts as none and lets the user's picture through.
    const picture = this.imgSrc || pictureOf(this.user);
    if (picture && !this.isBroken) {
      return html`
        <zux-img
          .src=${picture}
          .instant=${this.instant}
          .contained=${this.contained}
          @errored=${() => (this.isBroken = true)}
          @loaded=${stop}
          @loadStarted=${stop}
          @zoomChanges=${stop}
        ></zux-img>
      `;
    }
    const text = this.iconText || initialsOf(this.user, name);
    // A colour that is set wins. Otherwise the id decides, so a person keeps the colour under a
    // new name. Without a name there is no colour, and the ground is `--sunken`.
    const color = this.color ?? (name ? colorOf(this.user?._id ?? name) : undefined);
    // An `icon` beats any text, and the icon also fills in when there are no letters.
    const hasIcon = this.icon || !text;
    return html`
      <span
        class="sign ${color ? 'colored' : ''} ${hasIcon ? '' : 'initials'}"
        style="--color:${cssColor(color) ?? 'var(--sunken)'}"
      >
        ${hasIcon ? inlineIcon(this.icon ?? 'user', this.avatarIconSize ?? iconSizeOf(this.size)) : text}
      </span>
    `;
  }

  private renderMarks() {
    // A count above 0 replaces the dot for news: 9 is shown as it is, 12 as "9+". With 0 or no
    // count, `hasNotifications` decides about the dot.
    const count = this.notificationCount ?? 0;
    const badge = (shape: string, text: string, className: string, color = 'danger') => html`
      <zux-badge class="mark ${className}" shape=${shape} text=${text} color=${color}></zux-badge>
    `;
    return html`
      ${count > 0 ? badge('circle', count > 9 ? '9+' : String(count), 'top') : this.hasNotifications ? badge('dot', '', 'top') : nothing}
      ${this.isOnline ? badge('dot', '', 'bottom', 'success') : nothing}
      ${this.hasRecordedVideo || this.hasLiveVideo ? this.renderSign('play', 'bottom') : nothing}
      ${this.isVip ? this.renderSign('star', this.vipNotification ? 'top vip news' : 'top vip') : nothing}
    `;
  }

  private renderSign(name: string, className: string) {
    return html`
      <span class="mark sign-mark ${className}"><zux-icon name=${name} size="extra-small"></zux-icon></span>
    `;
  }
}

/** Events of the picture must not look like those of the avatar. */
const stop = (event: Event): void => event.stopPropagation();

const pictureOf = (user?: AvatarUser | null): string | undefined =>
  (typeof user?.imageData === 'string' ? user.imageData : user?.imageData?._downloadURL) || undefined;

/**
 * Takes the first letter of each name that is there: Léa Moreau gives "LM", a first name alone one
 * letter. With neither, the displayed name gives its first letter, and an empty one gives an empty
 * string. Spreading splits by code points, so a character outside the basic range is not cut in
 * half.
 */
function initialsOf(user: AvatarUser | null | undefined, name: string): string {
  const names = [user?.firstName, user?.lastName].filter(Boolean);
  return (names.length ? names : [name])
    .map((part) => [...(part ?? '')][0] ?? '')
    .join('')
    .toUpperCase();
}

/**
 * Reduces the key to a number below 997 and that to a place in `COLORS`. The key "1" gives 7 * 31
 * + 49 = 266, and 266 % 6 = 2 is `success`. Other numbers here, or a longer or reordered list,
 * would give people new colours.
 */
function colorOf(key: string): string | undefined {
  const sum = [...key].reduce((all, character) => (all * 31 + (character.codePointAt(0) ?? 0)) % 997, 7);
  return COLORS[sum % COLORS.length];
}

/**
 * Both `medium` and `large` avatars, and unknown sizes, get a medium icon.
 */
const iconSizeOf = (size: string): string =>
  ({ 'extra-small': 'extra-small', small: 'small', 'extra-large': 'large' })[size] ?? 'medium';
