/** Whether the client works online. The user can switch it offline, and a very slow connection counts as none. */
import { Injectable, type OnDestroy, signal } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { Persist } from '@core/platform/persist';
import { notifyUi } from '@design-system/foundation/helpers/ui-state';
import { Subject } from 'rxjs';

const SWITCH = '_isForcedOffline';
/** Milliseconds for which a network that has just come back may still drop requests. */
const UNSTEADY = 10_000;

@Injectable({ providedIn: 'root' })
export class NetworkService implements OnDestroy {
  @Persist(SWITCH, false, undefined, true) private forcedOffline!: boolean | null;
  private readonly network = nativeBridge().network;
  private measuredOffline = this.measure();
  private backSince = -Infinity;
  private readonly unfollow = this.network.onChange(() => this.onConnectionChange());

  /** Emits what `isOffline` answers, after each change. */
  readonly connectionChange$ = new Subject<boolean>();
  /** The same value as a signal. */
  readonly offline = signal(this.isOffline());

  constructor() {
    addEventListener('storage', this.onStorage);
    notifyUi('offline');
  }

  ngOnDestroy(): void {
    removeEventListener('storage', this.onStorage);
    this.unfollow();
  }

  isOffline(): boolean {
    return this.isForcedOffline() || this.measuredOffline;
  }

  /** Whether the network has come back after a request was sent, or shortly before it, so that the request may have been dropped. */
  hasComeBack(askedAt: number): boolean {
    return !this.isOffline() && askedAt - this.backSince < UNSTEADY;
  }

  isForcedOffline(): boolean {
    return this.forcedOffline === true;
  }

  /** Sets the user's own switch, which is kept when the client is closed. */
  forceOffline(isForced: boolean, emit = true): void {
    this.forcedOffline = isForced;
    if (emit) this.emit();
  }

  /** The type that the device reports, for example "wifi" or "none". */
  getConnection(): string {
    return this.network.type ?? (navigator.onLine ? 'unknown' : 'none');
  }

  /** Takes over the user's switch when he has turned it in another tab. */
  private readonly onStorage = ({ key }: StorageEvent): void => {
    if (key === SWITCH) this.emit();
  };

  private measure(): boolean {
    return ['none', '2g'].includes(this.getConnection());
  }

  private onConnectionChange(): void {
    const isOffline = this.measure();
    if (isOffline === this.measuredOffline) return;
    this.measuredOffline = isOffline;
    if (!isOffline) this.backSince = performance.now();
    this.emit();
  }

  private emit(): void {
    this.offline.set(this.isOffline());
    this.connectionChange$.next(this.isOffline());
    notifyUi('offline');
  }
}
