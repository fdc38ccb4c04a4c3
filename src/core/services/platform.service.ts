/** Links from other apps that open this app on a device. */
import { Injectable } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { ReplaySubject } from 'rxjs';

/** The parameters of the link, such as `mode`, `id` and `token`, and the link itself. */
export interface DeviceLink {
  '+url'?: string;
  /** The link, when it was not made by the service for the app's links. */
  '+non_branch_link'?: string;
  mode?: string;
  id?: string;
  externalId?: string;
  token?: string;
}

/** Milliseconds for which a link is kept for pages that begin to listen later. */
const FRESH = 2000;

@Injectable({ providedIn: 'root' })
export class PlatformService {
  readonly branchData$ = new ReplaySubject<DeviceLink>(1, FRESH);
  private isListening = false;

  handler(link: DeviceLink | null | undefined): void {
    if (link) this.branchData$.next(link);
  }

  /** Called when the client starts and whenever the app is opened again. Only the first call begins to listen for links. */
  onReadyOrResume(): void {
    if (this.isListening) return;
    this.isListening = true;
    nativeBridge().app.onOpenLink((link) => {
      const parameters = new URLSearchParams(link.split('?').slice(1).join('?'));
      this.handler({ ...Object.fromEntries(parameters), '+url': link });
    });
  }
}
