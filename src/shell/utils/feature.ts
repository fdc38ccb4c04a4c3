/**
 * What a feature adds to the client. It fills in these tables in its `<feature>.feature.ts`, and `features.ts` lists it; no
 * other file has to know the feature. Everything that the tables name loads when it is first used.
 */
import { InjectionToken, type Injector, type Type } from '@angular/core';
import type { Routes } from '@angular/router';
import { runtime } from '@core/platform/runtime';
import type { Permission, Permissions } from '@contract/permissions';
import type { UserRights } from '@core/session/user-rights';
import type { AdminEntry } from '../lists/admin-entry';
import type { FrameHooks } from '../frame/frame-hooks';
import type { HomeGridWidgetBase } from '../pages/home-grid-widget';
import type { PublicLink, PublicView } from '../viewer/public-view';
import type { FlowLoaders } from './flows';
import type { UtilsService } from './utils.service';

// The key of a table decides which type its functions get.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Given = any;

export interface Feature {
  /** Pages within the frame, below "menu/". Menus leave out the pages that this client does not have. */
  pages?: Routes;
  menuEntries?: MenuEntry[];
  /** Pages outside of the frame, such as the login. */
  routes?: Routes;
  flows?: FlowLoaders;
  modules?: Partial<Record<ModuleKey, () => Promise<unknown>>>;
  /** Answers to requests that elements send to the application, by the type of the request. */
  hostRequests?: Record<string, (utils: UtilsService, params: Given) => unknown>;
  /**
   * How a record opens from lists, links, the inbox and notifications, by the names of its type in lower case. Every type
   * about which the backend sends notifications needs an entry.
   */
  recordOpeners?: Record<string, RecordOpener>;
  /** Opens scanned codes, by their `mode`. */
  scanCodes?: Record<string, (utils: UtilsService, code: Record<string, string>) => unknown>;
  /** Shows public links, by their `mode`. Undefined when the record of the link no longer exists. */
  publicModes?: Record<string, (utils: UtilsService, link: PublicLink) => Promise<PublicView | undefined>>;
  /** The same for visitors with a slow network. These views may need neither a session nor any code behind the login. */
  quickModes?: Record<string, (injector: Injector, link: PublicLink) => Promise<PublicView | undefined>>;
  /** Entries of the administrators' console: lists of the feature's records, and pages of its own. */
  adminLists?: () => Promise<readonly AdminEntry[]>;
  frame?: FrameHooks;
  homeWidgets?: HomeWidgetDefinition[];
}

/** An entry at the end of a menu. */
export interface MenuEntry {
  /** The key of its text. */
  title: string;
  icon: string;
  /** The page below "menu/". */
  path: string;
  /** The menus that have the entry, by edition and layout. */
  menus: `${'tolvarin' | 'quelm'} ${'web' | 'mobile'}`[];
  /** Without it, everybody sees the entry. */
  isShown?(rights: UserRights): boolean;
}

/** A list that the home page can show. */
export interface HomeWidgetDefinition {
  /** Identifies the widget, and is the key of its title. */
  name: string;
  icon: string;
  /** The place among the widgets of all features, until the user moves it. */
  position: number;
  web: boolean;
  mobile: boolean;
  /** True for users who lead a store, false for all others; without it everybody sees the widget. */
  storeManager?: boolean;
  /** The user needs one of these permissions. */
  permissions?: Permission[];
  /** False for a widget that is hidden until the user adds it. */
  isActive?: boolean;
  /** The widget can neither be hidden nor moved. */
  locked?: boolean;
  load(): Promise<Type<HomeGridWidgetBase>>;
  inputs?(permissions: Permissions): Record<string, unknown>;
  /** Hides the widget when it can't work, for instance without a store or without a network. */
  isPossible?(place: { hasStore: boolean; isOffline: boolean }): boolean;
  /** On the web, people who don't lead a store see the widget as a tab. */
  tab?: HomeTab;
}

/** For `isPossible` of lists that have no copy on the device. */
export const isOnline = ({ isOffline }: { isOffline: boolean }): boolean => !isOffline;

export interface HomeTab {
  title: string;
  value: string;
  position: number;
  isShown?(rights: UserRights): boolean;
  inputs?: Record<string, unknown>;
  /** The key of the text for the button above the tab, which creates something. */
  createText?: string;
}

/** Opens records of a type. On the web details open in `host`. */
export interface RecordOpener {
  open?(utils: UtilsService, record: Given, host?: Element | null, extra?: unknown): unknown;
  /**
   * Opens a record by its id. Some callers also pass the record, or the notification that names it. Use `showRecordById` for
   * types that `open` can show, or that have nothing but their form.
   */
  openById(utils: UtilsService, id: string, record?: Given, host?: Element | null, flag?: boolean): unknown;
}

/** Parts of the client whose pages can be opened by name once the part has loaded. */
export type ModuleKey =
  | '@admin'
  | '@app'
  | '@campaign'
  | '@chat'
  | '@dataset'
  | '@document'
  | '@feed'
  | '@edt'
  | '@mission'
  | '@learning'
  | '@insight'
  | '@waitlist'
  | '@incentive'
  | '@question';

export const FEATURES = new InjectionToken<readonly Feature[]>('FEATURES', { factory: () => [] });

/** Loads the features behind the login. Visitors without a login load them only when they need more than their first screen. */
export const ALL_FEATURES = new InjectionToken<() => Promise<unknown>>('ALL_FEATURES', {
  factory: () => () => Promise.resolve(),
});

/** Loads the page for the running layout. */
export const pageOf =
  (web: () => Promise<Type<object>>, mobile: () => Promise<Type<object>>): (() => Promise<Type<object>>) =>
  () =>
    runtime.layout === 'web' ? web() : mobile();

/** The entries of all features for one of the tables. */
export function rowsOf<
  Table extends 'hostRequests' | 'recordOpeners' | 'scanCodes' | 'publicModes' | 'quickModes' | 'modules' | 'flows',
>(features: readonly Feature[], table: Table): NonNullable<Feature[Table]> {
  return Object.assign({}, ...features.map((feature) => feature[table])) as NonNullable<Feature[Table]>;
}
