/** Saves what people do with the tasks of a to-do. Several people may work on the same one, also without a network. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { waitsHere } from '@core/data/failures';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@helpers/text';
import type { Mission } from '@models/mission.model';
import { type TodoTask, todoProgress } from '@models/shared/todo-progress';
import { firstValueFrom } from 'rxjs';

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
  /** The last save. The next one waits for it, so that changes are stored in their order. */
  private saving: Promise<unknown> = Promise.resolve();

  /**
   * Saves the tasks of a to-do. `mission` is the to-do as it was before, `values` are its tasks now. The backend takes only
   * the differences, and answers the stored tasks, which may have changes by others.
   */
  saveTasks(mission: Mission, values: TodoTask[]): Promise<Mission> {
    const saved = this.saving.catch(() => undefined).then(() => this.save(mission, values));
    this.saving = saved;
    return saved;
  }

  private async save(mission: Mission, values: TodoTask[]): Promise<Mission> {
    const { _id, todo } = mission;
    // The tasks from which unsent changes began are kept with them (`changedFrom`). When the backend does not answer, they
    // come from the local copy.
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
    return this.store(changes);
  }

  /** Saves the tasks on the device first, as the connection may break or the phone be switched off before the backend has them. */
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
      if (waitsHere(error)) return kept;
      // The backend refuses the change: the caller tells the user, and the to-do is shown as before.
      if (!wasHere) await cache.removeFromDatabaseCollection('missions', changes._id);
      else if (!wasHere.todo?.['changedFrom']) await cache.replaceFromDatabaseCollection('missions', changes._id, wasHere);
      throw error;
    }
  }

  private async send(changes: Pick<Mission, '_id' | 'todo'>): Promise<Mission> {
    return (await firstValueFrom(this.broker.patch('missions', changes))) as Mission;
  }
}

/**
 * The comments that were written here to each task and may not have arrived. By them the backend knows that they are the
 * user's own, and not those of somebody else.
 */
function commentsBefore(known: Mission | null | undefined, values: readonly TodoTask[]): string[][] | undefined {
  const { changedFrom, values: before, earlierComments } = (known?.todo ?? {}) as UnsentTasks;
  if (!changedFrom || !before) return undefined;
  return values.map((_, at) => {
    const comment = before[at]?.userComments;
    return [...new Set([...(earlierComments?.[at] ?? []), ...(comment ? [comment] : [])])];
  });
}
