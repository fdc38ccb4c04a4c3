/** The links with which other apps open this one on a device. */
import { Injectable } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { ReplaySubject } from 'rxjs';

/** The parameters of the link, such as `mode`, `id` and `token`, and the link itself. */
export interface DeviceLink {
  '+url'?: string;
  /** The link, where the service behind the app's links did not make it. */
  '+non_branch_link'?: string;
  mode?: string;
  id?: string;
  externalId?: string;
  token?: string;
}

/** So long a link waits for whoever opens it. */
const FRESH = 2000;

@Injectable({ providedIn: 'root' })
export class PlatformService {
  readonly branchData$ = new ReplaySubject<DeviceLink>(1, FRESH);
  private isListening = false;

  handler(link: DeviceLink | null | undefined): void {
    if (link) this.branchData$.next(link);
  }

  /** At the start and whenever the app comes back to the front. */
  onReadyOrResume(): void {
    if (this.isListening) return;
    this.isListening = true;
    nativeBridge().app.onOpenLink((link) => {
      const parameters = new URLSearchParams(link.split('?').slice(1).join('?'));
      this.handler({ ...Object.fromEntries(parameters), '+url': link });
    });
  }
}
