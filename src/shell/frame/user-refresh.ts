/** At each start: reads the user's record and tells the backend which device he uses. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { ErrorHandlerService } from '@core/services/error-handler.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { PushService } from '@core/services/push.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TrackService } from '@core/services/track.service';
import { TranslateService } from '@core/services/translate.service';
import { UsersService } from '@core/services/users.service';
import { VersionService } from '@core/services/version.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { isBigFonts, setBigFonts } from '@helpers/big-fonts';
import { currentTimeZone } from '@helpers/dates';
import { isLowEndDevice } from '@helpers/device';
import { firstValueFrom, race, timer } from 'rxjs';
import { BadgeFlows } from './badges.flows';

// prettier-ignore
const SENT_FIELDS = [
  '_id', '_acl', '_geoloc', 'isTeam', 'language', 'target', 'timezone', 'mobileVersion', 'device', 'platform', 'uuid', 'version',
  'oneSignalId', 'oneSignalAppIds', 'invited', 'termsOfAcceptanceDate', 'isLowEndDevice',
];
/** Milliseconds to wait for the connection that brings notifications. */
const PATIENCE = 3000;
/** Milliseconds after which usage is reported, so that it does not slow down the start. */
const TRACKING_DELAY = 2000;

@Injectable({ providedIn: 'root' })
export class UserRefresh {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly users = inject(UsersService);
  private readonly push = inject(PushService);
  private readonly realtime = inject(RealtimeService);
  private readonly badges = inject(BadgeFlows);
  private readonly version = inject(VersionService);
  private readonly track = inject(TrackService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly errorHandler = inject(ErrorHandlerService);
  private readonly log = inject(LogService);

  /**
   * Resolves when notifications arrive, or when they don't for now. The user's numbers are read after that, so that no
   * change is missed.
   */
  async connectPushes(): Promise<void> {
    const { user } = this.session;
    if (!user || (this.coreConfig.isLocalhost() && !this.coreConfig.isNativeMobile())) return;
    const connected = firstValueFrom(race(this.realtime.connected$, timer(PATIENCE)));
    await this.push.registerOneSignal(user);
    await connected;
  }

  /** Reads the user's record, and logs out when the user no longer exists. */
  async updateUserData(): Promise<void> {
    const { session } = this;
    const record = await this.badges.showThoseOf(() => this.readUser());
    if (record === null) return this.authentication.logout();
    if (record) {
      this.takeOver(record);
      this.errorHandler.identify(record._id, record.email, record.username);
    }
    const user = session.user;
    try {
      if (user) await this.push.registerOneSignal(user);
      // The session may have been renewed meanwhile. Nothing is sent for another user, or during a logout, which removes the
      // device from the record.
      if (user && session.user?._id === user._id && !this.authentication.isLoggingOut()) await this.tellDevice(user);
    } catch (error) {
      this.log.error('The device is not registered.', error);
    }
    setTimeout(() => this.session.user && this.track.identify(this.session.user), TRACKING_DELAY);
    this.track.intercomRegisterForPush();
  }

  /** The user's record; null when the user no longer exists, undefined when it can't be read now. */
  private async readUser(): Promise<SessionUser | null | undefined> {
    const { userId } = this.session;
    if (!userId) return null;
    const { ownChange } = this.authentication;
    await ownChange;
    // If the network was missing for a moment, the answer may have come from the local copy.
    let hasGap = this.network.isOffline();
    const gaps = this.network.connectionChange$.subscribe(() => (hasGap = true));
    try {
      const record = await firstValueFrom(this.broker.getById<SessionUser>('user', userId));
      if (this.session.userId !== userId) return undefined;
      // It may lack what he has changed meanwhile, such as his language, which would be lost.
      if (ownChange !== this.authentication.ownChange) return await this.readUser();
      return record && Object.keys(record).length ? record : hasGap ? undefined : null;
    } catch (error) {
      this.log.error('The user is not read.', error);
      return undefined;
    } finally {
      gaps.unsubscribe();
    }
  }

  /** Takes over the record, but keeps values that this device has set since the record was read. */
  private takeOver(record: SessionUser): void {
    const { session } = this;
    // The user may have signed in on other devices since this one has kept his record.
    this.push.addDevice(record);
    if (session.user?.['invited'] === false) record['invited'] = false;
    // `managerGroups`, the stores that a user leads, are found out at the login and are not in his record.
    if (!(record['managerGroups'] as string[] | undefined)?.length) record['managerGroups'] = session.user?.['managerGroups'];
    session.user = record;
    if (record.language && !this.authentication.isImpersonating()) this.useLanguage(record.language);
    // The text size may still be that of the former user.
    const hasBigFonts = record['useBigFonts'] === true;
    if (hasBigFonts !== isBigFonts()) setBigFonts(hasBigFonts);
  }

  /** He may have chosen another language on another device. */
  private useLanguage(language: string): void {
    const { translate } = this;
    translate.rememberLanguage(language);
    if (translate.getChosenLanguage() === translate.getCurrentLanguage()) return;
    translate.setLanguage(language).catch((error: unknown) => this.log.error('The texts of the language do not load.', error));
  }

  private async tellDevice(user: SessionUser): Promise<void> {
    const { session, coreConfig } = this;
    const isNative = coreConfig.isNativeMobile();
    const facts = await nativeBridge().device.facts();
    Object.assign(user, {
      isTeam: this.authentication.isTeam(),
      language: this.translate.getChosenLanguage(),
      target: coreConfig.getPlatform(),
      isLowEndDevice: isLowEndDevice(isNative, facts),
      timezone: user['timezone'] || currentTimeZone(),
    });
    this.users.setAcl(user, session.groups);
    if (isNative) {
      const { model: device, platform, uuid, osVersion: version, appVersion: mobileVersion } = facts;
      Object.assign(user, { device, platform, uuid, version, mobileVersion });
    } else {
      user['version'] = this.version.get(true);
    }
    if (session.termsOfAcceptanceDate) user['termsOfAcceptanceDate'] = session.termsOfAcceptanceDate;
    // Without a network this would wait on the device like the user's own work. The next start sends it again.
    if (this.authentication.isImpersonating() || this.network.isOffline()) return;
    const fields = SENT_FIELDS.filter((name) => name in user && !(name === '_acl' && this.isStaffAdmin(user)));
    // The record has just been read, so it is only written and not read again.
    await firstValueFrom(this.broker.upsert('user', Object.fromEntries(fields.map((name) => [name, user[name]])), null, true));
    this.authentication.profileUpdated$.next(user);
  }

  /** The operator's own people belong to no group of the company that they look after, so their access list is not sent. */
  private isStaffAdmin({ username }: SessionUser): boolean {
    const { staffDomain } = this.constants;
    return Boolean(staffDomain && username?.endsWith(`@${staffDomain}`)) && this.authentication.isAdmin();
  }
}
