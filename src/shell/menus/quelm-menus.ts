/** The menus of the learning edition. */
import { hasNotifications } from './badges';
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
export function initWebMenuQuelm({ rights, badges, hasSharedCourses }: MenuSource): WebMenuItem[] {
  const p = rights.getPermissions();
  // Being an administrator opens the feed, the insights and the users here, even if the single
  // permission is not set.
  const isAdmin = rights.isAdmin();
  // The role opens the insights and the users, but not the feed, which asks for `isAdmin` itself.
  const isQuelmAdmin = isAdmin || rights.hasRole('quelm_admin');
  // Used for the section, its mark and the feed entry alike, so that the mark never appears for
  // somebody who came for the documents alone and has no feed to open.
  const canViewFeed = p.canViewFeed || isAdmin;
  const hasNews = hasNotifications(badges, 'feeds');
  // One mark serves both question pages: with 2 new items in collaboration and 0 in the wiki, both
  // entries are marked.
  const hasQuestions = hasNotifications(badges, 'questions');
  // A shared course is enough to open the course manager for a learner who cannot create courses.
  // `hasSharedCourses` may be undefined, hence the conversion.
  const hasCourses = Boolean(p.canCreateCourse || hasSharedCourses);
  // Has to name the permissions of the entries below, or a user with just one of them would miss
  // the whole section. `canViewYext` is left out: alone it opens no section, and its page is
  // listed only when something else does.
  const canLearn =
    hasCourses || p.canViewMicrolearning || p.canCreateIncentives || p.canViewQuestion || p.canViewQuestionKnowledgeBase ||
    p.canCreateBattles || p.canViewLeaderboard;
  // The order written here is the order on the screen. Each entry of a sub-menu has its own
  // condition, in addition to that of its section.
  return webMenuOf([
    { title: 'HOME1', icon: 'home', path: 'webhome', isShown: p.canViewWebHome },
    { title: 'MYKANBANS', icon: 'dashboards', path: 'kanban', isShown: p.canEditProject || p.canViewProject },
    {
      title: 'PROCESSES', icon: 'hr', isShown: p.hasWorkflow || p.hasDataset,
      subMenu: [
        { title: 'PROCESSMANAGER', icon: 'product-briefcase', path: 'campaigns', isShown: p.canEditWorkflow },
        { title: 'MYPROCESSES', icon: 'grid-view', path: 'service', isShown: p.hasWorkflow },
        { title: 'DATASETS', icon: 'database', path: 'dataset', isShown: p.hasDataset },
      ],
    },
    {
      title: 'ENGAGE', icon: 'explore', isShown: canViewFeed || p.canCreateDocument, notif: canViewFeed && hasNews,
      subMenu: [
        { title: 'ZUVEXAFEED', icon: 'feed', path: 'feeds', isShown: canViewFeed, notif: hasNews },
        { title: 'DOCUMENTS', icon: 'file', path: 'documentsedit', isShown: p.canCreateDocument || p.canViewDocuments },
        { title: 'ANALYTICS', icon: 'analytics-quelm', path: 'tableau/engagement', isShown: p.canViewEngagementAnalytics },
      ],
    },
    {
      title: 'LEARN', icon: 'diploma', isShown: canLearn, hasDivider: true,
      subMenu: [
        { title: 'COURSESMANAGER', icon: 'settings', path: 'coursesmanager', isShown: hasCourses },
        { title: 'COURSES', icon: 'courses', path: 'courses', isShown: p.canViewMicrolearning },
        { title: 'INCENTIVESLABEL', icon: 'award-trophy-star', path: 'incentives', isShown: p.canCreateIncentives },
        { title: 'QUESTIONS', icon: 'questions', path: 'questions/collaboration', isShown: p.canViewQuestion, notif: hasQuestions },
        { title: 'ZUVEXAWIKI', icon: 'badge-book', path: 'questions/wiki', isShown: p.canViewQuestionKnowledgeBase, notif: hasQuestions },
        { title: 'YEXT', icon: 'badge-book', path: 'questions/yext', isShown: p.canViewYext },
        { title: 'BATTLES', icon: 'instant-play', path: 'battles', isShown: p.canCreateBattles },
        { title: 'LEADERBOARD', icon: 'leaderboard', path: 'leaderboard', isShown: p.canViewLeaderboard },
      ],
    },
    { title: 'INSIGHTS', icon: 'chart', path: 'dashboards', isShown: isQuelmAdmin || p.canViewDashboard, hasDivider: true, ...OVER_THE_FRAME },
    { title: 'USERS', icon: 'group', path: 'users', isShown: isQuelmAdmin },
  ]);
}

// prettier-ignore
export function initMobileMenuQuelm({ rights, badges, added = [] }: MenuSource, order?: PageOrder): MobileMenuItem[] {
  const p = rights.getPermissions();
  const isAdmin = rights.isAdmin();
  // Takes the name under which the badges are counted, which for these tabs is also the name of
  // the tab.
  const has = (page: string): boolean => hasNotifications(badges, page);
  // The phone has one tab for questions where the side menu has two entries, so either permission
  // opens it.
  const canAsk = p.canViewQuestion || p.canViewQuestionKnowledgeBase;
  // Both halves are needed: somebody who may create or receive services but has no workflow gets
  // no tab.
  const hasProcesses = (p.canReceiveService || p.canCreateService) && p.hasWorkflow;
  // Grants the insights under the same three conditions as the side menu does.
  const hasInsights = p.canViewDashboard || isAdmin || rights.hasRole('quelm_admin');
  // Named like the property so that it can be written in short below. The feed, the incentives and
  // the notifications go without it.
  const secondaryHeader = true;
  // The activity tab has no condition, so even a user without rights has one tab to open.
  const items = mobileMenuOf([
    { title: 'ZUVEXAFEED', icon: 'feed', name: 'feeds', isShown: p.canViewFeed, notif: has('feeds') },
    { title: 'INCENTIVESLABEL', icon: 'award-trophy-star', name: 'incentives', isShown: p.canViewIncentives },
    { title: 'COURSES', icon: 'courses', name: 'courses', isShown: p.canViewMicrolearning, notif: has('courses'), secondaryHeader },
    { title: 'LEADERBOARD', icon: 'leaderboard', name: 'leaderboard', isShown: p.canViewLeaderboard, notif: has('leaderboard'), secondaryHeader },
    { title: 'COLLABORATION', icon: 'questions', name: 'questions', isShown: canAsk, notif: has('questions'), secondaryHeader },
    { title: 'ZUVEXACHAT', icon: 'chat', name: 'chats', isShown: p.canChat, notif: has('chats'), secondaryHeader },
    { title: 'DOCUMENTS', icon: 'folder', name: 'documents', isShown: p.canViewDocuments, secondaryHeader },
    { title: 'PROCESS', icon: 'hr', name: 'services', isShown: hasProcesses, secondaryHeader },
    { title: 'INSIGHTS', icon: 'chart', name: 'managerinsights', isShown: hasInsights, secondaryHeader },
    { title: 'NOTIFICATIONS', icon: 'activity', name: 'activity', isShown: true, notif: has('activity') },
    { title: 'USERS', icon: 'group', name: 'users', isShown: p.canViewUsers || isAdmin, secondaryHeader, category: 'INSIGHTS', module: '@insight' },
  ]);
  // Tabs of features are appended before sorting, so a tenant can place them too. Its order says
  // "notifications" for the tab that is called "activity" here; without the translation that name
  // would match no tab.
  return inTenantOrder([...items, ...added], order, { notifications: 'activity' });
}
