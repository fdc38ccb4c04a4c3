/** Stores what people do with the tasks of a to-do. Several may work on one at once, also offline. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { Mission } from '@models/mission.model';
import { type TodoTask, todoProgress } from '@models/shared/todo-progress';
import { firstValueFrom } from 'rxjs';
import { MissionCreatorService } from './creation/mission-creator.service';

@Injectable({ providedIn: 'root' })
export class TodosService {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly missionCreator = inject(MissionCreatorService);
  /** One change is stored after the other, in the order in which people made them. */
  private saving: Promise<unknown> = Promise.resolve();

  /**
   * `mission` is the to-do as it stood before, `values` are its tasks now. The answer has the tasks as they are stored, also
   * with what others have done since. The backend takes only the differences.
   */
  saveTasks(mission: Mission, values: TodoTask[]): Promise<Mission> {
    const saved = this.saving.catch(() => undefined).then(() => this.save(mission, values));
    this.saving = saved;
    return saved;
  }

  private async save({ _id, todo, status, title, creatorRef, type }: Mission, values: TodoTask[]): Promise<Mission> {
    if (!this.network.isOffline()) await this.broker.uploadEntityFiles({ entity: { todo: { values } } });
    // What waits to be sent keeps the tasks from which it began, also while the backend does not answer.
    const read = this.broker.getById<Mission>('missions', _id, ['todo']);
    const known = await firstValueFrom(read).catch(() => this.cache.getByIdFromDatabaseCollection<Mission>('missions', _id));
    const changedFrom = known?.todo?.['changedFrom'] ?? todo?.['values'] ?? [];
    const progress = todoProgress(values);
    const isDone = progress === 100;
    const changes = {
      ...{ _id, todo: { ...todo, values, changedFrom }, progress: { value: progress } },
      ...{ status: isDone ? 'finished' : null, finishedDate: isDone ? new Date() : null },
      ...(isDone && { ownerDisplayName: userDisplayName(this.session.user) }),
    };
    const saved = (await firstValueFrom(this.broker.patch('missions', changes))) as Mission;
    if (isDone && status !== 'finished') this.missionCreator.announceFinished({ _id, title, creatorRef, type } as Mission);
    return saved;
  }
}
