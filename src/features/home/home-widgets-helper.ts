/**
 * In which order a user sees the widgets of the home page. The order that he has chosen applies to phone and web. New widgets are added
 * near their place in the standard order.
 */
import { Injectable } from '@angular/core';
import type { Permissions } from '@contract/permissions';
import type { HomeWidgetDefinition } from '@shell/utils/feature';
import { mayUse } from '@shell/utils/usable-widgets';

export type HomeWidgetEntry = Pick<HomeWidgetDefinition, 'name' | 'icon' | 'locked'>;

/** `widgetActiveOrder` is missing until the user has chosen an order. */
export interface HomeWidgetOrders {
  widgetDefaultActiveOrder: HomeWidgetEntry[];
  widgetDefaultInactiveOrder: HomeWidgetEntry[];
  widgetActiveOrder?: HomeWidgetEntry[];
  widgetInactiveOrder?: HomeWidgetEntry[];
}

/** The names of the widgets, as they are stored in the user's record. */
export interface KeptWidgets {
  active?: string[];
  inactive?: string[];
}

const has = (entries: HomeWidgetEntry[] | undefined, { name }: HomeWidgetEntry): boolean =>
  entries?.some((entry) => entry.name === name) ?? false;

@Injectable({ providedIn: 'root' })
export class HomeWidgetsHelper {
  /** Fills in `orders`. */
  initWidgets(
    orders: HomeWidgetOrders,
    definitions: readonly HomeWidgetDefinition[] | undefined,
    permissions: Permissions,
    isWeb: boolean,
    isStoreManager: boolean,
  ): void {
    for (const definition of definitions ?? []) {
      const { name, icon, locked, isActive, web, mobile, storeManager } = definition;
      const fits = (isWeb ? web : mobile) && (storeManager === undefined || storeManager === isStoreManager);
      if (fits) this.initWidgetsOrders(orders, { name, icon, locked }, mayUse(definition, permissions), isActive);
    }
    orders.widgetActiveOrder ??= [...orders.widgetDefaultActiveOrder];
    orders.widgetInactiveOrder ??= [...orders.widgetDefaultInactiveOrder];
  }

  initWidgetsOrders(orders: HomeWidgetOrders, entry: HomeWidgetEntry, isAllowed = true, isActive = true): void {
    const { widgetDefaultActiveOrder, widgetDefaultInactiveOrder, widgetActiveOrder, widgetInactiveOrder } = orders;
    if (!isAllowed) {
      for (const order of [widgetActiveOrder, widgetInactiveOrder]) {
        const index = order?.findIndex(({ name }) => name === entry.name) ?? -1;
        if (index >= 0) order?.splice(index, 1);
      }
      return;
    }
    if (!isActive) return void widgetDefaultInactiveOrder.push(entry);
    if (widgetActiveOrder && !has(widgetActiveOrder, entry) && !has(widgetInactiveOrder, entry)) {
      widgetActiveOrder.splice(widgetDefaultActiveOrder.length, 0, entry);
    }
    widgetDefaultActiveOrder.push(entry);
  }
}

/**
 * The order that is stored after the user has changed it. `before` is the order until then. Widgets that he could not choose, because they
 * only exist on the other device or he lacks a right today, keep their places.
 */
export function arrangedWidgets(
  { active = [], inactive = [] }: KeptWidgets,
  before: readonly string[],
  shown: readonly string[],
  hidden: readonly string[],
): Required<KeptWidgets> {
  const wasChosen = (name: string): boolean => shown.includes(name) || hidden.includes(name);
  const places = [...before];
  for (const [index, name] of active.entries()) {
    if (!places.includes(name)) places.splice(places.indexOf(active[index - 1]) + 1, 0, name);
  }
  const next = [...shown];
  return {
    active: [...places.flatMap((name) => (wasChosen(name) ? next.splice(0, 1) : [name])), ...next],
    inactive: [...hidden, ...inactive.filter((name) => !wasChosen(name))],
  };
}
