import '@design-system/widgets/menus/zux-side-menu';
import type { WebMenuItem } from '@design-system/widgets/menus/side-menu-entries';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const menu = Object.assign(document.createElement('zux-side-menu'), { topItems: [] as WebMenuItem[] });
root.append(menu);
let turn = 0;

/** Eight menu entries with four below each. With every call another page is the current one, and other entries have news. */
function entries(): WebMenuItem[] {
  turn++;
  return Array.from({ length: 8 }, (_, group) => ({
    text: `Group ${group}`,
    icon: 'store',
    notif: group === (turn + 1) % 8,
    subMenu: Array.from({ length: 4 }, (_, page) => ({
      text: `Page ${group}.${page}`,
      icon: 'mission',
      notif: group === (turn + 1) % 8 ? page : 0,
      selected: group === turn % 8 && page === turn % 4,
      handler: () => {},
    })),
  }));
}

export const works: Works = {
  /**
   * Updates the menu as after a navigation. Answers the milliseconds until everything is laid out, without the wait for the
   * next frame.
   */
  async menu() {
    const start = performance.now();
    menu.topItems = entries();
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start + layOut();
  },
};

function layOut(): number {
  const start = performance.now();
  menu.getBoundingClientRect();
  return performance.now() - start;
}
