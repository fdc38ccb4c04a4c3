/**
 * What a feature adds to the client. Its `<feature>.feature.ts` fills these tables and `features.ts` names it in one line;
 * nothing else has to know of it. All that the tables name loads when it is first used.
 */
import { InjectionToken, type Injector, type Type } from '@angular/core';
import type { Routes } from '@angular/router';
import { runtime } from '@core/platform/runtime';
import type { Permission, Permissions } from '@contract/permissions';
import type { UserRights } from '@core/session/user-rights';
import type { AdminEntry } from '../grid/admin-entry';
import type { FrameHooks } from '../frame/frame-hooks';
import type { HomeGridWidgetBase } from '../pages/home-grid-widget';
import type { PublicLink, PublicView } from '../viewer/public-view';
import type { FlowLoaders } from './flows';
import type { UtilsService } from './utils.service';

// The keys of a table choose the type of what its rows are given.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Given = any;

export interface Feature {
  /** Pages within the frame, below "menu/". The menus know all pages of the client and show those that are here. */
  pages?: Routes;
  /** Pages that stand alone, such as the login. */
  routes?: Routes;
  flows?: FlowLoaders;
  modules?: Partial<Record<ModuleKey, () => Promise<unknown>>>;
  /** What elements ask of the application, by the type of their request. */
  hostRequests?: Record<string, (utils: UtilsService, params: Given) => unknown>;
  /**
   * How a record opens, by the names of its type in lower case: from lists, links, the inbox and pushes. Whatever the backend
   * tells people about needs a row here.
   */
  recordOpeners?: Record<string, RecordOpener>;
  /** What a scanned code opens, by its `mode`. */
  scanCodes?: Record<string, (utils: UtilsService, code: Record<string, string>) => unknown>;
  /** What a public link shows, by its `mode`; nothing when there is nothing at its end. */
  publicModes?: Record<string, (utils: UtilsService, link: PublicLink) => Promise<PublicView | undefined>>;
  /** The same for strangers with a weak network: the first screen needs neither a session nor what stands behind the login. */
  quickModes?: Record<string, (injector: Injector, link: PublicLink) => Promise<PublicView | undefined>>;
  /** Entries of the administrators' console: lists of the records that the feature owns, and views of its own. */
  adminLists?: () => Promise<readonly AdminEntry[]>;
  frame?: FrameHooks;
  homeWidgets?: HomeWidgetDefinition[];
}

/** A list that the home page can show. */
export interface HomeWidgetDefinition {
  /** Also the key of its title. */
  name: string;
  icon: string;
  /** Among the widgets of all features, until the user moves it. */
  position: number;
  web: boolean;
  mobile: boolean;
  /** For those who lead a store, or for all others; without it for everybody. */
  storeManager?: boolean;
  /** One of them is enough. */
  permissions?: Permission[];
  /** False for one that is hidden until the user wants it. */
  isActive?: boolean;
  /** Can neither be hidden nor moved. */
  locked?: boolean;
  load(): Promise<Type<HomeGridWidgetBase>>;
  inputs?(permissions: Permissions): Record<string, unknown>;
  /** Hides what cannot work now, such as without a store or without a network. */
  isPossible?(place: { hasStore: boolean; isOffline: boolean }): boolean;
  /** On the web those who lead no store see the widget as a tab. */
  tab?: HomeTab;
}

/** For lists of which the device keeps no copy. */
export const isOnline = ({ isOffline }: { isOffline: boolean }): boolean => !isOffline;

export interface HomeTab {
  title: string;
  value: string;
  position: number;
  isShown?(rights: UserRights): boolean;
  inputs?: Record<string, unknown>;
  /** What the button above the tab creates. */
  createText?: string;
}

/** `host` is where the detail opens, on the web. */
export interface RecordOpener {
  open?(utils: UtilsService, record: Given, host?: Element | null, extra?: unknown): unknown;
  /**
   * Where only the id is known; some callers have the record as well, or the notification that names it. `showRecordById` does
   * it for whatever opens as a record, or has no more to show than its form.
   */
  openById(utils: UtilsService, id: string, record?: Given, host?: Element | null, flag?: boolean): unknown;
}

/** Parts of the client whose pages others find by name, once the part has loaded. */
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

/** Loads the features behind the login; whoever is there without one asks for them when he needs more than his first screen. */
export const ALL_FEATURES = new InjectionToken<() => Promise<unknown>>('ALL_FEATURES', {
  factory: () => () => Promise.resolve(),
});

/** Loads the page of the running layout. */
export const pageOf =
  (web: () => Promise<Type<object>>, mobile: () => Promise<Type<object>>): (() => Promise<Type<object>>) =>
  () =>
    runtime.layout === 'web' ? web() : mobile();

/** All rows of one of the tables. */
export function rowsOf<
  Table extends 'hostRequests' | 'recordOpeners' | 'scanCodes' | 'publicModes' | 'quickModes' | 'modules' | 'flows',
>(features: readonly Feature[], table: Table): NonNullable<Feature[Table]> {
  return Object.assign({}, ...features.map((feature) => feature[table])) as NonNullable<Feature[Table]>;
}
