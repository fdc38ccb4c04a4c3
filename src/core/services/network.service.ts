/**
 * Whether the client works online. The user can switch it offline, and a very slow connection counts as none, as does one on
 * which the backend answers nothing.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, type OnDestroy, inject, signal } from '@angular/core';
import { accountRoutes } from '@contract/routes';
import { isFromOthers } from '@core/platform/answers';
import { nativeBridge } from '@core/platform/native-bridge';
import { Persist } from '@core/platform/persist';
import { notifyUi } from '@helpers/ui-state';
import {
  type Observable,
  Subject,
  catchError,
  concatMap,
  defer,
  finalize,
  from,
  map,
  of,
  switchMap,
  takeUntil,
  throwError,
} from 'rxjs';
import { AnswerWatch } from './answer-watch';
import { ConfigService } from './config.service';

const SWITCH = '_isForcedOffline';
/** Milliseconds for which a network that has just come back may still drop requests. */
const UNSTEADY = 10_000;

/** As for any request that gets no answer. */
const cutOff = (): HttpErrorResponse => new HttpErrorResponse({ status: 0, statusText: 'No answer' });

@Injectable({ providedIn: 'root' })
export class NetworkService implements OnDestroy {
  @Persist(SWITCH, false, undefined, true) private forcedOffline!: boolean | null;
  /** When this device has downloaded what people need without a network. */
  @Persist('sync.dates', false, undefined, true) private readonly syncDates!: { downloaded?: string } | null;
  private readonly config = inject(ConfigService);
  private readonly network = nativeBridge().network;
  private readonly answers = new AnswerWatch(
    (signal) => this.askBriefly(signal),
    () => this.onSilence(),
    Boolean(this.syncDates?.downloaded),
  );
  /** Emits when requests that wait for an answer are given up. */
  private readonly givenUp$ = new Subject<void>();
  private measuredOffline = this.measure();
  private backSince = -Infinity;
  private readonly unfollow = this.network.onChange(() => this.onDeviceChange());

  /** Emits what `isOffline` answers, after each change. */
  readonly connectionChange$ = new Subject<boolean>();
  /** The same value as a signal. */
  readonly offline = signal(this.workOut());

  constructor() {
    addEventListener('storage', this.onStorage);
    document.addEventListener('visibilitychange', this.onVisible);
    notifyUi('offline');
  }

  ngOnDestroy(): void {
    removeEventListener('storage', this.onStorage);
    document.removeEventListener('visibilitychange', this.onVisible);
    this.answers.reset();
    this.unfollow();
  }

  /** Templates and computed values that ask follow the network by themselves. */
  isOffline(): boolean {
    this.offline();
    return this.workOut();
  }

  /** Whether the network has come back after a request was sent, or shortly before it, so that the request may have been dropped. */
  hasComeBack(askedAt: number): boolean {
    return !this.isOffline() && askedAt - this.backSince < UNSTEADY;
  }

  /**
   * Follows a request to the backend, whose answer shows that the network works. When it gets none, it only fails once the
   * client knows whether it is offline. While the backend is silent, new and waiting requests fail at once. `isAnswer` tells
   * what comes from the backend.
   */
  follow<T>(request: Observable<T>, isAnswer: (event: T) => boolean = () => true): Observable<T> {
    return defer(() => {
      if (this.answers.isSilent) return Promise.reject<T>(cutOff());
      this.answers.begin();
      return request.pipe(
        concatMap((event) => (isAnswer(event) ? this.whenSure(!isFromOthers(Object(event))).pipe(map(() => event)) : of(event))),
        catchError((error: { status?: number } | undefined) =>
          this.whenSure(!!error?.status && !isFromOthers(error)).pipe(
            map(() => {
              throw error;
            }),
          ),
        ),
        takeUntil(this.givenUp$.pipe(switchMap(() => throwError(cutOff)))),
        finalize(() => this.answers.end()),
      );
    });
  }

  private workOut(): boolean {
    return this.isForcedOffline() || this.measuredOffline;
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

  private readonly onVisible = (): void => {
    if (!document.hidden && this.answers.isSilent) this.answers.inquire();
  };

  /** Asks for the least that the backend can answer. A page that wants a login first would lead elsewhere. */
  private async askBriefly(signal: AbortSignal): Promise<void> {
    const { serverUrl, apiUrl } = this.config;
    // Behind a gateway one service may be down while the others work: then the backend says that this address has nothing.
    for (const url of [serverUrl + accountRoutes.latestVersion.path, apiUrl]) {
      const answer = await fetch(url, { signal, cache: 'no-store', credentials: 'omit', redirect: 'error', priority: 'high' });
      if (!isFromOthers(answer)) return;
    }
    throw cutOff();
  }

  /** Emits once the client knows whether it is offline: at once after the backend's answer, otherwise after the short question. */
  private whenSure(isAnswer: boolean): Observable<unknown> {
    if (isAnswer) this.answers.hear();
    return isAnswer || this.isOffline() ? of(null) : from(this.answers.fail());
  }

  private hasNetwork(): boolean {
    return !['none', '2g'].includes(this.getConnection());
  }

  private measure(): boolean {
    return !this.hasNetwork() || this.answers.isSilent;
  }

  private onDeviceChange(): void {
    if (!this.hasNetwork()) this.answers.reset();
    else if (this.answers.isSilent) this.answers.inquire();
    this.onConnectionChange();
  }

  private onSilence(): void {
    this.onConnectionChange();
    if (this.answers.isSilent) this.givenUp$.next();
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
