/*
 * Registers the inventory page, its menu entry and its widget for the home page. The components
 * and the flows load through dynamic imports. The two methods named in `flows` become callable on
 * `utils`, typed by the module declaration at the end.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(() => import('./inventory.flows').then((m) => m.InventoryFlows), 'showInventory', 'showInventoryGrid');

/** Inventories: datasets of the tenant in which each user has his own entries. */
export const inventoryFeature: Feature = {
  flows,
  pages: [{ path: 'inventory', loadComponent: () => import('./inventory.page').then((m) => m.InventoryPageComponent) }],
  menuEntries: [
    {
      title: 'INVENTORY',
      icon: 'product',
      path: 'inventory',
      menus: ['tolvarin mobile'],
      // The menu asks for a permission, while the tab of the widget below asks for the admin or
      // the 'inventory' role.
      isShown: (rights) => rights.getPermissions().canViewInventory,
    },
  ],
  homeWidgets: [
    {
      name: 'INVENTORY',
      icon: 'product',
      position: 95,
      web: true,
      mobile: true,
      isActive: false,
      load: () => import('./inventories-grid.component').then((m) => m.InventoriesGridComponent),
      tab: {
        title: 'INVENTORY',
        value: 'inventory',
        position: 60,
        isShown: (rights) => rights.isAdmin() || rights.hasRole('inventory'),
      },
    },
  ],
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
