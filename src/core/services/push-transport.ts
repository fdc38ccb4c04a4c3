/** The push service behind `PushService`. The one implemented here needs only the backend. */
import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type ReceivedPush, pushChannel } from '@contract/notifications';
import { generateUniqueId } from '@helpers/ids';
import { type Subscription, Subject, firstValueFrom, fromEvent, startWith } from 'rxjs';
import { CoreConfigService } from './core-config.service';
import { LocalStorageService } from './local-storage.service';
import { RealtimeService } from './realtime.service';
import { UsageReporter } from './usage-reporter';

/** What a notification is about; pages find their way by `entityType` and `entityId`. */
export type NotificationData = Record<string, unknown>;

export interface ReceivedNotification {
  /** "received": the notification came while the client was running. "opened": the user has tapped on it. */
  type: 'received' | 'opened';
  /** In browsers the data is in `data`, on devices in `payload`. */
  notification: { data?: NotificationData; payload?: { additionalData?: NotificationData } };
}

export interface PushIds {
  /** The id of this device at the push service. */
  playerId?: string;
  pushToken?: string;
}

@Injectable({ providedIn: 'root', useFactory: () => inject(RealtimePush) })
export abstract class PushTransport {
  readonly notifications$ = new Subject<ReceivedNotification>();
  /** Registers the device and answers the ids by which it can be reached. */
  abstract start(userId: string): Promise<PushIds>;
  abstract stop(): void;
  /** Asks the user whether he wants notifications, unless he has answered. Browsers allow the question only during a tap. */
  abstract askForPermission(): void;
  /** Tells the push service facts about the user, by which it can choose recipients. */
  abstract sendTags(tags: Record<string, string>): void;
  abstract sendHashedEmail(email: string): Promise<void>;
}

const PLAYER_ID = 'push.playerId';
/** Each visible tab holds this lock, so that the hidden ones know that the user looks at the client. */
const VISIBLE = 'visible-tab';

/** Sends pushes through the realtime connection. They reach clients that are open, also in the background. */
@Injectable({ providedIn: 'root' })
export class RealtimePush extends PushTransport {
  private readonly realtime = inject(RealtimeService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly localStorage = inject(LocalStorageService);
  private readonly usage = inject(UsageReporter);
  private listening?: Subscription;

  /** Browsers offer locks on secure pages only. */
  private readonly locks = navigator.locks as LockManager | undefined;

  constructor() {
    super();
    const changes$ = fromEvent(document, 'visibilitychange');
    changes$.pipe(startWith(undefined), takeUntilDestroyed()).subscribe(() => {
      if (!document.hidden) void this.locks?.request(VISIBLE, { mode: 'shared' }, () => firstValueFrom(changes$));
    });
  }

  start(userId: string): Promise<PushIds> {
    this.stop();
    this.listening = this.realtime.join(pushChannel(userId)).subscribe((push) => this.receive(push as ReceivedPush));
    const playerId = this.localStorage.get(PLAYER_ID) || generateUniqueId();
    this.localStorage.set(PLAYER_ID, playerId);
    return Promise.resolve({ playerId });
  }

  stop(): void {
    this.listening?.unsubscribe();
  }

  askForPermission(): void {
    if (!this.listening || !('Notification' in globalThis) || Notification.permission !== 'default') return;
    void Promise.resolve(Notification.requestPermission()).catch(() => undefined);
  }

  sendTags(tags: Record<string, string>): void {
    this.usage.report('pushTags', tags);
  }

  async sendHashedEmail(email: string): Promise<void> {
    const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(email.trim().toLowerCase()));
    const hash = Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('');
    this.usage.report('pushEmail', { hash });
  }

  private receive(push: ReceivedPush): void {
    const data = { title: push.title, body: push.body, ...push.data };
    const notification = this.coreConfig.isNativeMobile() ? { payload: { additionalData: data } } : { data };
    this.notifications$.next({ type: 'received', notification });
    const open = () => this.notifications$.next({ type: 'opened', notification });
    void this.isSeen().then((isSeen) => isSeen || this.showOutside(push, open));
  }

  /** Whether the user looks at the client now, perhaps in another tab. */
  private async isSeen(): Promise<boolean> {
    const { held = [] } = (await this.locks?.query()) ?? {};
    return !document.hidden || held.some(({ name }) => name === VISIBLE);
  }

  /** Shows a notification of the system, as the user looks at another window. */
  private showOutside({ _id, title, body }: ReceivedPush, open: () => void): void {
    if (!('Notification' in globalThis) || Notification.permission !== 'granted') return;
    try {
      const shown = new Notification(title, { body, tag: _id });
      shown.onclick = () => {
        window.focus();
        shown.close();
        open();
      };
    } catch {
      // Some phones allow notifications only from service workers.
    }
  }
}
