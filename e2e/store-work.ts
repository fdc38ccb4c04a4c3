/**
 * What staff of a store do with missions, polls, requests and to-dos, in the way the client's pages do it. Runs in the page,
 * for journeys that only test data.
 */
import type { EntityBase } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import { concernsAll } from '@core/data/failures';
import type { NetworkService } from '@core/services/network.service';
import { type MissionKeeper, missionKey } from '@core/services/missions/mission-keeper';
import type { MissionsService } from '@core/services/missions/missions.service';
import type { TodosService } from '@core/services/missions/todos.service';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { TodoTask } from '@models/shared/todo-progress';
import { firstValueFrom } from 'rxjs';
import type { MissionSubmissions } from '../src/features/missions/submission/mission-submissions.service';
import type { SupplyFlows } from '../src/features/missions/supply.flows';

/** "refused": the backend did not accept the work. "nothing": the user could not even begin it. */
export type Outcome = 'done' | 'refused' | 'nothing';

interface Given {
  value: string;
  /** The user who gets the to-do that follows from the answers. */
  other: EntityBase;
}

const OVER = ['finished', 'archived'];
const CLOSED = ['MISSIONDOESNOTEXIST', 'CANNOT_FINISH_FINISHED', 'POLLANSWERED'];

export class StoreWork {
  constructor(
    private readonly broker: BrokerService,
    private readonly network: NetworkService,
    private readonly missions: MissionsService,
    private readonly todos: TodosService,
    private readonly keeper: MissionKeeper,
    private readonly submissions: MissionSubmissions,
    private readonly supplies: SupplyFlows,
  ) {}

  supply(): Promise<void> {
    return this.supplies.supplyMissions();
  }

  /** Sends everything that waits. Answers how much is left. */
  async sync(): Promise<number> {
    await this.broker.uploadDatabase();
    await this.submissions.syncPending();
    const waiting = (await this.submissions.waiting()).filter(({ refusal }) => !refusal);
    return waiting.length + Number(await this.broker.uploadDatabaseOrGetCount(true));
  }

  async finishMission({ id, ...given }: Given & { id: string }): Promise<Outcome> {
    const filters = [[is('type', 'eq', 'mission'), is('status', 'nin', OVER)]];
    const found = await firstValueFrom(this.broker.getAll<Mission>({ collectionName: 'missions', filters, limit: 500 }));
    const { data } = await firstValueFrom(this.missions.getPendingTransform()(found as never));
    return this.finish(
      data.find((mission) => missionKey(mission) === id),
      given,
    );
  }

  async answerPoll({ form, ...given }: Given & { form: string }): Promise<Outcome> {
    const { missions } = this;
    const asked = { filters: missions.getPollFilters(), subQuery: missions.getPollSubquery(), limit: 500 };
    const found = await firstValueFrom(this.broker.getAll<Mission>({ collectionName: 'missions', ...asked }));
    const { data } = await firstValueFrom(missions.getPollTransform()(found as never));
    return this.finish(
      data.find(({ descriptionRef }) => descriptionRef === form),
      given,
    );
  }

  /** Makes a request. Calling this again with the same `keptId` corrects the request, as long as it has not been sent. */
  async ask({ form, keptId, ...given }: Given & { form: string; keptId: string; isFirst: boolean }): Promise<Outcome> {
    const campaign = await firstValueFrom(this.keeper.getMissionDescriptionFromCache(form));
    const letGo = await this.submissions.openForm({ _id: keptId });
    if (!letGo) return 'nothing';
    try {
      const isWaiting = (await this.submissions.waiting()).some((waiting) => waiting.keptId === keptId);
      if (!campaign || (!given.isFirst && !isWaiting)) return 'nothing';
      await this.submissions.submitRequest(campaign, answersWith(given), keptId);
      return 'done';
    } finally {
      letGo();
    }
  }

  async tick({ id, at, value }: { id: string; at: number; value: string }): Promise<Outcome> {
    const kept = async () => (await this.keeper.getAllMissionsFromCache()).find(({ _id }) => _id === id);
    const todo = (await firstValueFrom(this.broker.getById<Mission>('missions', id)).catch(() => null)) ?? (await kept());
    if (!todo) return 'nothing';
    const tasks = todo.todo?.['values'] as TodoTask[];
    const finished = { value: true, date: new Date() };
    const values = tasks.map((task, index) => (index === at ? { ...task, finished, userComments: value } : task));
    await this.todos.saveTasks(todo, values as TodoTask[]);
    return 'done';
  }

  /** Discards the missions that are still on this phone. Answers their ids. */
  async discardOwn(): Promise<string[]> {
    const own = (await this.keeper.getAllMissionsFromCache()).filter(
      (mission) => !('isKeptAhead' in mission) && mission.type !== 'todo',
    );
    for (const mission of own) {
      // The backend may have given the mission to somebody else: then it only has to go from this phone.
      await firstValueFrom(this.missions.unbook({ ...mission })).catch(() => undefined);
      await this.submissions.forget(mission);
    }
    return own.map(({ _id }) => _id);
  }

  private async finish(shown: Mission | undefined, given: Given): Promise<Outcome> {
    if (!shown) return 'nothing';
    const mission = (this.network.isOffline() && (await this.keeper.getOwnMission(shown))) || shown;
    const isBegun = mission.status === 'booked' || mission.status === 'pending';
    let booked: Mission;
    try {
      booked = isBegun ? mission : await firstValueFrom(this.missions.book(mission));
      booked = await firstValueFrom(this.missions.getWithSlides({ ...booked }));
    } catch {
      return 'nothing';
    }
    // Without the form's pages there is nothing to fill in.
    if (!booked.description?.slides) return 'nothing';
    await this.keeper.addMissionToCache(booked);
    await this.keeper.addMissionDescriptionToCache(booked.description as MissionDescription);
    const letGo = await this.submissions.openForm(booked);
    if (!letGo) {
      await this.keeper.cleanupMissionCache(booked);
      return 'nothing';
    }
    try {
      const answers = answersWith(given);
      await this.keeper.addMissionDataToCache(booked, answers);
      await this.submissions.submit('finish', booked, answers, null);
      return 'done';
    } catch (error) {
      if (concernsAll(error)) throw error;
      // Close the mission when the backend will never accept the answers, as the form does.
      const { name = '' } = (error as { error?: { error?: { name?: string } } }).error?.error ?? {};
      if (CLOSED.includes(name)) {
        await this.submissions.leave(booked);
        await this.keeper.cleanupMissionCache(booked);
      }
      return 'refused';
    } finally {
      letGo();
    }
  }
}

const answersWith = ({ value, other }: Given): MissionData =>
  ({
    text: { value },
    photo: { value: new File([value], `${value}.png`, { type: 'image/png' }) },
    todo: { value: { title: value, user: other, values: [{ text: { value } }] } },
  }) as unknown as MissionData;
