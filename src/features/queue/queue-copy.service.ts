/**
 * The copy of the store's queue on this device, and the changes that the user makes offline. For each visit at most one change waits: from
 * the state that the backend knows to the present one.
 */
import { Injectable, inject } from '@angular/core';
import { CANCELLED, VISITS, type Visit, type VisitState } from '@contract/waitlist';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { CacheService } from '@core/data/offline/cache.service';
import { writtenLate$ } from '@core/data/offline/unsent-changes';
import { LocationsService } from '@core/services/locations/locations.service';
import { NetworkService } from '@core/services/network.service';
import { is, oneOf } from '@models/filters';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { Subject, firstValueFrom } from 'rxjs';
import type { QueueStore } from './queue-news';
import { STEPS } from './waiting-steps';

/** The queue as it was when the device was last online. */
export interface KeptQueue {
  _id: string;
  status: QueueStore;
  asOf: string;
}

export interface QueueStep {
  /** The id of the visit. */
  _id: string;
  locationRef: string;
  name?: string;
  /** The state in which the backend has the visit. If an answer may have got lost, all possible states. */
  from: VisitState[];
  to: VisitState;
  tags?: string[];
  /** What was entered for a new visit that the backend may not know yet. */
  visit?: Partial<Visit>;
  joined?: string;
  /** Whether the change was sent before, and may have arrived. */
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
  /** The changes by the ids of their visits. The backend does not know them yet when it answers lists. */
  private readonly waiting = new Map<string, QueueStep>();
  /** Emits each change on this device, because offline the backend cannot tell the lists. */
  readonly changed$ = new Subject<void>();
  private last: Promise<unknown> = Promise.resolve();

  /** Loads the open visits, and today's completed ones. */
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
            [ofStore, oneOf('state', OPEN)],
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

  /** Nothing if the queue of this store is not on the device. */
  read(storeId: string): Promise<KeptQueue | undefined> {
    return this.cache.getByIdFromDatabaseCollection<KeptQueue>(QUEUES, storeId);
  }

  visit(id: string): Promise<Visit | undefined> {
    return this.cache.getByIdFromDatabaseCollection<Visit>(VISITS, id);
  }

  /** Removes visits from a list if they have been moved to another state here, which the backend may not know yet. */
  withoutMoved(state: VisitState) {
    const isHere = ({ _id }: Visit): boolean => (this.waiting.get(_id)?.to ?? state) === state;
    return <Page extends Visit[] | { data: Visit[] }>(page: Page): Page =>
      (Array.isArray(page) ? page.filter(isHere) : { ...page, data: page.data.filter(isHere) }) as Page;
  }

  /** Moves a visit to another state: at once, or offline as soon as there is a network. */
  async move(visit: MovedVisit, to: VisitState, tags?: string[]): Promise<void> {
    const { _id, locationRef = '' } = visit;
    // A change that still waits has to be sent first.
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

  /** Adds a customer offline. The backend is told later. */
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

  // For the upload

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

  /** The change was sent or refused. If the user has changed the visit again meanwhile, that change still has to be sent. */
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

  /** Runs one change after the other, because each reads what the one before has written. */
  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.last.then(work);
    this.last = result.catch(() => undefined);
    return result;
  }
}

const placeOf = (step?: QueueStep): Partial<Visit> => (step ? { state: step.to, tags: step.tags ?? [] } : {});

/** Combines a waiting change with a new one. Nothing if both cancel each other out, or a new visit was cancelled before it was sent. */
export function stepTo(step: QueueStep, to: VisitState, tags?: string[]): QueueStep | undefined {
  const isCancelled = tags?.includes(CANCELLED) === true;
  if (step.visit && !step.isTried) {
    return isCancelled ? undefined : { ...step, from: [to], to, visit: { ...step.visit, state: to } };
  }
  if (step.isTried) return { ...step, from: [...new Set([...step.from, step.to])], to, tags };
  return step.from.includes(to) && !isCancelled ? undefined : { ...step, to, tags };
}
