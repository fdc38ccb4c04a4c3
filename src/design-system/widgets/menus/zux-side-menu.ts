/** The menu at the side of the desktop: entries with sub-menus, or a column of icons, and below them help and account. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import '../../foundation/components/zux-icon';
import { isDarkTheme } from '@helpers/colors';
import { escapeMarkup } from '@helpers/markup';
import type { SvgOptions } from '@helpers/svg-injector';
import { writtenName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '../../foundation/overlays/overlay-options';
import { presentModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Raising, ZuxElement, type Watchers } from '../../foundation/zux-element';
import '../overlays/zux-context-menu';
import '../zux-avatar';
import type { AvatarUser } from '../zux-avatar';
import '../zux-badge';
import '../zux-img';
import '../zux-tooltip';
import { type WebMenuItem, holdsCurrentPage, renderEntries, visibleEntries } from './side-menu-entries';
import { sideMenuStyles } from './zux-side-menu.styles';
import './zux-side-menu-dialog';

/**
 * Each form of the menu reads its own picture, and neither stands in for the other: without
 * `logoHorizontal` the wide menu has no logo button, even if `logoDefault` is set.
 */
export interface SideMenuLogo {
  /** The logo for the collapsed menu. */
  logoDefault?: string;
  /**
   * The logo for the wide menu.
   */
  logoHorizontal?: string;
  /** The name beside a logo that contains no text. */
  title?: string;
}

export interface SideMenuUser extends AvatarUser {
  /**
   * The title is a text key: it goes through `translateKey` and stands below the name.
   */
  aclRole?: { title?: string } | null;
}

/**
 * Counted in characters, without the dots that are added. 'Lyon Part-Dieu' has 14 and stays whole;
 * a name of 20 characters shows its first 17 and then three dots.
 */
const LONGEST_NAME = 17;
/** White parts of a logo follow the theme, and the logo stands where lines begin. */
const LOGO_COLORS: SvgOptions = {
  afterLoad(svg) {
    // `xMin` or `xMax` decides at which side the drawing sits when its box is wider than the
    // picture, and `YMid` centres it vertically. The direction is read when the logo is loaded.
    svg.setAttribute('preserveAspectRatio', document.dir === 'rtl' ? 'xMaxYMid' : 'xMinYMid');
    // Replacing in the written-out markup catches the colour in attributes and in style rules
    // alike, in upper or lower case. Only the six-digit form is found: `#fff` or `white` in a logo
    // keeps its colour in both themes.
    return new XMLSerializer().serializeToString(svg).replace(/#ffffff/gi, 'var(--dark-to-light)');
  },
};

@customElement('zux-side-menu')
export class ZuxSideMenu extends ZuxElement {
  static override styles = [baseStyles, sideMenuStyles];
  static override follows = ['texts', 'theme', 'offline'] as const;
  /**
   * New entries bring their own idea of the current page, so the provisional mark of the last
   * click is dropped. A changed `initialIsMenuCollapsed` is taken over at once, also after the
   * user has switched the form by hand.
   */
  static override watchers: Watchers<ZuxSideMenu> = {
    topItems: (menu) => menu.forgetMark(),
    bottomItems: (menu) => menu.forgetMark(),
    initialIsMenuCollapsed: (menu) => menu.takeInitialForm(),
  };

  @property({ attribute: false }) topItems?: WebMenuItem[];
  @property({ attribute: false }) bottomItems?: WebMenuItem[];
  @property({ attribute: false }) logoItem?: SideMenuLogo;
  @property({ attribute: false }) user?: SideMenuUser | null;
  @property({ attribute: false }) profileFooterOptions: ContextMenuButton[] = [];
  @property({ attribute: false }) helpCenterOptions: ContextMenuButton[] = [];
  /**
   * Only a starting value: it is copied into `isMenuCollapsed`, and the button in the menu does
   * not write back to it.
   */
  @property({ type: Boolean }) initialIsMenuCollapsed = false;
  /** Hides the entry for the search. */
  @property({ type: Boolean }) hideSearch = false;

  /**
   * The form that is drawn now. Rendering reads this and not the property, so the user can switch
   * without the page taking part.
   */
  @state() private isMenuCollapsed = false;
  /** The entry of the upper part that was opened last. */
  @state() private selectedIndex?: number;
  /**
   * Turns the arrow beside the name while the account menu is open.
   */
  @state() private isContextMenuOpen = false;
  /** The entry that was clicked last: it is marked before the application has opened its page. */
  @state() private marked?: WebMenuItem;
  /** The menu moves only when the user switches between its two forms, not when it first appears. */
  private wasToggled = false;

  /** Shows the sub-menu of an entry in a panel beside the menu. */
  async showSideMenuDialog(entry: WebMenuItem): Promise<void> {
    // The entry is put on the dialog before it is presented, and the listener is added before that
    // too, so no early choice is lost.
    const dialog = Object.assign(document.createElement('zux-side-menu-dialog'), { item: entry });
    // The event is kept from travelling further, as it is dealt with here. An index of -1 means
    // that no sub-entry is chosen; from 0 upwards the icon of the parent entry is marked, because
    // the narrow menu shows no sub-entries.
    dialog.addEventListener('subMenuIndexChanged', (event) => {
      event.stopPropagation();
      if ((event as CustomEvent<number>).detail > -1) this.addAndRemoveIconColor(entry);
    });
    const [enter, leave] = ['slideXEnterAnimation', 'slideXLeaveAnimation'];
    await presentModal(dialog, { width: 360 }, 'preview', enter, leave, true, false, null, undefined, false, true, 0.5, 0.5);
  }

  /** Marks the icon of an entry as the current one, instead of the former one. */
  addAndRemoveIconColor(entry: WebMenuItem): void {
    // One field holds the mark, so setting it also takes the mark from the former entry.
    this.marked = entry;
  }

  protected forgetMark(): void {
    this.marked = undefined;
  }

  protected override componentWillLoad(): void {
    this.takeInitialForm();
  }

  /** Also runs when the page sets `initialIsMenuCollapsed` after the first drawing. */
  protected takeInitialForm(): void {
    this.isMenuCollapsed = this.initialIsMenuCollapsed;
  }

  /**
   * `moving` stays on after the first switch, so later switches are animated too. Before that the
   * menu takes its width without a transition, also when the page sets the initial form late.
   */
  protected override hostClasses() {
    return { collapsed: this.isMenuCollapsed, moving: this.wasToggled, 'dark-mode': isDarkTheme() };
  }

  protected override render() {
    // Hidden entries are taken out first. Positions used below, such as `selectedIndex`, therefore
    // count the visible entries and not those in `topItems`.
    const top = visibleEntries(this.topItems);
    const bottom = visibleEntries(this.bottomItems);
    // An entry counts as selected when it holds the current page or when it was opened last, so
    // two can be selected at once: with the current page in entry 0 and entry 3 just opened, both
    // are.
    const isSelected = (entry: WebMenuItem, index: number): boolean => holdsCurrentPage(entry) || index === this.selectedIndex;
    return html`
      ${this.renderLogo()}
      <nav class="top" aria-label=${translateKey('MENU')} @tooltipClosed=${this.onTooltipClosed}>
        ${
          this.isMenuCollapsed
            ? this.renderIcons([...this.searchEntry(), ...top])
            : html`
                <div @accordionSelected=${this.onSelected}>${renderEntries(top, false, isSelected)}</div>
                <slot></slot>
              `
        }
      </nav>
      <nav class="bottom" aria-label=${translateKey('ACCOUNT')} @tooltipClosed=${this.onTooltipClosed}>
        ${this.isMenuCollapsed ? this.renderIcons(bottom) : renderEntries(bottom)} ${this.renderAccount()}
        ${this.renderTools(bottom.length > 0)}
      </nav>
    `;
  }

  /**
   * The title plays two parts. It gives the button the class `sign` in both forms, but it is
   * written out, and added to the spoken label, only in the wide one. `keyed` ties the picture to
   * its address: when the form or the logo changes, a fresh `zux-img` is built instead of the old
   * one being given another source.
   */
  private renderLogo() {
    const { logoDefault, logoHorizontal, title } = this.logoItem ?? {};
    const logo = this.isMenuCollapsed ? logoDefault : logoHorizontal;
    const name = this.isMenuCollapsed ? undefined : title;
    if (!logo) return nothing;
    return html`
      <button
        class="logo ${title ? 'sign' : ''} ${name ? 'with-name' : ''}"
        aria-label=${[name, translateKey('HOMEPAGE')].filter(Boolean).join(', ')}
        @click=${() => this.emit('logoClicked')}
      >
        ${keyed(
          logo,
          html`
            <zux-img src=${logo} contained instant .cloudinaryOptions=${{ pad: true }} .svgOptions=${LOGO_COLORS}></zux-img>
          `,
        )}
        ${
          name
            ? html`
                <span>${name}</span>
              `
            : nothing
        }
      </button>
    `;
  }

  /**
   * A list of one or none, so that it can be spread in front of the icons. The wide menu does not
   * use it: there the search is a button in the row of tools.
   */
  private searchEntry(): WebMenuItem[] {
    return this.hideSearch ? [] : [{ icon: 'search', text: 'SEARCH', handler: () => this.emit('search') }];
  }

  /**
   * Draws the narrow form of a list. An empty list gives nothing at all, so no empty column takes
   * up room.
   */
  private renderIcons(entries: WebMenuItem[]) {
    if (!entries.length) return nothing;
    return html`
      <div class="icon-list">${entries.map((entry) => this.renderIconEntry(entry))}</div>
    `;
  }

  private renderIconEntry(entry: WebMenuItem) {
    const { icon = 'page', text, notif, handler, subMenu, hasDivider } = entry;
    // While a mark is set it alone decides, and the current page is ignored until new entries
    // arrive. The comparison goes by icon name, so two entries that share an icon are marked
    // together, and so are those without one, which all fall back to 'page'.
    const isSelected = this.marked ? this.marked.icon === icon : holdsCurrentPage(entry);
    const label = translateKey(text);
    // A filled sub-menu goes before the entry's own handler, as the narrow menu has no room to
    // unfold it. An empty `subMenu` array counts as none, and the handler runs.
    const open = (event: Event): unknown => (subMenu?.length ? this.showSideMenuDialog(entry) : handler?.(event));
    return html`
      ${this.renderTip(
        label,
        html`
          <button
            class="entry"
            aria-label=${label}
            aria-current=${isSelected ? 'page' : nothing}
            aria-haspopup=${subMenu?.length ? 'dialog' : nothing}
            @click=${open}
          >
            <zux-icon
              class="${icon} ${isSelected ? 'selected' : ''}"
              name=${icon}
              color=${isSelected ? 'app-color' : 'text-color-to-stable'}
            ></zux-icon>
            ${renderMark(notif)}
          </button>
        `,
      )}
      ${
        hasDivider
          ? html`
              <hr />
            `
          : nothing
      }
    `;
  }

  /**
   * The text is escaped before it becomes the `content` attribute, so a label with `&` or `<` has
   * to be passed in plain; escaping it beforehand would do it twice. Tips open to the right by
   * default, beside the narrow column.
   */
  private renderTip(text: string, content: TemplateResult, placement = 'right') {
    return html`
      <zux-tooltip content=${escapeMarkup(text)} placement=${placement} hoverable>${content}</zux-tooltip>
    `;
  }

  private renderAccount() {
    const { user, isMenuCollapsed } = this;
    // Either a user or some account options are enough to show this part. With neither, the line
    // below it is left out as well.
    if (!user && !this.profileFooterOptions?.length) return nothing;
    // Hidden from screen readers because the button around it already carries the account's name
    // or label.
    const avatar = html`
      <zux-avatar size="small" aria-hidden="true" .user=${user} isOnline></zux-avatar>
    `;
    const label = translateKey('ACCOUNTSETTINGS');
    // The narrow button shows a picture only, so it gets a spoken label and a tooltip. The wide
    // one is named by its visible text and has the label as a `title`. An option without
    // `isVisible` stays; one with it must return something truthy.
    return html`
      <zux-context-menu
        class="side-menu"
        placement="above"
        .contentButtons=${(this.profileFooterOptions ?? []).filter(({ isVisible }) => !isVisible || isVisible())}
        @contextMenuOpened=${() => (this.isContextMenuOpen = true)}
        @contextMenuClosed=${() => (this.isContextMenuOpen = false)}
      >
        <button class="account" aria-label=${isMenuCollapsed ? label : nothing} title=${isMenuCollapsed ? nothing : label}>
          ${isMenuCollapsed ? this.renderTip(label, avatar) : avatar} ${isMenuCollapsed ? nothing : this.renderPerson()}
        </button>
      </zux-context-menu>
      <hr />
    `;
  }

  /**
   * The name and role beside the avatar, for the wide form. A missing role, or one without a
   * title, leaves its line out.
   */
  private renderPerson() {
    const aclRole = this.user?.aclRole;
    const name = writtenName(this.user);
    return html`
      <span class="person">
        <span class="name">${name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME)}...` : name}</span>
        ${
          aclRole?.title
            ? html`
                <span class="role">${translateKey(aclRole.title)}</span>
              `
            : nothing
        }
      </span>
      <zux-icon class="arrow" name=${this.isContextMenuOpen ? 'arrow-up' : 'arrow-down'} color="stable"></zux-icon>
    `;
  }

  /** Help, and the button that switches between the two forms of the menu. */
  private renderTools(hasEntries: boolean) {
    // Here an option is dropped only when `isVisible` returns exactly `false`; a result of
    // `undefined` keeps it, unlike in the account options.
    const help = (this.helpCenterOptions ?? []).filter(({ isVisible }) => isVisible?.() !== false);
    // With neither lower entries nor help the whole row goes, including the button that switches
    // the form. A menu that should stay switchable needs at least one of the two.
    if (!hasEntries && !help.length) return nothing;
    const { isMenuCollapsed } = this;
    // Builds one icon button with its tip. Help passes no `onClick`, as its button stands inside a
    // context menu. Icons whose name starts with 'side-menu' get the class `toggle`, which the
    // styles mirror for right-to-left writing. In the wide form the buttons stand in a row, so
    // their tips go above.
    const tool = (icon: string, label: string, onClick?: () => void) =>
      this.renderTip(
        label,
        html`
          <button class="entry" aria-label=${label} @click=${onClick}>
            <zux-icon class=${icon.startsWith('side-menu') ? 'toggle' : ''} name=${icon} color="text-color-to-stable"></zux-icon>
          </button>
        `,
        isMenuCollapsed ? 'right' : 'top',
      );
    return html`
      <div class=${isMenuCollapsed ? 'icon-list' : 'icon-row'}>
        ${isMenuCollapsed || this.hideSearch ? nothing : tool('search', translateKey('SEARCH'), () => this.emit('search'))}
        ${
          help.length
            ? html`
                <zux-context-menu class="help" placement="above" .contentButtons=${help}>
                  ${isMenuCollapsed ? tool('help', translateKey('HELPCENTER')) : this.renderHelp()}
                </zux-context-menu>
              `
            : nothing
        }
        ${
          isMenuCollapsed
            ? tool('side-menu-expand', translateKey('EXPANDMENU'), this.toggleMenu)
            : tool('side-menu-collapse', translateKey('COLLAPSEMENU'), this.toggleMenu)
        }
      </div>
    `;
  }

  /**
   * The wide form of the help button. Its text is visible, so it needs neither a tip nor a label.
   */
  private renderHelp() {
    return html`
      <button class="entry">
        <zux-icon name="help"></zux-icon>
        ${translateKey('HELPCENTER')}
      </button>
    `;
  }

  /**
   * An arrow function, so that it keeps `this` when it is passed on as a bare reference.
   * `wasToggled` is set together with the new form, so the class `moving` and the new width arrive
   * in the same drawing and the first switch is already animated. The event carries the new state:
   * `true` after collapsing.
   */
  private readonly toggleMenu = (): void => {
    this.wasToggled = true;
    this.isMenuCollapsed = !this.isMenuCollapsed;
    this.emit('menuCollapsed', this.isMenuCollapsed);
  };

  /**
   * Turns the closing of any tooltip inside the menu into the menu's own `popupClosed`, with the
   * same detail. The inner event stops here, so the page hears of it once and under one name.
   */
  private onTooltipClosed(event: CustomEvent): void {
    event.stopPropagation();
    this.emit('popupClosed', event.detail);
  }

  private onSelected({ target, detail }: CustomEvent<{ index: number; selected: boolean }>): void {
    // Accordions of sub-menus send the same event.
    if (!(target as Element).matches('.side-menu')) return;
    // Closing an entry clears the index. The check above matters because an inner index, say 1
    // within a sub-menu, would otherwise be taken for the second entry of the upper part.
    this.selectedIndex = detail.selected ? detail.index : undefined;
  }
}

/**
 * The mark on an icon. `undefined`, `false` and 0 draw nothing, another value that is no number
 * draws a dot, and numbers are written out up to 9: 3 gives '3', 12 gives '9+'.
 */
function renderMark(notif: unknown) {
  if (!notif) return nothing;
  if (typeof notif !== 'number') {
    return html`
      <zux-badge shape="dot"></zux-badge>
    `;
  }
  return html`
    <zux-badge text=${notif > 9 ? '9+' : notif}></zux-badge>
  `;
}

/**
 * Types for the tag name, so that `createElement` and listeners know the class and the details of
 * its events.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-side-menu': Raising<
      ZuxSideMenu,
      {
        logoClicked: null;
        /**
         * `true` when the menu has just become narrow, `false` when it has become wide.
         */
        menuCollapsed?: boolean;
        popupClosed?: { name?: string };
      }
    >;
  }
}
