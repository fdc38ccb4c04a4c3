/*
 * Shows the side menu in three states: wide with a flat list, wide with sub-menus, and collapsed
 * to a column of icons. The sample entries are built by `page`, and `menu` puts them into a frame
 * together with one shared set of logo, user, account and help data. The nested list serves both
 * the second and the third example, so the two forms can be compared on the same entries. The
 * handlers do nothing, so a click leaves the data as it is.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/overlays/zux-ion-modal-controller';
import type { WebMenuItem } from './side-menu-entries';
import './zux-side-menu';

/**
 * A handler without effect. It is not the `nothing` of Lit, which is not imported here.
 */
const nothing = (): void => {};
/**
 * `more` is spread last, so it can replace the text, icon or handler as well as add fields.
 */
const page = (text: string, icon: string, more?: Partial<WebMenuItem>): WebMenuItem => ({
  text,
  icon,
  handler: nothing,
  ...more,
});

/**
 * Mixes entries without a notice, with a number below ten, with a number above nine and with a
 * plain `true`, plus one selected entry.
 */
const flat = [
  page('Home', 'home'),
  page('News', 'feed', { notif: 3 }),
  page('Missions', 'mission', { notif: 12, selected: true }),
  page('Campaigns', 'campaign'),
  page('Calendar', 'calendar'),
  page('Boards', 'dashboards'),
  page('Learning', 'courses', { notif: true }),
  page('Dashboards', 'analytics-quelm'),
  page('Stores', 'store'),
  page('Documents', 'folder'),
];
/**
 * The selected page sits inside 'Operate', so the parent has to be recognised through its child.
 * 'Hidden' refuses to be visible.
 */
const nested: WebMenuItem[] = [
  page('Home', 'home'),
  {
    text: 'Operate',
    icon: 'product-briefcase',
    subMenu: [
      page('Campaigns', 'campaign'),
      page('Missions', 'mission', { selected: true }),
      page('Requests', 'request', { notif: 2 }),
      page('Photos', 'photo-library'),
    ],
  },
  {
    text: 'Engage',
    icon: 'explore',
    notif: true,
    hasDivider: true,
    subMenu: [page('News', 'feed', { notif: true }), page('Documents', 'file')],
  },
  page('Boards and long titles', 'dashboards'),
  page('Hidden', 'lock', { isVisible: () => false }),
  page('Users', 'group'),
];
const common = {
  logo: {
    logoDefault: './assets/tenants/marigold/assets/logo/default.svg',
    logoHorizontal: './assets/tenants/marigold/assets/logo/horizontal.svg',
  },
  user: { _id: '4', firstName: 'Lyon', lastName: 'Part-Dieu', aclRole: { title: 'Store manager' } },
  account: [
    { text: 'Lyon Part-Dieu', userItem: { firstName: 'Lyon', lastName: 'Part-Dieu' }, hasDivider: true, handler: nothing },
    { text: 'Calendar', icon: 'calendar', handler: nothing },
    { text: 'Dark mode', icon: 'darkmode', isToggle: true, selectedFn: () => true, hasDivider: true, handler: nothing },
    { text: 'Log out', icon: 'unbook', handler: nothing },
  ],
  help: [
    { text: 'Help portal', icon: 'help', handler: nothing },
    { text: 'Chat with us', icon: 'create-chat', handler: nothing },
  ],
};

/**
 * The frame needs a fixed height because the menu takes 100% of its parent. `hideSearch` keeps the
 * search out of both forms.
 */
const menu = (topItems: WebMenuItem[], isCollapsed = false, bottomItems: WebMenuItem[] = []) => html`
  <div style="height:720px;display:flex">
    <zux-side-menu
      .topItems=${topItems}
      .bottomItems=${bottomItems}
      .logoItem=${common.logo}
      .user=${common.user}
      .profileFooterOptions=${common.account}
      .helpCenterOptions=${common.help}
      .initialIsMenuCollapsed=${isCollapsed}
      hideSearch
    ></zux-side-menu>
  </div>
`;

export default examples('zux-side-menu', {
  Wide: () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    ${menu(flat)}
  `,
  'With sub-menus': () =>
    menu(nested, false, [page('Start a meeting', 'videocall', { badge: { innerHTML: 'New', color: 'app-color' } })]),
  // Starts in the narrow form through `initialIsMenuCollapsed`; the button in the menu can still
  // widen it.
  Collapsed: () => menu(nested, true, [page('Start a meeting', 'videocall')]),
});
