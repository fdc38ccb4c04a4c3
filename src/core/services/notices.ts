/**
 * Notifications about what somebody has written. Callers don't wait for them. While the text itself waits for its upload, its
 * notifications are kept, and sent after it. Those that the backend could not take are sent again later.
 */
import { Injectable, inject } from '@angular/core';
import { mayPass } from '@core/data/failures';
import { withFinalIds } from '@core/data/offline/unsent-work';
import { newObjectId } from '@helpers/ids';
import { firstValueFrom } from 'rxjs';
import { ConfigService } from './config.service';
import { LocalForageService } from './local-forage.service';
import { LogService } from './log.service';
import { NetworkService } from './network.service';
import { type Notice, PushService } from './push.service';

/** Milliseconds until the next try. Each further pause is twice as long. */
const FIRST_PAUSE = 30_000;

interface Told {
  notice: Notice;
  /** Who gets it: these people, or else everybody in the groups. */
  userIds?: string[] | null;
  groups?: string[];
  params?: object;
}

@Injectable({ providedIn: 'root' })
export class Notices {
  private readonly push = inject(PushService);
  private readonly storage = inject(LocalForageService);
  private readonly network = inject(NetworkService);
  private readonly config = inject(ConfigService);
  private readonly log = inject(LogService);

  send({ notice, ...others }: Told): void {
    const sendingId = newObjectId();
    const key = this.prefix + sendingId;
    const told = { ...others, notice: { ...notice, sendingId } };
    const keep = (): Promise<unknown> =>
      this.storage.set(key, told).catch((error: unknown) => this.log.error('Nobody is told of what was written.', error));
    if (this.network.isOffline()) return void keep();
    void this.deliver(told).then(async (isDone) => {
      if (isDone) return;
      await keep();
      this.sendSoon(key);
    });
  }

  /** Sends the notifications that were kept. Call it once what they are about has been sent. */
  async sendKept(): Promise<void> {
    try {
      const keys = (await this.storage.getKeys()).filter((key) => key.startsWith(this.prefix));
      await Promise.all(keys.map((key) => this.sendOne(key)));
    } catch (error) {
      // The database of the device may not answer. They are sent after the next upload.
      this.log.error('Kept notifications are not sent.', error);
    }
  }

  /** There may be no upload for a long time that would take it along. */
  private sendSoon(key: string, pause = FIRST_PAUSE): void {
    setTimeout(() => void this.sendOne(key).then((isDone) => isDone || this.sendSoon(key, 2 * pause)), pause);
  }

  private async sendOne(key: string): Promise<boolean> {
    const told = await this.storage.get<Told>(key);
    const isDone = !told || (await this.deliver(withFinalIds(told)));
    if (isDone) await this.storage.remove(key);
    return isDone;
  }

  private get prefix(): string {
    return `notices.untold.${this.config.ownerOfWork}.`;
  }

  /** False when another try may succeed. What the backend refuses is done with, too. */
  private async deliver({ notice, userIds, groups = [], params }: Told): Promise<boolean> {
    const { push } = this;
    try {
      await firstValueFrom(userIds ? push.notifyUsersById(userIds, notice, params) : push.notifyGroups(groups, notice, params));
      return true;
    } catch (error) {
      this.log.error('Nobody is told of what was written.', error);
      return !mayPass(error);
    }
  }
}
