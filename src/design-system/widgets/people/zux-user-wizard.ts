/** A row of people with their stories, live videos and news, under a title, and a tile to add one's own. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '../../foundation/components/zux-icon';
import { isDarkTheme } from '@helpers/colors';
import { isWebHost } from '@helpers/device';
import { Press } from '@helpers/press';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorClasses } from '../../foundation/theme/color-classes';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';
import type { AvatarUser } from '../zux-avatar';
import { itemKeys } from '../lists/item-keys';
import '../zux-tag';
import { stripStyles } from './strip.styles';
import { wizardStyles } from './zux-user-wizard.styles';

/**
 * Every field is optional. An item may have a broadcast without a user, and then its tile has no
 * picture.
 */
export interface UserWizardItem {
  user?: AvatarUser;
  /** The live broadcast that this item opens. */
  broadcast?: unknown;
  /** Marks the user as online. */
  bottomRightIcon?: unknown;
  /** The number of new things, as a text. */
  topRightBadge?: string;
  hasViewedStory?: boolean;
  hasStoryToView?: boolean;
  hasLiveVideo?: boolean;
  hasRecordedVideo?: boolean;
}

@customElement('zux-user-wizard')
export class ZuxUserWizard extends ZuxElement {
  static override styles = [baseStyles, colorClasses, stripStyles, wizardStyles];
  /**
   * Rendering reads the translated texts and the theme, which can change without any property of
   * this element changing.
   */
  static override follows = ['texts', 'theme'] as const;

  @property({ attribute: false }) items?: readonly UserWizardItem[];
  @property() titleText?: string;
  @property() tag?: string;
  /**
   * A text key. Without it the header has no button for all.
   */
  @property() showAllText?: string;
  @property() addText = 'ZUVEXANEW';
  @property() addIcon = 'plus';
  @property() addIconSize = 'medium';
  /**
   * On by default, and a plain property only: a boolean attribute can't say false, as its mere
   * presence means true.
   */
  @property({ attribute: false }) showAdd = true;
  /** The size of the pictures; by default it depends on the layout. */
  @property() avatarSize?: string;

  private readonly press = new Press();

  /**
   * Lit allows an update to be put off by returning a promise here. The Press object decides when
   * the update runs, and the pointerdown listener on the strip tells it that a press has begun. A
   * tile replaced or moved between pointer down and up could miss its click.
   */
  protected override scheduleUpdate(): void | Promise<unknown> {
    return this.press.after(() => super.scheduleUpdate());
  }

  protected override hostClasses() {
    // A missing list and an empty one count the same. With no people and no tile for adding, the
    // styles hide the host, so it takes no room in the page.
    return { empty: !this.items?.length && !this.showAdd };
  }

  protected override render() {
    const items = this.items ?? [];
    if (!this.addText && !items.length) return nothing;
    // An item is identified by its broadcast or, without one, by its user. The keys are made for
    // the whole list at once and then looked up by index, because repeat needs them to be unique.
    // They let a tile keep its elements when the order changes.
    const keys = itemKeys(items.map(({ broadcast, user }) => broadcast ?? user));
    return html`
      <div class="body ${this.titleText === 'BATTLES' ? 'battle-container' : ''}">
        ${this.titleText ? this.renderHeader(this.titleText) : nothing}
        <div class="strip" @pointerdown=${() => this.press.begin()}>
          ${this.showAdd ? this.renderAdd() : nothing}
          ${repeat(
            items,
            (_, index) => keys[index],
            (item) => this.renderItem(item),
          )}
        </div>
      </div>
    `;
  }

  /**
   * The title and the button text are keys and get translated, while the tag is shown just as
   * given. The tag and the button each appear only when their text is set.
   */
  private renderHeader(title: string) {
    const { tag, showAllText } = this;
    return html`
      <header>
        <h2>${translateKey(title)}</h2>
        ${
          tag
            ? html`
                <zux-tag color="energized-to-energized-20">${tag}</zux-tag>
              `
            : nothing
        }
        ${
          showAllText
            ? html`
                <button type="button" @click=${() => this.emit('showAllSelected')}>${translateKey(showAllText)}</button>
              `
            : nothing
        }
      </header>
    `;
  }

  /**
   * Emits itemSelected without an item, and that is how a listener tells this tile from a person.
   * In the dark theme a colour class gives the circle its background; otherwise the stylesheet
   * does, through its :not() rule.
   */
  private renderAdd() {
    return html`
      <button type="button" class="tile" @click=${() => this.emit('itemSelected')}>
        <span class="add ${isDarkTheme() ? 'bg-app-color-40' : ''}">
          <zux-icon name=${this.addIcon} size=${this.addIconSize} color="app-color"></zux-icon>
        </span>
        <span class="name">${translateKey(this.addText)}</span>
      </button>
    `;
  }

  private renderItem(item: UserWizardItem) {
    // The empty object stands in for a missing user, so taking out the names doesn't throw.
    const { firstName, lastName } = item.user ?? {};
    return html`
      <button type="button" class="tile" @click=${() => this.emit('itemSelected', item)}>
        ${item.user ? this.renderAvatar(item) : nothing}
        <span class="name">${firstName && lastName ? firstName : userDisplayName(item.user) || '\u00a0'}</span>
      </button>
    `;
  }

  private renderAvatar(item: UserWizardItem) {
    // The badge is a text: '3' gives a count of 3 with notifications, '0' a count of 0 without. A
    // missing badge gives NaN, which isn't above zero, and the count is then passed as undefined.
    const news = parseInt(item.topRightBadge ?? '', 10);
    // A size set by the page wins over the one for the layout. Boolean() turns missing flags into
    // a plain false, and for bottomRightIcon any truthy value means online.
    return html`
      <zux-avatar
        class="xl-user-wizard"
        frame="circle"
        size=${this.avatarSize ?? (isWebHost(this) ? 'large' : 'extra-large')}
        .user=${item.user}
        .isOnline=${Boolean(item.bottomRightIcon)}
        .hasNotifications=${news > 0}
        .notificationCount=${Number.isNaN(news) ? undefined : news}
        .hasViewedStory=${Boolean(item.hasViewedStory)}
        .hasStoryToView=${Boolean(item.hasStoryToView)}
        .hasLiveVideo=${Boolean(item.hasLiveVideo)}
        .hasRecordedVideo=${Boolean(item.hasRecordedVideo)}
      ></zux-avatar>
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-user-wizard': Raising<
      ZuxUserWizard,
      {
        /**
         * The detail is the pressed item, or nothing when the tile for adding was pressed.
         */
        itemSelected: Given;
      }
    >;
  }
}
