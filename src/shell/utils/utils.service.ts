/**
 * What all pages and services share: the event hub, the named states, and the flows of all features. The class of a flow
 * loads with its first call.
 */
import { Injectable, Injector, type Type, inject } from '@angular/core';
import { isCutOff } from '@core/data/failures';
import { AuthenticationService } from '@core/session/authentication.service';
import type { Permissions } from '@contract/permissions';
import type { HostRequest } from '@helpers/host-bridge';
import { loadAhead } from '@helpers/load-ahead';
import { modalAnimationName } from '@helpers/modal-animation';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { Branding } from './branding';
import { FEATURES, type Feature, type ModuleKey, type RecordOpener, rowsOf } from './feature';
import type { Flows } from './flows';
import { AskToReload } from './ask-to-reload';
import { type NamedState, NamedStates, type StateAction, type StateFunction } from './named-states';

type Flow = (...args: unknown[]) => unknown;

/** Pages that can be opened by name; see `registerComponent`. */
const components = new Map<string, Type<object>>();

// The flows are added as methods by `defineFlows`.
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export interface UtilsService extends Flows {}

@Injectable({ providedIn: 'root' })
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export class UtilsService extends Branding {
  private readonly injector = inject(Injector);
  private readonly authentication = inject(AuthenticationService);
  private readonly features = inject(FEATURES);
  private readonly askToReload = inject(AskToReload);
  private readonly states = new NamedStates();

  /** The same for what starts by itself: when the code of a flow does not load, the user is not told. */
  readonly unasked = Object.create(this) as UtilsService;
  readonly getModalAnimation = modalAnimationName;
  /** The modal with the queue of a store, while it is open. */
  appWaitlistLocationPageModal: ZuxIonModal | null = null;
  /** The live video that the user is watching. Notifications about it show no toast. */
  watchedBroadcastId?: string;
  /** Set by chat pages: tells whether a chat is on the screen, so that its messages need no toast. */
  chatToastVisibleFunction?: (channelId?: string) => boolean;

  constructor() {
    super();
    this.defineFlows(this.features);
  }

  /** Shows the loader over the page until the work has ended or failed. */
  async whileLoading<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    this.loading$.emit(true);
    try {
      return await work();
    } finally {
      this.loading$.emit(false);
    }
  }

  /** Work that the user has started. When it fails, he is told, and the answer is undefined. */
  async attempt<Answer>(work: () => Promise<Answer>): Promise<Answer | undefined> {
    try {
      return await work();
    } catch (error) {
      await this.showGenericError(error);
      return undefined;
    }
  }

  loadOrTell<Answer>(work: () => Promise<Answer>): Promise<Answer | undefined> {
    return this.attempt(() => this.whileLoading(work));
  }

  /** Loads the code of flows in advance, as they also have to work without a network. */
  loadFlowsAhead(...names: (keyof Flows)[]): void {
    const loaders = rowsOf(this.features, 'flows');
    for (const name of names) loadAhead(loaders[name]);
  }

  /** Adds the features behind the login, which load with the first page. */
  addFeatures(added: readonly Feature[]): void {
    (this.features as Feature[]).push(...added);
    this.defineFlows(added);
  }

  /** Registers a page, so that others can open it by name. Called when the code of the page loads. */
  static registerComponent(name: string, component: Type<object>): void {
    components.set(name, component);
  }

  static getComponent(name: string): Type<object> | undefined {
    return components.get(name);
  }

  /** Loads a part of the client, so that its pages are registered. Several features may belong to it. */
  async lazyLoadFromModule(key: ModuleKey): Promise<unknown> {
    const loading = this.features.flatMap(({ modules }) => modules?.[key]?.() ?? []);
    return loading.length ? Object.assign({}, ...(await Promise.all(loading))) : undefined;
  }

  registerState(name: string, functionName: string, change: StateFunction): NamedState {
    return this.states.register(name, functionName, change);
  }

  async getState(name: string): Promise<NamedState | undefined> {
    return this.states.get(name);
  }

  /** Changes a named state and answers the new one. Fails when the state or the function does not exist. */
  async updateState(name: string, action: StateAction): Promise<unknown> {
    return this.states.update(name, action);
  }

  cleanState(): void {
    this.states.clean();
  }

  /** Answers a request that an element sends to the application; undefined when no feature knows it. */
  async getAsyncExtraData({ type, params }: HostRequest): Promise<unknown> {
    return rowsOf(this.features, 'hostRequests')[type]?.(this, params);
  }

  /** Opens a record. Nothing happens when no feature knows its type. */
  async showEntityDetail(type: string, record: unknown, host?: Element | null, extra?: unknown): Promise<unknown> {
    return record ? this.openerOf(type)?.open?.(this, record, host, extra) : undefined;
  }

  /** Opens a record by its id. Undefined when it could not be read; some types answer null when it does not exist. */
  async showEntityDetailById(
    type: string,
    id: string,
    record?: unknown,
    host?: Element | null,
    flag?: boolean,
  ): Promise<unknown> {
    if (!id) return undefined;
    try {
      return await this.openerOf(type)?.openById(this, id, record, host, flag);
    } catch (error) {
      if (!isCutOff(error)) throw error;
      return this.showGenericError(error);
    }
  }

  openerOf(type: string): RecordOpener | undefined {
    return rowsOf(this.features, 'recordOpeners')[type.toLowerCase()];
  }

  getPermissions(): Permissions {
    return this.authentication.getPermissions();
  }

  /** Whether users may choose between the light and the dark theme. */
  isDarkModeAvailable(): boolean {
    return typeof this.toggleDarkTheme === 'function';
  }

  /** Sorts by the latest change. */
  getDefaultSorts(): { colId: string; sort: 'asc' | 'desc' }[] {
    return [{ colId: '_lmt', sort: 'desc' }];
  }

  private defineFlows(features: readonly Feature[]): void {
    for (const [name, load] of Object.entries(rowsOf(features, 'flows'))) {
      const flow: Flow = async (...args) => (await this.loadFlows(load))[name](...args);
      const unasked: Flow = async (...args) => (await this.flowsIn(load))[name](...args);
      Object.assign(this, { [name]: flow });
      Object.assign(this.unasked, { [name]: unasked });
    }
  }

  private async loadFlows(load: () => Promise<Type<object>>): Promise<Record<string, Flow>> {
    try {
      return await this.flowsIn(load);
    } catch (error) {
      void this.askToReload.ask();
      throw error;
    }
  }

  private async flowsIn(load: () => Promise<Type<object>>): Promise<Record<string, Flow>> {
    return this.injector.get(await load()) as Record<string, Flow>;
  }
}
