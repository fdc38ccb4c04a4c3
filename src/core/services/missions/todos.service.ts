/** Stores what people do with the tasks of a to-do. Several may work on one at once, also offline. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { concernsAll } from '@core/data/offline/sync-failures';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { Mission } from '@models/mission.model';
import { type TodoTask, todoProgress } from '@models/shared/todo-progress';
import { firstValueFrom } from 'rxjs';
import { MissionCreatorService } from './creation/mission-creator.service';

interface UnsentTasks {
  values?: (TodoTask & { userComments?: string })[];
  changedFrom?: TodoTask[];
  earlierComments?: string[][];
}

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

  private async save(mission: Mission, values: TodoTask[]): Promise<Mission> {
    const { _id, todo, status } = mission;
    // What waits to be sent keeps the tasks from which it began, also while the backend does not answer.
    const read = this.broker.getById<Mission>('missions', _id, ['todo']);
    const known = await firstValueFrom(read).catch(() => this.cache.getByIdFromDatabaseCollection<Mission>('missions', _id));
    const changedFrom = known?.todo?.['changedFrom'] ?? todo?.['values'] ?? [];
    const earlierComments = commentsBefore(known, values);
    const progress = todoProgress(values);
    const isDone = progress === 100;
    const changes = {
      _id,
      todo: { ...todo, values, changedFrom, earlierComments },
      progress: { value: progress },
      status: isDone ? 'finished' : null,
      finishedDate: isDone ? new Date() : null,
      ...(isDone && { ownerDisplayName: userDisplayName(this.session.user) }),
    };
    const saved = await this.store(changes);
    if (isDone && status !== 'finished') this.missionCreator.announceFinished(mission);
    return saved;
  }

  /** First on the device: the connection may break, and the phone go out, before the backend has it. */
  private async store(changes: Pick<Mission, '_id' | 'todo'>): Promise<Mission> {
    const { broker, cache } = this;
    if (this.network.isOffline() || !(await cache.isAtHand())) return this.send(changes);
    const wasHere = await cache.getByIdFromDatabaseCollection<Mission>('missions', changes._id);
    const kept = await cache.saveOffline('missions', changes, { merge: true });
    try {
      await broker.uploadEntityFiles({ entity: { todo: changes.todo } });
      const saved = await this.send(changes);
      if (!wasHere) await cache.dropCopies('missions', [changes._id]);
      return saved;
    } catch (error) {
      if (concernsAll(error)) return kept;
      // It is not taken: its user hears of it, and the to-do stands as before.
      if (!wasHere) await cache.removeFromDatabaseCollection('missions', changes._id);
      else if (!wasHere.todo?.['changedFrom']) await cache.replaceFromDatabaseCollection('missions', changes._id, wasHere);
      throw error;
    }
  }

  private async send(changes: Pick<Mission, '_id' | 'todo'>): Promise<Mission> {
    return (await firstValueFrom(this.broker.patch('missions', changes))) as Mission;
  }
}

/** What was written here to each task and is not known to have arrived: the backend must not take it for somebody else's. */
function commentsBefore(known: Mission | null | undefined, values: readonly TodoTask[]): string[][] | undefined {
  const { changedFrom, values: before, earlierComments } = (known?.todo ?? {}) as UnsentTasks;
  if (!changedFrom || !before) return undefined;
  return values.map((_, at) => {
    const comment = before[at]?.userComments;
    return [...new Set([...(earlierComments?.[at] ?? []), ...(comment ? [comment] : [])])];
  });
}
