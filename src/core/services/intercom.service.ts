/** The chat with the people who support the client. */
import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { SessionRole, SessionTenant, SessionUser } from '@core/session/session-state';
import { ReplaySubject } from 'rxjs';
import { ConfigService } from './config.service';
import { CoreConfigService } from './core-config.service';
import { LogService } from './log.service';
import { WebIntercomService } from './web-intercom.service';

@Injectable({ providedIn: 'root' })
export class IntercomService {
  /** Answers of the support that the user has not read. */
  readonly unreadCount$ = new ReplaySubject<number>(1);

  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly widget = inject(WebIntercomService);
  private readonly log = inject(LogService);
  /** The chat that the device brings itself. */
  private readonly native = nativeBridge().supportChat;
  private starting?: Promise<boolean>;
  private isFollowing = false;

  constructor() {
    this.authentication.login$.subscribe(() => void this.init());
    this.authentication.logout$.subscribe(() => void this.logout());
    this.authentication.profileUpdated$.subscribe((user) => void this.identify(user));
  }

  get appId(): string {
    return this.coreConfig.getKey(this.config.serverName === 'Production' ? 'intercomIdProd' : 'intercomIdDev');
  }

  isEnabled(): boolean {
    const isLocal = this.coreConfig.isLocalhost() && !this.coreConfig.isNativeMobile();
    return Boolean(this.appId) && !this.config.isE2E && !this.coreConfig.isUniversal() && !isLocal;
  }

  /** For the signed-in user, once in a login. Answers whether the chat is there. */
  init(): Promise<boolean> {
    this.starting ??= this.attempt(async () => {
      const { userId } = this.session;
      if (this.native) {
        if (userId) await this.native.start(userId);
        return;
      }
      this.widget.init({ appId: this.appId });
      await this.widget.boot({ hide_default_launcher: true });
    }).then((isThere) => {
      if (!isThere) this.starting = undefined;
      return isThere;
    });
    return this.starting;
  }

  /** Tells the support who is asking, then follows what is unread. */
  async identify(user: SessionUser): Promise<void> {
    if (!(await this.init())) return;
    await this.attempt(async () => {
      await this.update(this.payloadOf(user));
      if (this.native) this.unreadCount$.next(await this.native.unreadCount());
      else if (!this.isFollowing) this.widget.onUnreadCountChange((count) => this.unreadCount$.next(count));
      this.isFollowing = true;
    });
  }

  async update(data: object): Promise<void> {
    if (this.native) await this.native.update(data);
    else this.widget.update(data);
  }

  /** With what was said, or with a new message. Answers false when there is no chat now. */
  async show(hasAnswer = false): Promise<boolean> {
    if (!(await this.init())) return false;
    return this.attempt(async () => {
      // The chat may be younger than the last news of the user.
      const { user } = this.session;
      await this.update({ ...(user && this.payloadOf(user)), app: this.coreConfig.getFullAppName() });
      if (this.native) await this.native.show();
      else if (hasAnswer) this.widget.showMessages();
      else this.widget.show();
    });
  }

  async trackEvent(name: string, metadata?: object): Promise<void> {
    await this.attempt(async () => {
      if (this.native) await this.native.trackEvent(name, metadata);
      else this.widget.trackEvent(name, metadata);
    });
  }

  /** Answers of the support then reach a device that does not show the app. */
  async registerForPush(): Promise<void> {
    await this.attempt(async () => {
      if (this.native) await this.native.registerForPush(await nativeBridge().push.register({}));
    });
  }

  async logout(): Promise<void> {
    this.starting = undefined;
    await this.attempt(async () => {
      if (this.native) await this.native.logout();
      else this.widget.shutdown();
    });
  }

  /** The chat never stands in the way of anything else. */
  private async attempt(task: () => Promise<void>): Promise<boolean> {
    if (!this.isEnabled()) return false;
    try {
      await task();
      return true;
    } catch (error) {
      this.log.error('The support chat does not answer.', error);
      return false;
    }
  }

  /** Tenants may keep what is personal to themselves. */
  private payloadOf(user: SessionUser): object {
    const known = { user_id: user._id, hide_default_launcher: true };
    if (this.config.isTenantLimitData3rdParty(user)) return known;
    const tenant = (user['tenant'] ?? this.session.tenant) as SessionTenant | null;
    const { username, firstName, lastName, email, language } = user;
    return {
      ...known,
      username,
      tenant: tenant?.name ?? '',
      app: this.coreConfig.getFullAppName(),
      language_override: language,
      avatar: { type: 'avatar', image_url: user['imageData'] },
      email: email || username,
      firstName,
      lastName,
      name: `${firstName ?? ''} ${lastName ?? ''}`.trim(),
      signed_up_at: user._ect && Math.floor(new Date(user._ect as string).getTime() / 1000),
      phone: user['telephone'],
      gender: user['gender'],
      device: user['device'],
      companies: [{ company_id: tenant?._id ?? '', name: tenant?.name ?? '' }],
      role: (user['aclRole'] as SessionRole | undefined)?.title ?? user['role'],
    };
  }
}
