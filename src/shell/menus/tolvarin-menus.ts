/** The menus of the store edition. */
import { hasNotifications } from './badges';
import { canViewInsights, getInsights, hasInsights } from './insights';
import {
  type MenuSource,
  type MobileMenuItem,
  OVER_THE_FRAME,
  type PageOrder,
  type WebMenuItem,
  inTenantOrder,
  mobileMenuOf,
  webMenuOf,
} from './menu-items';

// prettier-ignore
export function initWebMenuTolvarin({ rights, badges }: MenuSource): WebMenuItem[] {
  const p = rights.getPermissions();
  // A viewer counts as being at work below, but is refused the missions and the manager's home.
  // With no further permission the section therefore stays, with an empty sub-menu.
  const isViewer = rights.isRoleViewer();
  // Any one of these roles is enough, but the section also demands `hasAccessToTolvarin`.
  const isAtWork =
    rights.isRoleManager() || rights.isRoleField() || rights.isRoleAdmin() || rights.isAdmin() || rights.isStore() ||
    rights.isStoreManager() || rights.isRoleStore() || rights.isRoleStoreManager() || isViewer || rights.isRoleEditor() ||
    rights.isClientAdmin();
  // Opens the section as well as the page with the locations. Either of the two permissions will
  // do.
  const hasQueue = p.canViewWaitlist || p.canViewVirtualShopping;
  // Also opens the section on its own, so a user with live shopping but no queue still finds the
  // page.
  const hasLiveShopping = p.canViewLiveShopping || p.canManageLiveShopping;
  // Shows its entry only within a section that is already open: the analytics permission alone,
  // without a queue or live shopping, brings no section.
  const hasQueueAnalytics = p.canViewWaitlistAnalytics || p.canViewVirtualShoppingAnalytics;
  // Marks the feed and the section around it, so that the news can be noticed while the sub-menu
  // is closed.
  const hasNews = hasNotifications(badges, 'feeds');
  return webMenuOf([
    { title: 'HOME1', icon: 'home', path: 'webhome', isShown: p.canViewWebHome },
    {
      title: 'OPERATE', icon: 'product-briefcase', isShown: rights.hasAccessToTolvarin() && isAtWork,
      subMenu: [
        { title: 'CAMPAIGNS', icon: 'campaign', path: 'campaigns', isShown: p.canViewCampaigns },
        { title: 'DATASETS', icon: 'database', path: 'dataset', isShown: p.canViewCampaigns && p.hasDataset },
        { title: 'PHOTOS', icon: 'photo-library', path: 'photos', isShown: p.canViewCampaigns },
        { title: 'MISSIONS', icon: 'mission', path: 'missions', isShown: !isViewer },
        { title: 'REQUESTS', icon: 'request', path: 'requests', isShown: p.canCreateService || p.canReceiveService },
        { title: 'ZUVEXAMORE', icon: 'grid-view', path: 'managerhome', isShown: !isViewer },
      ],
    },
    {
      title: 'VIRTUALQUEUING', icon: 'virtual-queuing', isShown: hasQueue || hasLiveShopping,
      subMenu: [
        { title: 'ANALYTICS', icon: 'analytics-quelm', path: 'analyticswaitlist', isShown: hasQueueAnalytics },
        { title: 'WAITLISTLOCATIONS', icon: 'store', path: 'waitlist', isShown: hasQueue },
        { title: 'LIVESHOPPING', icon: 'shopping-basket', path: 'liveshopping', isShown: hasLiveShopping },
      ],
    },
    {
      title: 'ENGAGE', icon: 'explore', isShown: p.canViewFeed || p.canViewDocuments, notif: hasNews, hasDivider: true,
      subMenu: [
        { title: 'ZUVEXAFEED', icon: 'feed', path: 'feeds', isShown: p.canViewFeed, notif: hasNews },
        { title: 'DOCUMENTS', icon: 'file', path: 'documentsedit', isShown: p.canCreateDocument || p.canViewDocuments },
        { title: 'ANALYTICS', icon: 'analytics-quelm', path: 'tableau/engagement', isShown: p.canViewEngagementAnalytics },
      ],
    },
    { title: 'MYKANBANS', icon: 'dashboards', path: 'kanban', isShown: p.canEditProject || p.canViewProject },
    { title: 'INSIGHTS', icon: 'analytics-graph-line', path: 'dashboards', isShown: canViewInsights(rights), hasDivider: true, ...OVER_THE_FRAME },
    { title: 'LOCATIONPLURAL', icon: 'store', path: 'locations', isShown: p.canViewUsersOrStores },
    { title: 'USERS', icon: 'group', path: 'users', isShown: p.canViewUsersOrStores },
  ]);
}

// prettier-ignore
export function initMobileMenuTolvarin({ rights, badges, added = [] }: MenuSource, order?: PageOrder): MobileMenuItem[] {
  const p = rights.getPermissions();
  const has = (page: string): boolean => hasNotifications(badges, page);
  // The page behind this tab depends on the rights. The same value is needed again when the tabs
  // are sorted, so it is read once.
  const home = rights.getHome();
  // Also depends on the rights: "mystore" for a seller, "managerinsights" for a manager with
  // figures. Whether the tab is shown at all is decided separately by `hasInsights`.
  const insights = getInsights(rights);
  const secondaryHeader = true;
  // Home, activity, contacts and notes have no condition and are what a user without rights sees.
  // The order here holds for tabs that the tenant does not name.
  const items = mobileMenuOf([
    { title: 'HOME2', icon: 'home', name: home, isShown: true, notif: false },
    { title: 'ZUVEXAFEED', icon: 'feed', name: 'feeds', isShown: p.canViewFeed, notif: has('feeds') },
    { title: 'ZUVEXACHAT', icon: 'chat', name: 'chats', isShown: p.canChat, notif: has('chats'), secondaryHeader },
    { title: 'ACTIVITY', icon: 'activity', name: 'activity', isShown: true, notif: has('activity'), secondaryHeader },
    { title: 'INSIGHTS', icon: 'chart', name: insights, isShown: hasInsights(rights), secondaryHeader },
    { title: 'DOCUMENTS', icon: 'folder', name: 'documents', isShown: p.canViewDocuments, secondaryHeader },
    { title: 'CONTACTS', icon: 'contact', name: 'contacts', isShown: true, secondaryHeader },
    { title: 'NOTES', icon: 'note', name: 'notes', isShown: true, secondaryHeader },
  ]);
  // The tenant writes "home" and "insights" whatever page the user has there, so both are
  // translated to the names found above. For a manager, "insights chats home" puts
  // "managerinsights", "chats" and "home" at the end, behind the unnamed tabs and those added by
  // features.
  return inTenantOrder([...items, ...added], order, { home, insights });
}
