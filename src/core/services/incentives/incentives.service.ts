/** Challenges: who takes part, what was sold, and how far everybody is. */
import { Injectable, inject } from '@angular/core';
import { serviceRoutes } from '@contract/routes';
import type { EntityBase, EntityQuery } from '@contract/wire';
import type { Change, SortModel } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { type IncentiveParticipant, IncentiveParticipantType, IncentiveStatus, IncentiveType } from '@helpers/incentive-types';
import {
  type IncentiveKpiPeriod,
  type ShownKpiPeriod,
  findIncentiveParticipant,
  incentiveKpiPeriods,
  stripIncentiveRelations,
} from '@helpers/incentives';
import { SessionPlaceholder } from '@helpers/conditions/session-placeholders';
import { changedValues, deepCopy } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { FilterField } from '@models';
import { is, oneOf } from '@models/filters';
import type { IncentiveKpi } from '@models/incentive-kpi.model';
import type { Incentive } from '@models/incentive.model';
import type { Product } from '@models/product.model';
import { type Observable, defer, firstValueFrom, forkJoin, from, map, of, switchMap } from 'rxjs';
import { inOrderOfWork, withTotals } from './incentive-lists';
import { ProductsService } from '../products/products.service';

/** Who takes part, as the form gives it: chosen people or groups, or a query that finds them. */
export interface ParticipantRequest {
  /** The name is misspelt, but stored queries use it. */
  selectiondIds?: string[];
  query?: Partial<EntityQuery>;
}

export interface SalesBreakdownItem {
  product?: Product | null;
  amount: number;
  /** How much each sale counts. */
  weight: number;
}

type Requested = IncentiveParticipant & { participantReq?: ParticipantRequest };
type NewLine = Partial<IncentiveKpi>;

const INCENTIVES = 'incentives';
const LINES = 'incentivesKpi';
const { draft, archived } = IncentiveStatus;
/** The number of products that one request returns. */
const PRODUCTS = 50;

@Injectable({ providedIn: 'root' })
export class IncentivesService {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly products = inject(ProductsService);

  getById(id: string): Observable<Incentive | null> {
    return this.broker.getById<Incentive>(INCENTIVES, id);
  }

  // Products, money and people of a challenge

  async fetchProducts(incentive: Incentive): Promise<Incentive> {
    const products = incentive.products ?? [];
    const ids = products.map(({ productRef }) => productRef);
    if (!ids.length) return incentive;
    const parts = Array.from({ length: Math.ceil(ids.length / PRODUCTS) }, (_, at) => ids.slice(at * PRODUCTS, (at + 1) * PRODUCTS)); // prettier-ignore
    const found = await Promise.all(parts.map((part) => firstValueFrom(this.products.getProductsByIdsMap(part, 0, PRODUCTS))));
    const productOf = (id: string): Product | undefined => found.find((page) => page.has(id))?.get(id);
    return { ...incentive, products: products.map((entry) => ({ ...entry, product: productOf(entry.productRef) })) };
  }

  /**
   * Adds products that were removed from the challenge but have sales: these still count, and lists name them. Those that were deleted, or
   * that the user has in no catalogue, are called so.
   */
  private async withSold(incentive: Incentive, sold: readonly string[]): Promise<Incentive> {
    const { products = [] } = incentive;
    const left = [...new Set(sold)].filter((id) => !products.some(({ productRef }) => productRef === id));
    const found = await this.fetchProducts({ ...incentive, products: left.map((productRef) => ({ productRef })) });
    const title = translateKey('PRODUCTNOTINCATALOGUE');
    const named = [...products, ...(found.products ?? [])].map(({ productRef, product }) => ({
      productRef,
      product: product ?? ({ _id: productRef, title } as Product),
    }));
    return { ...incentive, products: named };
  }

  /** Reads the products unless the challenge has them already. */
  withProducts(incentive: Incentive): Promise<Incentive> {
    return incentive.products?.some(({ product }) => product) ? Promise.resolve(incentive) : this.fetchProducts(incentive);
  }

  /** New challenges use the company's currency until somebody changes it. */
  fetchCurrency(incentive: Incentive): Promise<Incentive> {
    const currency = this.session.tenant?.currency as string | { _id: string } | undefined;
    const code = typeof currency === 'object' ? currency._id : currency;
    // As the sign, like everywhere else: "£ 20".
    const unit = (this.session.currencies.find(({ _id }) => _id === code)?.['symbol'] as string | undefined) ?? code;
    return Promise.resolve(incentive._id || incentive.unit || !unit ? incentive : { ...incentive, unit, isUnitCurrency: true });
  }

  async fetchParticipants(incentive: Incentive): Promise<Incentive> {
    const { _id, participants } = incentive;
    if (!participants?.length) return incentive;
    const people = await firstValueFrom(this.readParticipants(_id));
    return { ...incentive, participants: participants.map((entry) => ({ ...entry, participant: people.get(entry.participantRef) })) }; // prettier-ignore
  }

  /** Names and pictures of participants, by their ids; with `ids` only of those. */
  readParticipants(incentiveId: string, ids?: readonly string[]): Observable<Map<string, EntityBase>> {
    const path = serviceRoutes.incentiveParticipants.path.replace(/^api\//, '').replace(':id', encodeURIComponent(incentiveId));
    const url = this.config.apiUrl + path + (ids ? `?ids=${encodeURIComponent(ids.join(','))}` : '');
    return this.rq.get<EntityBase[]>({ url }).pipe(map((people) => new Map(people.map((person) => [person._id, person]))));
  }

  // Participants

  async fetchCompetitionParticipantsFromQuery(incentive: Incentive): Promise<Incentive> {
    const requests = requestsOf(incentive, IncentiveType.competition);
    if (requests) incentive.participants = await this.resolve(incentive, requests);
    return incentive;
  }

  /** Somebody who is named with several targets gets the first of them. */
  async fetchMilestonesParticipantsFromQuery(incentive: Incentive): Promise<Incentive> {
    const requests = requestsOf(incentive, IncentiveType.milestones);
    if (requests) incentive.participants = await this.resolve(incentive, requests);
    return incentive;
  }

  private async resolve({ partType, type }: Incentive, requests: readonly Requested[]): Promise<IncentiveParticipant[]> {
    const collection = partType === IncentiveParticipantType.individual ? 'user' : 'groups';
    const placed = new Map<string, IncentiveParticipant>();
    for (const { participantReq, target } of requests) {
      for (const participantRef of await this.idsOf(collection, participantReq ?? {})) {
        const own = type === IncentiveType.milestones ? (target ?? null) : null;
        if (!placed.has(participantRef)) placed.set(participantRef, { participantRef, sum: 0, target: own });
      }
    }
    return [...placed.values()];
  }

  private async idsOf(collection: string, { selectiondIds, query }: ParticipantRequest): Promise<string[]> {
    if (selectiondIds) return selectiondIds;
    if (!query?.where) return [];
    // The device knows only some people: all others would not take part, or no longer.
    if (this.network.isOffline()) throw new NoConnection(collection);
    const all = { ...query, fields: ['_id'], limit: 0, skip: 0 };
    const { data } = await firstValueFrom(this.broker.getAllQuery(collection, all));
    return data.map(({ _id }) => _id);
  }

  /**
   * Saves a challenge. In one that exists already, participants are added, moved and removed one by one, so that the sums of
   * all others stay, even when they report sales at this moment. `before` is the record as it was when its form was opened:
   * what colleagues have changed since stays, too.
   */
  save(given: Incentive, before?: Incentive | null): Observable<Incentive> {
    return defer(async () => {
      const incentive = stripIncentiveRelations(given);
      this.broker.cleanEntity(incentive, INCENTIVES);
      incentive.ownerRef ||= this.session.userId ?? undefined;
      const { participants = [], ...others } = incentive;
      // A new challenge may already have its id, so that a second try does not create another one.
      const stored = incentive._ect ? await firstValueFrom(this.getById(incentive._id)) : null;
      if (!stored) {
        const whole = { ...incentive, group: readersOf(incentive, participants) };
        return firstValueFrom(this.broker.upsert(INCENTIVES, whole, undefined, false, Boolean(incentive._id)));
      }
      const group = readersOf(incentive, await this.changeParticipants(stored, incentive, before ?? stored));
      const changes = before ? changedValues<Partial<Incentive>>(others, before) : others;
      await firstValueFrom(this.broker.save(INCENTIVES, { ...changes, _id: stored._id, group }));
      return (await firstValueFrom(this.getById(stored._id))) ?? stored;
    });
  }

  /** The participants whom `save` would remove, with what they have sold so far. */
  async getLeaving(incentive: Incentive, before: Incentive): Promise<IncentiveParticipant[]> {
    const stored = await firstValueFrom(this.getById(before._id));
    return stored ? leavingOf(stored, incentive, before) : [];
  }

  /** Adds, moves and removes participants, and answers those who take part from now on. */
  private async changeParticipants(stored: Incentive, incentive: Incentive, before: Incentive): Promise<IncentiveParticipant[]> {
    const { _id } = stored;
    const [known, opened] = [byRef(stored), byRef(before)];
    const chosen = (incentive.participants ?? []).map(({ participantRef, sum = 0, target }) => ({ participantRef, sum, target: target ?? null })); // prettier-ignore
    const added = chosen.filter(({ participantRef }) => ![known, opened].some((list) => list.has(participantRef)));
    const moved = chosen.filter(({ participantRef, target }) =>
      [known, opened].every((list) => list.has(participantRef) && (list.get(participantRef)?.target ?? null) !== target),
    );
    const removed = leavingOf(stored, incentive, before).map(({ participantRef }) => participantRef);
    const update = (change: Change, where: object = {}) =>
      this.broker.updateAllWithQuery(INCENTIVES, { where: { _id, ...where } }, change);
    await firstValueFrom(
      forkJoin([
        update({ $addToSet: { participants: { $each: added } } }),
        ...moved.map(({ participantRef, target }) =>
          update({ $set: { 'participants.$.target': target } }, { 'participants.participantRef': participantRef }),
        ),
        update({ $pull: { participants: { participantRef: { $in: removed } } } }),
        this.broker.deleteAll(LINES, { where: { incentiveRef: _id, participantRef: { inq: removed } } }),
      ]),
    );
    return [...known.values(), ...added].filter(({ participantRef }) => !removed.includes(participantRef));
  }

  // Sales

  /** Saves sales. A line with an id counts once, even if it is sent again because the answer got lost. */
  saveKPIs(incentive: Incentive, lines: readonly NewLine[] | null | undefined): Observable<IncentiveKpi[]> {
    const sold = (lines ?? []).filter(({ value }) => value);
    if (!sold.length) return of([]);
    const { userId } = this.session;
    const complete = sold.map((given) => {
      const line = { ...given };
      this.broker.cleanEntity(line, LINES);
      return {
        ...line,
        incentiveRef: line.incentiveRef || incentive._id,
        participantRef: line.participantRef || this.ownParticipant(incentive),
        ownerRef: line.ownerRef || userId,
        participantType: incentive.partType,
        count: line.count ?? line.value,
        weight: line.weight ?? 1,
        price: line.price ?? 0,
      } as IncentiveKpi;
    });
    return forkJoin(complete.map((line) => this.broker.upsert(LINES, line, undefined, false, Boolean(line._id))));
  }

  /** Deletes lines of sales that have just been saved, when the user takes them back. */
  removeKPIs(ids: readonly string[]): Observable<unknown> {
    return ids.length ? this.broker.deleteAll(LINES, { where: { _id: { inq: [...ids] } } }) : of(null);
  }

  /** The participant for whom the user reports sales: himself, or his team. */
  ownParticipant(incentive: Incentive): string | undefined {
    return findIncentiveParticipant(incentive, this.session.userId, this.session.groups)?.participantRef;
  }

  getIncentiveKPISubmissions(
    incentive: Incentive,
    participantIds: readonly string[] = [],
  ): Observable<(IncentiveKpiPeriod & EntityBase)[]> {
    const period = { startDate: '$startDate', endDate: '$endDate' };
    const whose = { incentiveRef: '$incentiveRef', participantRef: '$participantRef', ownerRef: '$ownerRef' };
    const inKey = (names: object): object => Object.fromEntries(Object.keys(names).map((name) => [name, `$_id.${name}`]));
    const sale = { productRef: '$_id.productRef', value: '$value', count: '$count', weight: '$weight' };
    return this.broker.aggregateQuery<IncentiveKpiPeriod & EntityBase>({
      collectionName: LINES,
      filters: this.filtersOf(incentive, participantIds),
      aggregateOptions: [
        {
          $group: {
            _id: { ...whose, productRef: '$productRef', ...period },
            value: { $sum: '$value' },
            count: { $sum: '$count' },
            weight: { $first: '$weight' },
            price: { $avg: { $multiply: ['$price', 100] } },
          },
        },
        {
          $group: {
            _id: inKey({ ...whose, ...period }),
            value: { $sum: '$value' },
            products: { $push: { ...sale, price: { $divide: ['$price', 100] } } },
          },
        },
        { $project: { ...inKey({ ...period, incentiveRef: 1, participantRef: 1 }), value: 1, products: 1 } },
        { $sort: { startDate: 1, endDate: 1 } },
      ],
    });
  }

  /** What the user, or the user's team, has reported so far. */
  getIncentiveKPIsFormData(incentive: Incentive): Observable<ShownKpiPeriod[]> {
    const participant = this.ownParticipant(incentive);
    if (!participant) return of([]);
    return from(this.withProducts(incentive)).pipe(
      switchMap((joined) =>
        this.getIncentiveKPISubmissions(joined, [participant]).pipe(
          switchMap(async (rows) => {
            const sold = rows.flatMap(({ products = [] }) => products.map(({ productRef }) => productRef));
            return incentiveKpiPeriods(await this.withSold(joined, sold), rows);
          }),
        ),
      ),
    );
  }

  /** The total sales of each day; with participants, only theirs. */
  getSalesByDate(incentive: Incentive, participantIds?: readonly string[]): Observable<{ _id: string; value: number }[]> {
    // Sales are stored with the last moment of their day in the seller's time zone. 10.5 hours earlier it is the same day in UTC,
    // wherever he is.
    const date = { $subtract: ['$endDate', 10.5 * 3_600_000] };
    return this.sumUp(incentive, { _id: { $dateToString: { date, format: '%Y-%m-%d' } } }, participantIds);
  }

  /** What was sold of each product, the best first. */
  getSalesBreakdown(incentive: Incentive): Observable<SalesBreakdownItem[]> {
    const rows = this.sumUp<{ _id: { productRef: string; weight?: number }; value: number }>(
      incentive,
      { _id: { productRef: '$productRef', weight: '$weight' } },
      [],
      '$value',
    );
    return rows.pipe(
      switchMap(async (sums) => {
        const joined = await this.withSold(
          incentive,
          sums.map(({ _id: { productRef } }) => productRef),
        );
        const products = new Map(joined.products?.map(({ productRef, product }) => [productRef, product]));
        return sums
          .map(({ _id: { productRef, weight = 1 }, value }) => ({ product: products.get(productRef), amount: value, weight }))
          .sort((one, other) => other.amount * other.weight - one.amount * one.weight);
      }),
    );
  }

  private sumUp<Row>(
    incentive: Incentive,
    by: { _id: unknown },
    participantIds: readonly string[] = [],
    value: unknown = { $multiply: ['$value', { $ifNull: ['$weight', 1] }] },
  ): Observable<Row[]> {
    const aggregateOptions = [{ $group: { ...by, value: { $sum: value } } }, { $sort: { _id: 1 } }];
    const filters = this.filtersOf(incentive, participantIds);
    return this.broker.aggregateQuery<Row>({ collectionName: LINES, filters, aggregateOptions, includeCount: false });
  }

  private filtersOf(incentive: Incentive, participantIds: readonly string[]): FilterField[][] {
    return [[this.kpiIncentiveFilter(incentive), ...(participantIds.length ? [this.kpiParticipantFilter(participantIds)] : [])]];
  }

  kpiIncentiveFilter = ({ _id }: Pick<Incentive, '_id'>): FilterField => is('incentiveRef', 'eq', _id);
  kpiParticipantFilter = (ids: readonly string[]): FilterField => oneOf('participantRef', ids);

  // Lists

  getAggregateOptions = () => inOrderOfWork;

  dateFilter(isOnStart: boolean, isAhead = true): FilterField {
    return is(isOnStart ? 'startDate' : 'endDate', isAhead ? 'gt' : 'lt', SessionPlaceholder.sessionDateNow);
  }

  dateSorts(isAscending = true, isOnStart = true): SortModel {
    return [{ colId: isOnStart ? 'startDate' : 'endDate', sort: isAscending ? 'asc' : 'desc' }];
  }

  excludedStatusFilter(): FilterField {
    return is('status', 'nin', [draft, archived]);
  }

  getTransformIncentives = () => withTotals;

  /** A copy as a new challenge, without any sales. */
  duplicateIncentive(incentive: Incentive, title: string): Incentive {
    const { title: _title, description, background, tags, startDate, endDate, type, winners, isUnitCurrency, unit } = incentive;
    const { targets, products, partType, participants } = incentive;
    const copy = { title, description, background, tags, startDate, endDate, type, winners, isUnitCurrency, unit, targets, products, partType }; // prettier-ignore
    const all = (participants ?? []).map(({ participantRef, target }) => ({ participantRef, target, sum: 0 }));
    return deepCopy({ ...copy, participants: all }) as Incentive;
  }

  archiveOrUnarchive(ids: readonly string[], isArchived: boolean): Observable<unknown> {
    return this.broker.updateAll(INCENTIVES, { where: { _id: { inq: [...ids] } } }, { status: isArchived ? archived : null });
  }
}

const byRef = ({ participants }: Incentive): Map<string, IncentiveParticipant> =>
  new Map((participants ?? []).map((entry) => [entry.participantRef, entry]));

const readersOf = ({ ownerRef }: Incentive, participants: readonly IncentiveParticipant[]): string[] =>
  [...new Set([ownerRef ?? '', ...participants.map(({ participantRef }) => participantRef)])].filter(Boolean);

/**
 * The participants to be removed. People whom a colleague has added since the form was opened stay, unless teams now take
 * part instead of people or the other way round.
 */
function leavingOf(stored: Incentive, incentive: Incentive, before: Incentive): IncentiveParticipant[] {
  const [staying, opened] = [byRef(incentive), byRef(before)];
  const isKnown = (id: string): boolean => opened.has(id) || incentive.partType !== before.partType;
  return (stored.participants ?? []).filter(({ participantRef: id }) => !staying.has(id) && isKnown(id));
}

/** Undefined when nobody has changed the participants, or when the challenge is of another type. */
function requestsOf({ type, participants = [] }: Incentive, wanted: IncentiveType): readonly Requested[] | undefined {
  const isAsked = participants.length > 0 && participants.every((entry) => Object.hasOwn(entry, 'participantReq'));
  return type === wanted && isAsked ? participants : undefined;
}
