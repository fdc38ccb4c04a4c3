/** The numbers of new items on each page. The backend raises them; opening the page sets them to 0. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { type InAppBadges, knownBadges } from '@core/session/in-app-badges';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { firstValueFrom } from 'rxjs';
import { badgeOf, countNotifications } from '../menus/badges';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class BadgeFlows {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly utils = inject(UtilsService);

  /** Grows with each request and with each page that the user opens, so that an outdated answer can be recognised. */
  private changes = 0;
  private shown?: InAppBadges;

  /** Reads the numbers from the backend. Undefined when nobody is signed in. */
  async syncInAppBadges(): Promise<InAppBadges | undefined> {
    const { userId } = this.session;
    if (!userId) return undefined;
    // The local copy is older than the numbers that are shown.
    if (this.network.isOffline()) return this.session.inAppBadges as InAppBadges;
    await this.showThoseOf(() => firstValueFrom(this.broker.getById<SessionUser>('user', userId, ['_id', 'pendingBadges'])));
    return this.session.userId === userId ? (this.session.inAppBadges as InAppBadges) : undefined;
  }

  /** Shows the numbers of the user's record, unless a newer answer came first. */
  async showThoseOf(readUser: () => Promise<SessionUser | null | undefined>): Promise<SessionUser | null | undefined> {
    const { userId } = this.session;
    const change = ++this.changes;
    const user = await readUser();
    // This client counts unread messages itself, as the backend only knows how many were sent.
    const counted = (await this.utils.getState('chat.count'))?.state as object | undefined;
    if (this.session.userId !== userId) return user;
    if (user && change === this.changes) {
      const own = counted && 'direct' in counted && knownBadges({ _communicate: counted });
      await this.show({ ...knownBadges(user.pendingBadges), ...own });
    } else if (this.shown) {
      // Reading the user may also have changed the numbers in the session, so they are set again.
      this.session.inAppBadges = this.shown;
      this.utils.inAppBadgesUpdated$.emit(this.shown);
    }
    return user;
  }

  /** Sets a number that this client counts itself, such as that of unread messages. */
  async updateInAppBadges(badge: string, value: InAppBadges[string]): Promise<void> {
    await this.show({ ...(this.session.inAppBadges as InAppBadges), ...knownBadges({ [badge]: value }) });
  }

  /**
   * Sets the number of a page or of one of its tabs to 0, as the user has seen it. The path may name the tab, as in
   * "questions/wiki".
   */
  async clearInAppBadge(seen: [page: string, tab?: string]): Promise<void> {
    const [page, tab] = seen.join('/').split('/');
    // Without a network the user has not seen the new items.
    if (this.network.isOffline()) return;
    const badges = this.session.inAppBadges as InAppBadges;
    const badge = badgeOf(page);
    const waiting = badges[badge];
    const isOfTabs = typeof waiting === 'object';
    const count = isOfTabs ? waiting[tab ?? ''] : waiting;
    if (!count) return;
    const cleared = { ...badges, [badge]: isOfTabs ? { ...waiting, [tab ?? '']: 0 } : 0 };
    // An answer that is on its way still has the old number.
    this.changes++;
    await this.show(cleared);
    const { userId: _id } = this.session;
    if (!_id || this.authentication.isImpersonating()) return;
    // Only this number is saved, as others may have grown meanwhile.
    const path = ['pendingBadges', badge, ...(isOfTabs ? [tab] : [])].join('.');
    await firstValueFrom(this.authentication.updateProfile({ _id, [path]: 0 }, true, ['_id', path]));
    await this.syncInAppBadges();
  }

  /** Sets the number on the app's icon; 0 removes it. */
  async setAppBadge(count: number): Promise<void> {
    if (this.coreConfig.isNativeMobile()) await nativeBridge().badge.set(count);
  }

  private async show(badges: InAppBadges): Promise<InAppBadges> {
    this.shown = badges;
    this.session.inAppBadges = badges;
    this.utils.inAppBadgesUpdated$.emit(badges);
    await this.setAppBadge(countNotifications(badges));
    return badges;
  }
}
