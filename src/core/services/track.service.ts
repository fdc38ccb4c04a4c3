/** Reports how the client is used: who uses it and what they do. */
import { Injectable, inject } from '@angular/core';
import type { UsageReport } from '@contract/usage.procedures';
import { ProceduresService } from '@core/data/procedures.service';
import { runtime } from '@core/platform/runtime';
import type { SessionUser } from '@core/session/session-state';
import { isDarkTheme } from '@helpers/colors';
import { currentLanguageCode } from '@helpers/texts';
import type { Observable } from 'rxjs';
import { ConfigService } from './config.service';
import { CoreConfigConstants, CoreConfigService } from './core-config.service';
import { IntercomService } from './intercom.service';
import { LogService } from './log.service';
import { ScriptService } from './script.service';
import { UsageReporter } from './usage-reporter';

/**
 * Events take one path: `identify` calls `track`, which adds the facts from `place` and hands the
 * result to UsageReporter. The other public methods don't touch that path.
 */
@Injectable({ providedIn: 'root' })
export class TrackService {
  private readonly procedures = inject(ProceduresService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly intercom = inject(IntercomService);
  private readonly scripts = inject(ScriptService);
  private readonly log = inject(LogService);
  private readonly usage = inject(UsageReporter);

  /** Sets the user whose actions are reported. Some tenants don't give names and mail addresses. */
  identify(user: SessionUser): void {
    const { _id, firstName, lastName, email } = user;
    const isLimited = this.config.isTenantLimitData3rdParty(user);
    // For a limited user the names and the mail address are absent from the event, not blank. The
    // id and the role are sent in either case.
    this.track('identify', { user_id: _id, role: user['role'], ...(!isLimited && { firstName, lastName, email }) });
  }

  /** Reports an event, together with facts about the device. */
  track(name: string, properties: object = {}): void {
    // The event's own properties come last, so one called `language` replaces the device's.
    this.usage.report(name, { ...this.place(), ...properties });
  }

  getMixpanelData(projectId: string, reportId: string): Observable<UsageReport> {
    return this.procedures.call('getMixpanelData', { projectId, reportId });
  }

  /**
   * The promise is dropped: callers can neither wait for the registration nor learn its result.
   */
  intercomRegisterForPush(): void {
    void this.intercom.registerForPush();
  }

  /** Counts visits of a page for tenants with their own account for that. */
  async loadGoogleAnalytics(propertyId: string, details: { store_id?: string; store_name?: string }): Promise<void> {
    const { webAnalyticsUrl } = this.constants;
    // Returns before anything on the page is touched, so no queue is created without an address
    // and a property id.
    if (!webAnalyticsUrl || !propertyId) return;
    const page = globalThis as { dataLayer?: unknown[] };
    // An existing queue is kept, and its earlier commands with it.
    const queue = (page.dataLayer ??= []);
    // The script recognises its commands by being `arguments` objects.
    function tell(..._command: unknown[]): void {
      // eslint-disable-next-line prefer-rest-params
      queue.push(arguments);
    }
    // Commands can be queued before the script is there; it works through them once it runs.
    tell('js', new Date());
    tell('config', propertyId, details);
    try {
      await this.scripts.loadScript(webAnalyticsUrl + encodeURIComponent(propertyId));
    } catch (error) {
      this.log.error('Visits are not counted.', error);
    }
  }

  /**
   * Read anew for each event, since layout, theme and language can change while the client runs.
   */
  private place(): Record<string, unknown> {
    // Not all browsers have `userAgentData`, so `navigator.platform` stands in when it is absent
    // or its platform is empty.
    const { userAgentData } = navigator as { userAgentData?: { platform?: string } };
    // The country comes from the browser's language tag, not from a position: 'fr-BE' gives 'BE',
    // while plain 'fr' gives undefined.
    return {
      os: runtime.os === 'web' ? userAgentData?.platform || navigator.platform : runtime.os,
      platform: this.coreConfig.isMobileLayout() ? 'mobile' : 'web',
      device: runtime.native ? 'app' : 'browser',
      darkTheme: isDarkTheme(),
      version: this.coreConfig.getAppVersion(),
      language: currentLanguageCode(),
      country: new Intl.Locale(navigator.language).region,
    };
  }
}
