/*
 * Builds the menus of both editions for invented users and compares them with short texts: the
 * side menu for the web and the tab bar for the phone. A user is written down as roles, badges and
 * settings of the tenant; `menusOf` puts these into the injector and the session and returns the
 * service, whose result is flattened to one string. The rights are worked out from the roles by
 * the application's own code, so a failure can stem from a menu or from a permission. The later
 * cases change the session or the layout after the service exists and expect the next call to
 * follow.
 */
import { TestBed } from '@angular/core/testing';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { type Settings, settings } from '@core/platform/settings';
import '@core/session/permissions';
import { SessionService } from '@core/session/session.service';
import { RoutePath } from '@helpers/route-paths';
import { FEATURES, type Feature } from '../utils/feature';
import type { WebMenuItem } from './menu-items';
import { namesOfPage } from './menu-pages';
import { MenusService } from './menus.service';

interface User {
  edition: 'tolvarin' | 'quelm';
  roles: string;
  roleType?: string;
  badges?: object;
  order?: string;
  /** The pages that a released client has. During development all can be opened. */
  pages?: string;
  hasSharedCourses?: boolean;
}

/**
 * Adds a tab from outside the built-in menus. It names the mobile menu of one edition only, so it
 * appears in the tab bar of the tolvarin manager who has the role, behind the built-in tabs that
 * the tenant does not order.
 */
const inventory: Feature = {
  menuEntries: [
    {
      title: 'INVENTORY',
      icon: 'product',
      path: 'inventory',
      menus: ['tolvarin mobile'],
      isShown: (rights) => rights.hasRole('inventory'),
    },
  ],
};

const FIELD = 'team todo service';

afterEach(() => TestBed.inject(SessionService).clear());

/**
 * The module must be configured before the first `inject`, as it cannot be changed afterwards. The
 * session is filled before MenusService is created, so the service finds the user there from the
 * start.
 */
function menusOf({ edition, roles, roleType, badges = {}, order = '', pages, hasSharedCourses }: User): MenusService {
  // Without `pages` the client counts as one in development, and the missing routes hide nothing.
  // With it, only pages that have a route remain: "missions tableau/:type users" leaves the
  // administrator three of them.
  const constants: Settings = { ...settings, appType: edition, deployment: pages === undefined ? 'development' : 'production' };
  // This page exists on the web only.
  const routes = (pages ?? '').split(' ').map((path) => ({ path, ...(path === 'coursesmanager' && { canMatch: [] }) }));
  TestBed.configureTestingModule({
    providers: [
      { provide: CoreConfigConstants, useValue: constants },
      { provide: FEATURES, useValue: [{ pages: routes }, inventory] },
    ],
  });
  // An empty `order` yields one nameless entry here, but the `order &&` below keeps that list from
  // reaching the tenant.
  const values = order.split(' ').map((name) => ({ name }));
  Object.assign(TestBed.inject(SessionService), {
    roles: roles.split(' '),
    user: { _id: 'me', role: roleType },
    hasSharedCourses,
    inAppBadges: badges,
    tenant: { _id: 'tenant', name: 'tenant', [`${edition}PageOrder`]: order && { active: { values } } },
  });
  return TestBed.inject(MenusService);
}

/** Writes a menu as a text, such as "OPERATE(missions requests) INSIGHTS=dashboards*". A star stands for something new. */
const told = (items: WebMenuItem[]): string =>
  items
    .map(({ text, path, subMenu, notif }) => {
      // Undefined for an entry without a sub-menu, which prints its path instead. A sub-menu with
      // nothing left in it gives an empty text, hence "OPERATE()".
      const below = subMenu?.map((item) => item.path + (item.notif ? '*' : '')).join(' ');
      return `${text}${path ? `=${path}` : `(${below})`}${notif ? '*' : ''}`;
    })
    .join(' ');

/**
 * Each row holds the name of the case, the user and the whole menu, so an entry too many fails
 * just as a missing one does.
 */
const sideMenus: [string, User, string][] = [
  ['a quelm user without rights', { edition: 'quelm', roles: '' }, ''],
  [
    'a learner with a new question',
    { edition: 'quelm', roles: 'academy', badges: { questions: { wiki: 0, collaboration: 2 } } },
    'HOME1=webhome MYKANBANS=kanban ENGAGE(feeds documentsedit) ' +
      'LEARN(courses questions/collaboration* questions/wiki* battles leaderboard)',
  ],
  [
    'a learner with whom somebody shares a course',
    { edition: 'quelm', roles: 'academy', hasSharedCourses: true },
    'HOME1=webhome MYKANBANS=kanban ENGAGE(feeds documentsedit) ' +
      'LEARN(coursesmanager courses questions/collaboration questions/wiki battles leaderboard)',
  ],
  [
    'a course manager',
    { edition: 'quelm', roles: 'academy quelm_admin workflow' },
    'HOME1=webhome MYKANBANS=kanban PROCESSES(service) ENGAGE(feeds documentsedit) ' +
      'LEARN(coursesmanager courses incentives questions/collaboration questions/wiki battles leaderboard) ' +
      'INSIGHTS=dashboards USERS=users',
  ],
  ['who may only see knowledge from the web', { edition: 'quelm', roles: 'yext' }, ''],
  ['a tolvarin user without rights', { edition: 'tolvarin', roles: '' }, ''],
  [
    'a seller',
    { edition: 'tolvarin', roles: `${FIELD} store`, roleType: 'STORE' },
    'HOME1=webhome OPERATE(missions requests managerhome) ENGAGE(feeds documentsedit) MYKANBANS=kanban',
  ],
  [
    'a viewer, whose sub-menu has nothing in it',
    { edition: 'tolvarin', roles: 'team', roleType: 'VIEWER' },
    'HOME1=webhome OPERATE() ENGAGE(feeds documentsedit) MYKANBANS=kanban',
  ],
  [
    'a manager with a queue and figures',
    { edition: 'tolvarin', roles: `${FIELD} manager waitlist stat`, roleType: 'MANAGER' },
    'HOME1=webhome OPERATE(campaigns photos missions requests managerhome) VIRTUALQUEUING(analyticswaitlist waitlist) ' +
      'ENGAGE(feeds documentsedit tableau/engagement) MYKANBANS=kanban INSIGHTS=dashboards LOCATIONPLURAL=locations USERS=users',
  ],
  [
    'an administrator of a released client that has few pages',
    { edition: 'tolvarin', roles: 'admin', pages: 'missions tableau/:type users' },
    'OPERATE(missions) ENGAGE(tableau/engagement) USERS=users',
  ],
];

for (const [who, user, menu] of sideMenus) {
  it(`The side menu of ${who}`, () => expect(told(menusOf(user).initWebMenu())).toBe(menu));
}

/**
 * The full list of tabs, before some move to the "More" page. Tabs that the tenant does not name
 * come first and the named ones follow in its order: "notifications courses chats feeds" makes the
 * learner's bar end with activity, courses, chats and feeds.
 */
const tabBars: [string, User, string][] = [
  ['a quelm user without rights', { edition: 'quelm', roles: '' }, 'activity'],
  ['a tolvarin user without rights', { edition: 'tolvarin', roles: '' }, 'home activity contacts notes'],
  [
    'a learner with news',
    { edition: 'quelm', roles: 'academy', badges: { courses: { ongoing: 1 }, _communicate: { direct: 3 }, activity: 0 } },
    'feeds incentives courses* leaderboard questions chats* documents activity',
  ],
  [
    'a learner of a tenant with an order of its own',
    { edition: 'quelm', roles: 'academy', order: 'notifications courses chats feeds' },
    'incentives leaderboard questions documents activity courses chats feeds',
  ],
  ['a seller', { edition: 'tolvarin', roles: `${FIELD} store` }, 'home feeds chats activity mystore documents contacts notes'],
  [
    'a manager of a tenant that names three tabs',
    { edition: 'tolvarin', roles: `${FIELD} manager inventory stat`, order: 'insights chats home' },
    'feeds activity documents contacts notes inventory managerinsights chats home',
  ],
];

for (const [who, user, tabs] of tabBars) {
  it(`The tab bar of ${who}`, () => {
    const { mobileMenuItems } = menusOf(user).initMobileMenu();
    expect(mobileMenuItems.map(({ name, notif }) => name + (notif ? '*' : '')).join(' ')).toBe(tabs);
  });
}

it('Hands what does not fit the tab bar to the "More" page', () => {
  const menus = menusOf({ edition: 'tolvarin', roles: `${FIELD} store` });
  vi.spyOn(TestBed.inject(CoreConfigService), 'isWeb').mockReturnValue(false);
  menus.initMenu();
  const { allItems, moreItems } = TestBed.inject(SessionService) as unknown as Record<string, { name: string }[]>;
  // These are the eight tabs of the seller in the table above. The first four, home to activity,
  // keep their places in the bar and the other four are handed over.
  expect(allItems).toHaveLength(8);
  expect(moreItems.map(({ name }) => name)).toEqual(['mystore', 'documents', 'contacts', 'notes']);
});

it('Has a tab for the home screen of a tenant that uses its own', () => {
  const menus = menusOf({ edition: 'tolvarin', roles: `${FIELD} store` });
  // Set after the service was created, so `getTabs` has to look at the tenant when it is called.
  // The additional tab takes one of the four places, and activity is no longer in the bar.
  Object.assign(TestBed.inject(SessionService).tenant ?? {}, { useCustomHome: true });
  expect(menus.getTabs().map(({ name }) => name)).toEqual(['customhome', 'home', 'feeds', 'chats', 'more']);
});

it.each(['tolvarin', 'quelm'] as const)('Offers whoever builds tiles for %s what opens on both layouts', (edition) => {
  const roles = `${FIELD} admin store inventory stat waitlist workflow dataset liveshopping`;
  // Naming pages makes this a released client, so each page needs a route here. The two patterns
  // with a parameter stand for addresses such as "questions/wiki".
  const menus = menusOf({ edition, roles, pages: [...Object.values(RoutePath), 'questions/:type', 'tableau/:id'].join(' ') });
  const offered = menus.getPagesForAll().map(({ name }) => name);
  expect(offered).toEqual(expect.arrayContaining(['webhome', 'chats', 'documentsedit']));
  // `menusOf` gives this route a `canMatch`, which marks it as a page for the web alone.
  expect(offered).not.toContain('coursesmanager');
  // Switched only after `offered` was read, because `getPages` is now to answer for the phone.
  vi.spyOn(TestBed.inject(CoreConfigService), 'isWeb').mockReturnValue(false);
  const onPhone = menus.getPages().map(({ name }) => name);
  // A page may have different names in the two layouts, so one matching name is enough. Comparing
  // with an empty list makes a failure print the pages that the phone lacks.
  expect(offered.filter((name) => !namesOfPage(name).some((other) => onPhone.includes(other)))).toEqual([]);
});

it('Puts the pages of the tenant’s own app before the others, and leaves the start where it was', () => {
  const menus = menusOf({ edition: 'tolvarin', roles: `${FIELD} store`, roleType: 'STORE' });
  const session = TestBed.inject(SessionService);
  const app = { _id: 'app', title: 'Our app', pages: [{ _id: 'a', text: 'Deliveries', icon: 'truck' }] };
  session.customApps = [app];
  expect(told(menus.initWebMenu())).toMatch(/^HOME1=webhome Our app\(custompage\/a\) OPERATE/);
  vi.spyOn(TestBed.inject(CoreConfigService), 'isWeb').mockReturnValue(false);
  // A function, since the bar must be built anew after each change of `customApps`.
  const tabs = () => menus.getTabs().map(({ name }) => name);
  expect([tabs(), menus.getStartPath()]).toEqual([['custompage/a', 'home', 'feeds', 'chats', 'more'], 'home']);
  // With the tab bar hidden, the app's own first page becomes the start; with the bar shown it
  // stayed "home", although the custom page was the first tab.
  session.customApps = [{ ...app, hideTabbar: true }];
  expect(menus.getStartPath()).toBe('custompage/a');
  // An order that belongs to the app also limits the tabs: those it does not name are gone, and so
  // is "more". The name "insights" turns into "mystore", the page that the seller has for it.
  session.customApps = [{ ...app, pageOrder: { active: { values: [{ name: 'documents' }, { name: 'insights' }] } } }];
  expect(tabs()).toEqual(['custompage/a', 'documents', 'mystore']);
});
