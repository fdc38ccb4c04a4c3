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
  /** How many answers of the support the user has not read. */
  readonly unreadCount$ = new ReplaySubject<number>(1);

  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly widget = inject(WebIntercomService);
  private readonly log = inject(LogService);
  /** The support chat of the device, where it has one of its own. */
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

  /** Starts the chat for the signed-in user, once for each login. Answers whether there is a chat. */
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

  /** Tells the support who the user is, then follows his unread answers. */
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

  /** Opens the chat with its messages (`hasAnswer`) or with a new one. Answers false when the chat can't be opened now. */
  async show(hasAnswer = false): Promise<boolean> {
    if (!(await this.init())) return false;
    return this.attempt(async () => {
      // The chat may have been loaded after the user was last announced to it.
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

  /** Lets answers of the support reach the device while the app is closed. */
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

  /** Runs a task of the chat. A failure is only logged, so that the chat never stops anything else. */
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

  /** What the chat learns about the user. Some tenants give it no personal data. */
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
