/**
 * Notifications about what somebody has written. Callers don't wait for them. What is written without a network is sent later:
 * its notifications are kept, and follow it.
 */
import { Injectable, inject } from '@angular/core';
import { withFinalIds } from '@core/data/offline/unsent-work';
import { SessionService } from '@core/session/session.service';
import { newObjectId } from '@helpers/ids';
import { firstValueFrom } from 'rxjs';
import { LocalForageService } from './local-forage.service';
import { LogService } from './log.service';
import { NetworkService } from './network.service';
import { type Notice, PushService } from './push.service';

interface Told {
  notice: Notice;
  /** Who gets it: these people, or else everybody in the groups. */
  userIds?: string[] | null;
  groups?: string[];
  params?: unknown;
}

@Injectable({ providedIn: 'root' })
export class LateNotices {
  private readonly push = inject(PushService);
  private readonly storage = inject(LocalForageService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);

  send(told: Told): void {
    const sent: Promise<unknown> = this.network.isOffline()
      ? this.storage.set(this.prefix + newObjectId(), told)
      : this.deliver(told);
    sent.catch((error: unknown) => this.log.error('Nobody is told of what was written.', error));
  }

  /** Sends the notifications that were kept. Call it once what they are about has been sent. */
  async sendKept(): Promise<void> {
    const keys = (await this.storage.getKeys()).filter((key) => key.startsWith(this.prefix));
    for (const key of keys) {
      const told = await this.storage.get<Told>(key);
      await this.storage.remove(key);
      if (told) this.send(withFinalIds(told));
    }
  }

  private get prefix(): string {
    return `notices.untold.${this.session.userId}.`;
  }

  private deliver({ notice, userIds, groups = [], params }: Told): Promise<unknown> {
    return firstValueFrom(
      userIds ? this.push.notifyUsersById(userIds, notice, params) : this.push.notifyGroups(groups, notice, params),
    );
  }
}
