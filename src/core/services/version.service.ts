/** Which version of the client runs, and which is the newest. */
import { Injectable, inject } from '@angular/core';
import { accountRoutes } from '@contract/routes';
import { RequestService } from '@core/data/request.service';
import { type Observable, catchError, of } from 'rxjs';
import { ConfigService } from './config.service';
import { CoreConfigService } from './core-config.service';

@Injectable({ providedIn: 'root' })
export class VersionService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);

  /** The version; `withServer` adds the name of the server unless it is the one for production. */
  get(withServer = false): string {
    const version = this.coreConfig.getAppVersion();
    const server = this.config.serverName.toUpperCase();
    return withServer && server !== 'PRODUCTION' ? `${version} - ${server}` : version;
  }

  /** True when the client is newer than the version or the same, and when the version can't be compared. */
  isCurrentVersionHigherThan(version: unknown): boolean {
    const current: unknown = this.coreConfig.getAppVersion();
    if (!version || !current || current === version || typeof version !== 'string' || typeof current !== 'string') return true;
    const [own, other] = [current, version].map((text) => text.split('.').map((part) => parseInt(part, 10)));
    const length = Math.min(own.length, other.length);
    const index = own.slice(0, length).findIndex((part, at) => part !== other[at]);
    return index < 0 ? own.length >= other.length : own[index] > other[index];
  }

  /** The newest version. When the request fails, the error is the value, so the stream never fails. */
  getLatestVersion(): Observable<{ data: string } | unknown> {
    const platform = this.coreConfig.isNativeMobile() ? this.coreConfig.getPlatform() : 'web';
    const url = `${this.config.serverUrl}${accountRoutes.latestVersion.path}?platform=${platform}`;
    return this.rq.get<{ data: string }>({ url }).pipe(catchError((error: unknown) => of(error)));
  }
}
