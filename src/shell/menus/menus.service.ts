/** The menus of the running edition, for the signed-in user. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { InAppBadges } from '@core/session/in-app-badges';
import { SessionService } from '@core/session/session.service';
import { hasText, translateKey } from '@helpers/texts';
import type { CustomApp } from '@models/custom-app.model';
import { FEATURES } from '../utils/feature';
import { FeatureDirectory } from './feature-directory';
import { getInsights } from './insights';
import { namesOfPage } from './menu-pages';
import type { MenuSource, MobileMenuItem, PageOrder, WebMenuItem } from './menu-items';
import { initMobileMenuQuelm, initWebMenuQuelm } from './quelm-menus';
import { initMobileMenuTolvarin, initWebMenuTolvarin } from './tolvarin-menus';

const CUSTOM_PAGE = 'custompage/';
/** The most tabs in the tab bar. */
const MOST_TABS = 5;

@Injectable({ providedIn: 'root' })
export class MenusService {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly directory = inject(FeatureDirectory);
  private readonly features = inject(FEATURES);

  initWebMenu(): WebMenuItem[] {
    const build = this.isQuelm ? initWebMenuQuelm : initWebMenuTolvarin;
    const items = [...build(this.source), ...this.entriesFor('web')];
    const { text = '', pages } = this.customApp;
    const own: WebMenuItem = { text, icon: 'layout', subMenu: pages.map(({ name, ...page }) => ({ ...page, path: name })) };
    // The start page stays in the first place.
    if (pages.length) items.splice(items[0]?.path ? 1 : 0, 0, own);
    return this.withoutMissing(items);
  }

  initMobileMenu(): { mobileMenuItems: MobileMenuItem[]; homeMenuItems: MobileMenuItem[] } {
    const known = this.mobilePages;
    const { pages, order } = this.customApp;
    const names = this.namesByRole;
    const chosen = order.flatMap((name) => known.find((item) => [name, names[name]].includes(item.name)) ?? []);
    return { mobileMenuItems: pages.length ? [...pages, ...(order.length ? chosen : known)] : known, homeMenuItems: [] };
  }

  /** All pages of the phone, for choosing which of them stand beside the pages of a tenant's app. */
  getPhonePages(): MobileMenuItem[] {
    const names = this.namesByRole;
    const nameOf = (page: string): string => Object.keys(names).find((name) => names[name] === page) ?? page;
    return this.mobilePages.map((page) => ({ ...page, name: nameOf(page.name) }));
  }

  /** The tabs of the tab bar. The last one is the "More" page when there are too many entries, or when the tenant has links there. */
  getTabs(): MobileMenuItem[] {
    const items = this.withHome(this.initMobileMenu().mobileMenuItems);
    const hidden = this.moreItemsOf(items);
    const more = { text: translateKey('MORE'), icon: 'menu', name: 'more', notif: hidden.some(({ notif }) => notif) };
    return hidden.length || this.hasLinks ? [...items.slice(0, items.length - hidden.length), more] : items;
  }

  /** All pages that tiles may open: those of both menus, as both layouts have them. */
  getPages(): MobileMenuItem[] {
    const { pages } = this.customApp;
    const menus = [pagesOf(this.initWebMenu()), [...pages, ...this.mobilePages]];
    const [own, others] = this.coreConfig.isWeb() ? menus : menus.toReversed();
    const isKnown = ({ name }: MobileMenuItem) => own.some((entry) => namesOfPage(name).includes(entry.name));
    return [...own, ...others.filter((entry) => !isKnown(entry))];
  }

  /** Pages for tiles that others will use: each page once, and only if it opens on the web and on the phone. */
  getPagesForAll(): MobileMenuItem[] {
    const pages = this.getPages();
    const isFirst = ({ name }: MobileMenuItem, at: number) =>
      pages.findIndex((other) => namesOfPage(name).includes(other.name)) === at;
    return pages.filter((page, at) => this.directory.hasPage(page.name, true) && isFirst(page, at));
  }

  /** Notes the entries in the session, where the "More" page, tenants' apps and dashboards read them. */
  initMenu(): void {
    const items = this.initMobileMenu().mobileMenuItems;
    this.session.allItems = this.coreConfig.isWeb() ? pagesOf(this.initWebMenu()) : items;
    this.session.moreItems = this.moreItemsOf(this.withHome(items));
  }

  /** The page on which the user begins, below "menu/". */
  getStartPath(): string {
    if (this.coreConfig.isWeb()) return firstPath(this.initWebMenu()) ?? 'activity';
    const items = this.withHome(this.initMobileMenu().mobileMenuItems);
    const { hideTabbar } = (this.session.customApp ?? {}) as Partial<CustomApp>;
    // Users begin with the client's own first page, even if the tenant's pages stand before it in the tab bar.
    const start = hideTabbar ? undefined : items.find(({ name }) => !name.startsWith(CUSTOM_PAGE));
    return (start ?? items[0])?.name ?? 'more';
  }

  /** The page with all entries is the first tab where the tenant has it as its home. */
  private withHome(items: MobileMenuItem[]): MobileMenuItem[] {
    const home = { text: translateKey('HOMEPAGE'), icon: 'grid-view', name: 'customhome' };
    return this.session.tenant?.['useCustomHome'] ? [home, ...items] : items;
  }

  private get hasLinks(): boolean {
    return Boolean((this.session.tenant?.['zuvexaPageTiles'] as unknown[] | undefined)?.length);
  }

  private moreItemsOf(items: MobileMenuItem[]): MobileMenuItem[] {
    return items.length > (this.hasLinks ? MOST_TABS - 1 : MOST_TABS) ? items.slice(MOST_TABS - 1) : [];
  }

  /** For names that stand for different pages depending on the role: the page of this user. */
  private get namesByRole(): Record<string, string> {
    const { rights } = this.source;
    return { home: rights.getHome(), insights: getInsights(rights) };
  }

  private get mobilePages(): MobileMenuItem[] {
    const { tenant } = this.session;
    const source = { ...this.source, added: this.entriesFor('mobile') };
    const items = this.isQuelm
      ? initMobileMenuQuelm(source, tenant?.['quelmPageOrder'] as PageOrder | undefined)
      : initMobileMenuTolvarin(source, tenant?.['tolvarinPageOrder'] as PageOrder | undefined);
    return items.filter(({ name }) => this.directory.canOpen(name));
  }

  /** The pages that the tenant has built, and the order of the other pages beside them on the phone. */
  private get customApp(): { text?: string; pages: MobileMenuItem[]; order: string[] } {
    const { title, pages = [], pageOrder } = (this.session.customApp ?? {}) as Partial<CustomApp>;
    return {
      text: title,
      pages: pages.map(({ _id, text = '', icon = 'pages', tabs }) => ({
        text: hasText(text) ? translateKey(text) : text,
        icon,
        name: CUSTOM_PAGE + _id,
        secondaryHeader: !!tabs?.length,
      })),
      order: (pageOrder?.active?.values ?? []).map(({ name }) => name),
    };
  }

  private get isQuelm(): boolean {
    return this.coreConfig.getAppType() === 'quelm';
  }

  private get source(): MenuSource {
    const { inAppBadges, hasSharedCourses } = this.session;
    return { rights: this.authentication, badges: inAppBadges as InAppBadges, hasSharedCourses };
  }

  /** The entries that features add to the menu of the running edition. */
  private entriesFor(layout: 'web' | 'mobile') {
    const menu = `${this.isQuelm ? 'quelm' : 'tolvarin'} ${layout}` as const;
    return this.features
      .flatMap(({ menuEntries = [] }) => menuEntries)
      .filter(({ menus, isShown }) => menus.includes(menu) && (!isShown || isShown(this.authentication)))
      .map(({ title, icon, path }) => ({ text: translateKey(title), icon, path, name: path, secondaryHeader: true }));
  }

  /** Removes entries whose pages this client does not have, and sub-menus that are empty because of that. */
  private withoutMissing(items: WebMenuItem[]): WebMenuItem[] {
    return items.flatMap((item) => {
      const { path, subMenu = [] } = item;
      if (path) return this.directory.canOpen(path) ? [item] : [];
      const left = this.withoutMissing(subMenu);
      return left.length || !subMenu.length ? [{ ...item, subMenu: left }] : [];
    });
  }
}

/** All entries of the side menu that open a page, including those in sub-menus. */
const pagesOf = (items: WebMenuItem[]): MobileMenuItem[] =>
  items.flatMap(({ text = '', icon, path, subMenu = [] }) => [
    ...(path ? [{ text, icon, name: path }] : []),
    ...pagesOf(subMenu),
  ]);

function firstPath(items: WebMenuItem[]): string | undefined {
  for (const { path, forceModal, subMenu = [] } of items) {
    const found = path && !forceModal ? path : firstPath(subMenu);
    if (found) return found;
  }
  return undefined;
}
