import { Injectable, inject } from '@angular/core';
import type { SubQuery } from '@contract/wire';
import type { GetAllOptions } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { runtime } from '@core/platform/runtime';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { addToDate, startOfUnit } from '@helpers/dates';
import type { Filters } from '@models';
import { is, oneOf } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom, of } from 'rxjs';
import { MissionSubmissions } from './submission/mission-submissions.service';

/** The most missions of a kind, and the most forms beside those of these missions. */
const MOST = 200;
const TYPES = ['mission', 'poll', 'service', 'process'];
type Condition = ReturnType<typeof is>;

/** The missions whose answers people need to go on: those that are under way, and those that were sent back with their answers. */
const answeredIn = (missions: readonly Mission[]): string[] => [
  ...new Set(
    missions.flatMap(({ _id, status, workflowHistory, republishedWithAnswers, originalId }) => [
      ...(status === 'booked' || workflowHistory?.length ? [_id] : []),
      ...(republishedWithAnswers && originalId ? [originalId] : []),
    ]),
  ),
];

/** Loads open missions and forms onto phones, so that users can book, start and make requests offline. */
@Injectable({ providedIn: 'root' })
export class SupplyFlows {
  private readonly broker = inject(BrokerService);
  private readonly keeper = inject(MissionKeeper);
  private readonly missions = inject(MissionsService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly submissions = inject(MissionSubmissions);

  async supplyMissions(): Promise<void> {
    await this.submissions.showRefused();
    if (runtime.layout === 'web') return;
    const { missions } = this;
    const ask = (filters: Filters, more: Partial<GetAllOptions> = {}) =>
      firstValueFrom(this.broker.getAll<Mission>({ collectionName: 'missions', filters, limit: MOST, ...more, noCount: true }));
    // Old missions that nobody has done must not push out those of today.
    const read = async (filters: Filters, subQuery?: SubQuery) => {
      const today = startOfUnit(new Date(), 'day')?.toISOString();
      const isAhead = { duedate: { gte: today } };
      const next = await ask(filters, { subQuery, customFilter: isAhead, sorts: missions.getMissionSorts() });
      if (next.length >= MOST) return next;
      const isOther = { or: [{ duedate: { lt: today } }, { duedate: { eq: null } }] };
      const latest = [{ colId: '_ect', sort: 'desc' }];
      return [...next, ...(await ask(filters, { subQuery, customFilter: isOther, sorts: latest, limit: MOST - next.length }))];
    };
    const work = [
      ...[...missions.getMissionOngoingFilters(), ...missions.getActionPlanOngoingFilters()],
      ...[...missions.getRequestFilters(null, true), ...missions.getRequestFilters(null, false)],
    ];
    const now = new Date();
    const ahead = [startOfUnit(now, 'day') ?? now, addToDate(now, 'year', 1)];
    const visits = missions.getMissionVisitFilters(null, null, ahead, this.session.userId);
    const found = Promise.all([
      read(work),
      // Answered polls are left out here, because the device cannot tell which they are.
      read(missions.getPollFilters(), missions.getPollSubquery()),
      // Planned visits are stored as finished on a future day.
      ask(visits, { sorts: [{ colId: 'finishedDate', sort: 'asc' }] }),
    ]);
    const open = await this.fromBackend(found);
    await this.keeper.supplyMissions(open.flat());
    const answered = answeredIn(open.flat());
    const asked = { collectionName: 'missiondatas', filters: [[oneOf('missionRef', answered)]], fields: ['*'], include: [] };
    const answers = answered.length
      ? this.broker.getAll<MissionData>({ ...asked, limit: answered.length, noCount: true, noOffline: true })
      : of([]);
    await this.keeper.supplyAnswers(await this.fromBackend(firstValueFrom(answers)));
    // If the client ended right after sending a mission, the mission is still on the phone.
    const waiting = new Set((await this.submissions.waiting()).map(({ keptId }) => keptId));
    const begun = (await this.keeper.getBegunBeyond(open.flat())).filter(({ _id }) => !waiting.has(_id));
    const finished = begun.length ? await ask([[oneOf('_id', begun.map(({ _id }) => _id)), is('status', 'eq', 'finished')]], { limit: begun.length }) : []; // prettier-ignore
    await this.keeper.forgetEnded(finished, this.session.userId);
    const askForms = (fields: string[], limit: number, ...conditions: Condition[]) =>
      firstValueFrom(
        this.broker.getAll<MissionDescription>({
          collectionName: 'missiondescriptions',
          filters: [conditions],
          fields,
          limit,
          noCount: true,
        }),
      );
    const ofIds = (ids: string[]) => oneOf('_id', ids);
    const used = [...new Set(open.flat().flatMap(({ descriptionRef }) => descriptionRef ?? []))];
    const known = await this.fromBackend(
      Promise.all([
        used.length ? askForms(['_id', '_lmt'], used.length, ofIds(used)) : [],
        askForms(['_id', '_lmt'], MOST, is('active', 'eq', true), is('archived', 'neq', true), oneOf('type', TYPES)),
      ]),
    );
    const forms = new Map(known.flat().map((form) => [form._id, form]));
    await this.keeper.supplyForms([...forms.values()], (ids) => askForms(['*'], ids.length, ofIds(ids)));
  }

  /** Fails when the network broke meanwhile: the device has answered then, and would forget what it did not find. */
  private async fromBackend<Answer>(answer: Promise<Answer>): Promise<Answer> {
    const found = await answer;
    if (this.network.isOffline()) throw new NoConnection('missions');
    return found;
  }
}
