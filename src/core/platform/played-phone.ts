/**
 * The phone that the browser plays: its state and what can happen to it. The test panel works these switches, and tests do
 * through `window.playedPhone`.
 */
import type { ConnectionType, PositionFix } from './native-plugins';
import { runtime } from './runtime';

export interface BridgeCall {
  plugin: string;
  method: string;
  args: unknown[];
}

export interface PhoneState {
  network: ConnectionType;
  /** Null when the phone finds no position; undefined means the browser's own position. */
  position?: PositionFix | null;
  model: string;
  keyboard: boolean;
  /** Whether the client waits for a code from the camera: "watched" while a page of the client shows the camera itself. */
  scanning: boolean | 'watched';
  /** Whether it can show augmented reality. */
  hasAr: boolean;
  /** The client that live updates offer. "broken" has no valid signature. */
  update: 'none' | 'available' | 'broken';
}

interface PhoneEvents {
  change: PhoneState;
  link: string;
  /** A code that the camera sees; undefined when the user has cancelled. */
  scan: string | undefined;
  /** Read by the scanner that is built into the phone. */
  hardwareScan: string;
}

const REMEMBERED = 'played-phone';
const KEPT_CALLS = 500;
const MODELS = { ios: 'iPhone13,2', android: 'Pixel 8', web: '' };
const usualModel = (): string => (runtime.tablet ? 'Galaxy Tab S9' : MODELS[runtime.os]);

export class PlayedPhone {
  /** What the client asked of the device, latest last. */
  readonly calls: BridgeCall[] = [];
  readonly state: PhoneState = {
    network: 'wifi',
    model: usualModel(),
    keyboard: false,
    scanning: false,
    hasAr: true,
    update: 'none',
    ...JSON.parse(sessionStorage.getItem(REMEMBERED) ?? '{}'),
  };
  private readonly listeners = { change: new Set(), link: new Set(), scan: new Set(), hardwareScan: new Set() } as {
    [Name in keyof PhoneEvents]: Set<(detail: PhoneEvents[Name]) => void>;
  };

  /**
   * Changes the state. Some of it is remembered when the tab loads anew; the model only if it is not the usual one, as the
   * tab may play another device then.
   */
  set(change: Partial<PhoneState>): void {
    Object.assign(this.state, change);
    const { network, position, model, hasAr, update } = this.state;
    const ownModel = model === usualModel() ? undefined : model;
    sessionStorage.setItem(REMEMBERED, JSON.stringify({ network, position, update, hasAr, model: ownModel }));
    this.tell('change', this.state);
  }

  on<Name extends keyof PhoneEvents>(event: Name, listener: (detail: PhoneEvents[Name]) => void): () => void {
    this.listeners[event].add(listener);
    return () => this.listeners[event].delete(listener);
  }

  pressBack(): void {
    document.dispatchEvent(new Event('backbutton', { cancelable: true }));
  }

  pause(): void {
    document.dispatchEvent(new Event('pause'));
  }

  resume(): void {
    document.dispatchEvent(new Event('resume'));
  }

  openLink(link: string): void {
    this.tell('link', link);
  }

  /** Shows a code to the camera when the client waits for one, otherwise to the built-in scanner. */
  scan(code?: string): void {
    if (this.state.scanning) this.tell('scan', code);
    else if (code) this.tell('hardwareScan', code);
  }

  showKeyboard(keyboardHeight = 300): void {
    this.set({ keyboard: true });
    for (const name of ['keyboardWillShow', 'keyboardDidShow']) dispatchEvent(Object.assign(new Event(name), { keyboardHeight }));
  }

  hideKeyboard(): void {
    this.set({ keyboard: false });
    for (const name of ['keyboardWillHide', 'keyboardDidHide']) dispatchEvent(new Event(name));
  }

  /** Makes the plug-in note each call of its methods. */
  recorded<T extends object>(plugin: string, methods: T): T {
    return new Proxy(methods, {
      get: (target, method: string) => {
        const member: unknown = Reflect.get(target, method);
        if (typeof member !== 'function') return member;
        return (...args: unknown[]) => {
          this.calls.push({ plugin, method, args });
          if (this.calls.length > KEPT_CALLS) this.calls.shift();
          return Reflect.apply(member, target, args) as unknown;
        };
      },
    });
  }

  private tell<Name extends keyof PhoneEvents>(event: Name, detail: PhoneEvents[Name]): void {
    for (const listener of [...this.listeners[event]]) listener(detail);
  }
}
