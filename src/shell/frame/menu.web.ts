import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, signal, type Type } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { Persist } from '@core/platform/persist';
import { modalAnimations } from '@helpers/modal-animation';
import '@design-system/foundation/components/zux-loader';
import { BREAKPOINTS } from '@design-system/foundation/theme/tokens';
import '@design-system/widgets/menus/zux-side-menu';
import type { SideMenuLogo } from '@design-system/widgets/menus/zux-side-menu';
import { countNotifications } from '../menus/badges';
import type { WebMenuItem } from '../menus/menu-items';
import { UtilsService } from '../utils/utils.service';
import { BaseMenuPage } from './base-menu.page';
import { FrameBannersComponent } from './frame-banners.component';

/** An entry below the menu, whose page can also open beside the present one. */
interface PanelEntry {
  name?: string;
  /** The address of the full page. */
  href: string;
}

const MEETING_HINT = 'startameeting';

/** The frame on the desktop: the side menu, and the page beside it. */
@Component({
  selector: 'menu-page',
  imports: [RouterOutlet, FrameBannersComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './menu.web.html',
  styleUrl: './menu.web.css',
})
export class MenuWebPageComponent extends BaseMenuPage {
  protected readonly topItems = signal<WebMenuItem[]>([]);
  protected readonly bottomItems = signal<WebMenuItem[]>([]);
  /** The user with his role, which the record from the login lacks. */
  protected readonly user = computed(() => {
    const user = this.currentUser();
    return user && { aclRole: this.session.allRoles.find(({ _id }) => _id === user['aclRoleRef']), ...user };
  });
  protected readonly logoItem = signal<SideMenuLogo | undefined>(undefined);
  /** Pages also read this value, to find out where they begin. */
  @Persist('isMenuCollapsed', false, undefined, true) protected isMenuCollapsed!: boolean | null;

  /** In narrow windows the menu shows icons only, as its texts would leave the page no room. */
  protected readonly isNarrow = innerWidth < BREAKPOINTS.medium;

  protected override updateSideMenuItems(): void {
    const items = this.menus.initWebMenu().map((item) => this.toSideMenuItem(item));
    // A line is drawn only between two groups, not after the last one.
    this.topItems.set(items.map((item, at) => ({ ...item, hasDivider: item.hasDivider && at < items.length - 1 })));
    this.bottomItems.set(this.createBottomItems());
  }

  protected override async setLogo(): Promise<void> {
    const [logoDefault, logoHorizontal] = await Promise.all([this.utils.getAppLogo(), this.utils.getAppLogoCollapsed()]);
    const { tenant } = this.session;
    // Both logos are the same when a tenant has one logo of its own. It is square, so the name stands beside it.
    const title = logoDefault === logoHorizontal ? ((tenant?.['title'] as string | undefined) ?? tenant?.name) : undefined;
    this.logoItem.set({ logoDefault, logoHorizontal, title });
  }

  protected onMenuCollapsed(isCollapsed: boolean): void {
    this.isMenuCollapsed = isCollapsed;
    dispatchEvent(new CustomEvent('screenSizeWillChange'));
  }

  protected onLogoClicked(): void {
    void this.goTo('', true);
  }

  /** Called when the user has closed the hint at an entry. */
  protected onToolipClosed({ name }: { name?: string } = {}): void {
    if (name !== MEETING_HINT) return;
    this.session.disableStartAMeetingPopup = true;
    this.bottomItems.set(this.createBottomItems());
  }

  /** Opens the chats beside the page; from there people can open the full page. */
  protected async openWebLeftPanel({ name, href }: PanelEntry): Promise<void> {
    if (name !== 'chats' || href === this.navigation.currentPath) return;
    await this.utils.lazyLoadFromModule('@chat');
    const component = UtilsService.getComponent('AppChatsPageComponent');
    const panel = component && {
      component,
      data: { preview: true },
      cssClass: 'preview',
      ...modalAnimations('X'),
      modalEnterAnimationDuration: 0.5,
      modalLeaveAnimationDuration: 0.5,
    };
    const answer = panel && (await this.dialog.modal<{ seeAll?: boolean }>(panel));
    if (!panel || answer?.data?.seeAll) await this.onMenuItemSelected(href);
  }

  private toSideMenuItem(item: WebMenuItem): WebMenuItem {
    const { path, subMenu, forceModal } = item;
    if (!path) return { ...item, subMenu: subMenu?.map((entry) => this.toSideMenuItem(entry)) };
    const address = `/menu/${path}`;
    const { currentPath } = this.navigation;
    return {
      ...item,
      selected: isPageOf(address, currentPath),
      handler: () => (forceModal ? this.openOverFrame(item) : this.onMenuItemSelected(address)),
    };
  }

  /** Opens a page over the frame. It is found by its path in the module that the entry names. */
  private async openOverFrame({ path, module, cssClass, enterAnimation, leaveAnimation }: WebMenuItem): Promise<void> {
    const pages = Object.values((module && (await this.utils.lazyLoadFromModule(module))) ?? {}) as { path?: string }[];
    const component = pages.find((page) => page?.path === path) as Type<object> | undefined;
    if (component) await this.dialog.modal({ component, cssClass, enterAnimation, leaveAnimation });
    else await this.onMenuItemSelected(`/menu/${path}`);
  }

  private createBottomItems(): WebMenuItem[] {
    const { directory, translate, session } = this;
    const { canVideoCall, canChat } = this.permissions();
    const badges = session.inAppBadges as Parameters<typeof countNotifications>[0];
    const hint = { name: MEETING_HINT, content: translate.get('STARTAMEETINGHINT'), clickable: true };
    const items: (WebMenuItem & { isShown: boolean })[] = [
      {
        text: translate.get('STARTAMEETING'),
        icon: 'videocall',
        isShown: canVideoCall === true,
        handler: () => this.utils.showVideocallCreate(null, 'STARTAMEETING'),
        ...(!session.disableStartAMeetingPopup && {
          badge: { innerHTML: translate.get('NEW'), color: 'app-color', tooltip: hint },
        }),
      },
      {
        text: translate.get('ZUVEXACHAT'),
        icon: 'chat',
        isShown: canChat && directory.canOpen('chats'),
        notif: countNotifications({ chats: badges['_communicate'] ?? 0 }),
        selected: this.navigation.currentPath === '/menu/chats',
        handler: () => this.openWebLeftPanel({ name: 'chats', href: '/menu/chats' }),
      },
      {
        text: translate.get('NOTIFICATIONS'),
        icon: 'activity',
        isShown: directory.canOpen('activity'),
        notif: badges['activity'],
        selected: this.navigation.currentPath === '/menu/activity',
        handler: () => this.onMenuItemSelected('/menu/activity'),
      },
    ];
    return items.filter(({ isShown }) => isShown);
  }
}

/**
 * Whether a page belongs to an entry. Pages of a single record are named after their list: "campaign/…" and
 * "campaigneditor/…" belong to "campaigns".
 */
function isPageOf(list: string, path: string): boolean {
  const record = list.replace(/s$/, '');
  return [list, record].includes(path) || [list, record, `${record}editor`].some((start) => path.startsWith(`${start}/`));
}
