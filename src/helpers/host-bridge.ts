/**
 * The way from elements to the application. Elements call no services: the application sets its callbacks on the single
 * `zux-app` element, and elements read them and send requests through these functions.
 */
export interface HostRequest<Params = unknown> {
  type: string;
  params?: Params;
}

/** The detail of "_globalEvent". `eventTarget` is the selector of the page that handles the event. */
export interface GlobalEventDetail {
  type: string;
  eventTarget: string;
  params?: unknown;
}

export interface HostBridge {
  getSession?: () => unknown;
  getAuthentication?: () => unknown;
  getAppType?: () => string;
  getPermissions?: () => Record<string, boolean>;
  getAsyncExtraData?: (request: HostRequest) => Promise<unknown>;
  getConfig?: () => unknown;
  isOffline?: boolean;
  version?: string;
  setKeyboardResizeMode?: (mode: string) => void;
  isKeyboardResizeModeInactive?: () => boolean;
}

export function hostBridge(): HostBridge {
  return (typeof document === 'undefined' ? null : (document.querySelector('zux-app') as HostBridge | null)) ?? {};
}

export const readSession = <T = Record<string, unknown>>(): T | undefined => hostBridge().getSession?.() as T | undefined;
export const readAuthentication = <T = Record<string, unknown>>(): T | undefined =>
  hostBridge().getAuthentication?.() as T | undefined;
export const readPermissions = (): Record<string, boolean> => hostBridge().getPermissions?.() ?? {};
export const readAppType = (): string | undefined => hostBridge().getAppType?.();

export const isAppOffline = (): boolean => hostBridge().isOffline ?? false;

/** Asks the application for data or an action; resolves with its answer. */
export async function sendHostRequest<Answer = unknown>(request: HostRequest): Promise<Answer | undefined> {
  return (await hostBridge().getAsyncExtraData?.(request)) as Answer | undefined;
}

/** Sends an event up to the page that listens; for actions of pages it is always "_globalEvent". */
export function dispatchGlobalEvent(name: string, element: Element, detail: GlobalEventDetail): void {
  element.dispatchEvent(new CustomEvent(name, { detail, bubbles: true, composed: true, cancelable: true }));
}
