import { Injectable, inject } from '@angular/core';
import type { SubQuery } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { runtime } from '@core/platform/runtime';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { MissionSubmissions } from './submission/mission-submissions.service';

const MOST = 200;
type Condition = ReturnType<typeof is>;

/** Loads open missions and forms onto phones, so that users can book, start and make requests offline. */
@Injectable({ providedIn: 'root' })
export class SupplyFlows {
  private readonly broker = inject(BrokerService);
  private readonly keeper = inject(MissionKeeper);
  private readonly missions = inject(MissionsService);
  private readonly session = inject(SessionService);
  private readonly submissions = inject(MissionSubmissions);

  async supplyMissions(): Promise<void> {
    await this.submissions.showRefused();
    if (runtime.layout === 'web') return;
    const { missions } = this;
    const read = (filters: Filters, subQuery?: SubQuery) => {
      const query = { collectionName: 'missions', filters, subQuery, sorts: missions.getMissionSorts(), limit: MOST };
      return firstValueFrom(this.broker.getAll<Mission>({ ...query, noCount: true }));
    };
    const work = [
      ...[...missions.getMissionOngoingFilters(), ...missions.getActionPlanOngoingFilters()],
      ...[...missions.getRequestFilters(null, true), ...missions.getRequestFilters(null, false)],
    ];
    // Answered polls are left out here, because the device cannot tell which they are.
    const open = await Promise.all([read(work), read(missions.getPollFilters(), missions.getPollSubquery())]);
    await this.keeper.supplyMissions(open.flat());
    // If the client ended right after sending a mission, the mission is still on the phone.
    const waiting = new Set((await this.submissions.waiting()).map(({ keptId }) => keptId));
    const begun = (await this.keeper.getBegunBeyond(open.flat())).filter(({ _id }) => !waiting.has(_id));
    const finished = begun.length ? await read([[is('_id', 'inq', begun.map(({ _id }) => _id)), is('status', 'eq', 'finished')]]) : []; // prettier-ignore
    await this.keeper.forgetEnded(finished, this.session.userId);
    const ask = (fields: string[], ...more: Condition[]) =>
      firstValueFrom(
        this.broker.getAll<MissionDescription>({
          collectionName: 'missiondescriptions',
          fields,
          limit: MOST,
          noCount: true,
          filters: [[is('active', 'eq', true), is('archived', 'neq', true), is('type', 'inq', ['mission', 'poll', 'service', 'process']), ...more]], // prettier-ignore
        }),
      );
    const known = await ask(['_id', '_lmt']);
    await this.keeper.supplyForms(known, (ids) => ask(['*'], is('_id', 'inq', ids)));
  }
}
