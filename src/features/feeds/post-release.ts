/** Users approve or decline posts that wait for it. If several decide at the same time, only one decision counts. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import type { Feed } from '@models/feed.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class PostRelease {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly authentication = inject(AuthenticationService);
  /** Decisions that are being sent, by the id of the post. */
  private readonly running = new Map<string, Promise<boolean>>();

  mayDecide({ _id, validated }: Partial<Feed>): boolean {
    return validated === false && _id !== 'draft' && this.authentication.getPermissions().canCreateFeedNoValidation;
  }

  /** Publishes the post. The backend tells its groups and the users whom it mentions. True if a decision was made. */
  feedValidate(post: Feed): Promise<boolean> {
    return this.decide(post, async () => {
      const saved = await firstValueFrom(this.procedures.call('releasePost', { id: post._id, read: post._lmt }));
      const released = { ...post, ...saved, unvalidatedGroup: undefined } as Feed;
      this.utils.feedValidated$.emit(released);
    });
  }

  async declineFeed(post: Feed): Promise<boolean> {
    if (!(await this.dialog.confirm({ header: 'DECLINE', message: 'DECLINEPOSTCONFIRM', cssClass: 'danger' }))) return false;
    return this.decide(post, async () => {
      await firstValueFrom(this.procedures.call('declinePost', { id: post._id, read: post._lmt }));
      this.utils.feedDeleted$.emit(post);
    });
  }

  /** Pressing the button again does not send the decision again. */
  private decide(post: Feed, act: () => Promise<void>): Promise<boolean> {
    const running = this.running.get(post._id) ?? this.send(post, act).finally(() => this.running.delete(post._id));
    this.running.set(post._id, running);
    return running;
  }

  /** Sends the decision. If somebody else has decided meanwhile, the post leaves the lists of waiting posts. */
  private async send(post: Feed, act: () => Promise<void>): Promise<boolean> {
    try {
      await act();
      return true;
    } catch (error) {
      await this.utils.showGenericError(error);
      const { status } = error as { status?: number } & Partial<EntityBase>;
      if (status !== 404 && status !== 409) return false;
      const current = await firstValueFrom(this.broker.getById<Feed>('feeds', post._id)).catch(() => null);
      // The author has changed the post meanwhile: it still waits, and the user can read the new version.
      if (current?.validated === false) {
        this.utils.feedUpsert$.emit({ item: current, updateOnly: true });
        return false;
      }
      if (current) this.utils.feedValidated$.emit(current);
      else this.utils.feedDeleted$.emit(post);
      return true;
    }
  }
}
