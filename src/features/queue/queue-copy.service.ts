/**
 * The queue of the user's own store as the device keeps it, and what is done with it without a network. Each visit has at most
 * one step that waits: from where the backend had it to where it is now.
 */
import { Injectable, inject } from '@angular/core';
import { CANCELLED, VISITS, type Visit, type VisitState } from '@contract/waitlist';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/no-connection';
import { CacheService } from '@core/data/offline/cache.service';
import { writtenLate$ } from '@core/data/offline/unsent-changes';
import { LocationsService } from '@core/services/locations/locations.service';
import { NetworkService } from '@core/services/network.service';
import { is } from '@models/filters';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { Subject, firstValueFrom } from 'rxjs';
import type { QueueStore } from './queue-news';
import { STEPS } from './waiting-steps';

/** How the queue stood when there was last a network. */
export interface KeptQueue {
  _id: string;
  status: QueueStore;
  asOf: string;
}

export interface QueueStep {
  /** That of the visit. */
  _id: string;
  locationRef: string;
  name?: string;
  /** Where the backend has the visit; where an answer may have been lost, each place that is possible. */
  from: VisitState[];
  to: VisitState;
  tags?: string[];
  /** What was entered, of a visit that the backend may not know yet. */
  visit?: Partial<Visit>;
  joined?: string;
  /** It was sent before, and the answer may have been lost. */
  isTried?: boolean;
}

type MovedVisit = Pick<WaitlistVisit, '_id' | 'name' | 'locationRef' | 'state'>;

const QUEUES = 'queues';
const OPEN: VisitState[] = ['WAITING', 'BOOKED', 'SERVING'];
const MOST = 500;

@Injectable({ providedIn: 'root' })
export class QueueCopy {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly locations = inject(LocationsService);
  private readonly network = inject(NetworkService);
  /** The steps by their visits, for lists that the backend has answered before it knew of them. */
  private readonly waiting = new Map<string, QueueStep>();
  /** Without a network nobody else tells the lists. */
  readonly changed$ = new Subject<void>();
  private last: Promise<unknown> = Promise.resolve();

  /** Brings what is open, and who was there today. */
  async keep(storeId: string): Promise<void> {
    const ofStore = is('locationRef', 'eq', storeId);
    const today = new Date(new Date().setHours(0, 0, 0, 0)).toISOString();
    const asOf = new Date().toISOString();
    const [status, visits] = await Promise.all([
      firstValueFrom(this.locations.getWaitlist(storeId)),
      firstValueFrom(
        this.broker.getAll<Visit>({
          collectionName: VISITS,
          filters: [
            [ofStore, is('state', 'inq', OPEN)],
            [ofStore, is('state', 'eq', 'COMPLETE'), is('_lmt', 'gte', today)],
          ],
          include: [],
          limit: MOST,
          noCount: true,
        }),
      ),
    ]);
    await this.inTurn(async () => {
      const steps = await this.steps();
      const ids = new Set([...visits, ...steps].map(({ _id }) => _id));
      const known = await this.cache.getDatabaseCollection<Visit>(VISITS);
      const gone = known.filter(({ _id }) => !ids.has(_id)).map(({ _id }) => _id);
      await this.cache.dropCopies(VISITS, gone);
      const now = visits.map((visit) => ({ ...visit, ...placeOf(steps.find(({ _id }) => _id === visit._id)) }));
      await this.cache.updateDatabaseCollection(VISITS, now);
      await this.cache.upsertInDatabaseCollection<KeptQueue>(QUEUES, { _id: storeId, status, asOf });
    });
  }

  /** Nothing for a store whose queue is not on this device. */
  read(storeId: string): Promise<KeptQueue | undefined> {
    return this.cache.getByIdFromDatabaseCollection<KeptQueue>(QUEUES, storeId);
  }

  visit(id: string): Promise<Visit | undefined> {
    return this.cache.getByIdFromDatabaseCollection<Visit>(VISITS, id);
  }

  /** For a list of one state: the backend may not know yet who has left it here. */
  withoutMoved(state: VisitState) {
    const isHere = ({ _id }: Visit): boolean => (this.waiting.get(_id)?.to ?? state) === state;
    return <Page extends Visit[] | { data: Visit[] }>(page: Page): Page =>
      (Array.isArray(page) ? page.filter(isHere) : { ...page, data: page.data.filter(isHere) }) as Page;
  }

  /** Sends the visit on, now or once there is a network. */
  async move(visit: MovedVisit, to: VisitState, tags?: string[]): Promise<void> {
    const { _id, locationRef = '' } = visit;
    // What still waits has to arrive first.
    if (!this.network.isOffline() && !this.waiting.has(_id) && !(await this.step(_id))) {
      await firstValueFrom(this.locations.updateWaitlistVisitState(_id, to, tags));
      return;
    }
    if (!(await this.read(locationRef))) throw new NoConnection(VISITS);
    await this.inTurn(async () => {
      const known = (await this.visit(_id)) ?? (visit as Visit);
      const step = await this.step(_id);
      const next = stepTo(step ?? { _id, locationRef, name: known.name, from: [known.state], to }, to, tags);
      if (next) await this.put(next);
      else await this.drop(_id);
      if (step?.visit && !next) return this.cache.removeFromDatabaseCollection(VISITS, _id);
      await this.cache.upsertInDatabaseCollection(VISITS, { ...known, _id, state: to, tags: tags ?? [] });
      return undefined;
    });
    this.changed$.next();
    if (!this.network.isOffline()) writtenLate$.next();
  }

  /** Somebody new, whom the backend hears of later. */
  async add(locationRef: string, entered: Partial<Visit> & { _id: string }): Promise<Visit> {
    if (!(await this.read(locationRef))) throw new NoConnection(VISITS);
    const { _id, name, state = 'WAITING' } = entered;
    const joined = new Date().toISOString();
    const visit = { ...entered, locationRef, state, waitlistTime: joined } as Visit;
    await this.inTurn(async () => {
      await this.put({ _id, locationRef, name, from: [state], to: state, visit: entered, joined });
      await this.cache.upsertInDatabaseCollection(VISITS, visit);
    });
    this.changed$.next();
    return visit;
  }

  // What the upload needs

  async steps(): Promise<QueueStep[]> {
    const steps = await this.cache.getDatabaseCollection<QueueStep>(STEPS);
    this.waiting.clear();
    for (const step of steps) this.waiting.set(step._id, step);
    return steps;
  }

  noteTried(step: QueueStep): Promise<void> {
    return this.inTurn(async () => {
      const now = await this.step(step._id);
      if (now) await this.put({ ...now, isTried: true });
    });
  }

  /** The backend has taken the step, or never will. Somebody may have gone on with the visit meanwhile. */
  settle({ _id, to, tags }: QueueStep): Promise<void> {
    return this.inTurn(async () => {
      const now = await this.step(_id);
      if (!now) return;
      if (now.to === to && now.tags?.join() === tags?.join()) return this.drop(_id);
      await this.put({ ...now, from: [to], visit: undefined, isTried: undefined });
    });
  }

  private step(id: string): Promise<QueueStep | undefined> {
    return this.cache.getByIdFromDatabaseCollection<QueueStep>(STEPS, id);
  }

  private async put(step: QueueStep): Promise<void> {
    this.waiting.set(step._id, step);
    await this.cache.upsertInDatabaseCollection(STEPS, step);
  }

  private async drop(id: string): Promise<void> {
    this.waiting.delete(id);
    await this.cache.removeFromDatabaseCollection(STEPS, id);
  }

  /** Each reads what the one before has written. */
  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.last.then(work);
    this.last = result.catch(() => undefined);
    return result;
  }
}

const placeOf = (step?: QueueStep): Partial<Visit> => (step ? { state: step.to, tags: step.tags ?? [] } : {});

/** Nothing when the visit is back where it was, or when nobody else has ever heard of it. */
export function stepTo(step: QueueStep, to: VisitState, tags?: string[]): QueueStep | undefined {
  const isCancelled = tags?.includes(CANCELLED) === true;
  if (step.visit && !step.isTried) {
    return isCancelled ? undefined : { ...step, from: [to], to, visit: { ...step.visit, state: to } };
  }
  if (step.isTried) return { ...step, from: [...new Set([...step.from, step.to])], to, tags };
  return step.from.includes(to) && !isCancelled ? undefined : { ...step, to, tags };
}
