/** The client's services without its pages, for journeys that only test data; `services.ts` loads them into a page. */
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { provideZonelessChangeDetection } from '@angular/core';
import { provideCore } from '@core/core.providers';
import { BrokerService } from '@core/data/broker.service';
import { DataHelperService } from '@core/data/data-helper.service';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { PlanCopies } from '@core/services/learning/plan-copies.service';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { TodosService } from '@core/services/missions/todos.service';
import { PaymentsService } from '@core/services/payments.service';
import { ProductsService } from '@core/services/products/products.service';
import { NetworkService } from '@core/services/network.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { imageUrlOptions } from '@helpers/media-url';
import * as missionStatistics from '@kpis/pipelines/mission-statistics';
import { type Chosen, type ListRequest, type ListState, chosenQuery, listConditions } from '@shell/lists/list-conditions';
import { firstValueFrom } from 'rxjs';
import { CourseKeeper } from '../src/features/learning/lessons/course-keeper';
import { MissionSubmissions } from '../src/features/missions/submission/mission-submissions.service';
import { SupplyFlows } from '../src/features/missions/supply.flows';
import { StoreWork } from './store-work';

async function start() {
  const { injector } = await createApplication({ providers: [provideZonelessChangeDetection(), provideCore()] });
  const session = injector.get(SessionService);
  const rq = injector.get(RequestService);
  const broker = injector.get(BrokerService);
  const network = injector.get(NetworkService);
  const [keeper, submissions] = [injector.get(MissionKeeper), injector.get(MissionSubmissions)];
  const rules = { dataHelper: injector.get(DataHelperService), edition: 'tolvarin' };
  return {
    session,
    rq,
    broker,
    /** The query that a list gives to an action for the chosen rows. */
    chosenIn: (list: ListState, chosen: Chosen, request?: ListRequest) =>
      chosenQuery(listConditions(list, rules, request), chosen, broker).query,
    network,
    realtime: injector.get(RealtimeService),
    procedures: injector.get(ProceduresService),
    payments: injector.get(PaymentsService),
    products: injector.get(ProductsService),
    missions: { keeper, submissions },
    courses: injector.get(CourseKeeper),
    missionStatistics,
    planCopies: injector.get(PlanCopies),
    // prettier-ignore
    work: new StoreWork(
      broker, network, injector.get(MissionsService), injector.get(TodosService), keeper, submissions, injector.get(SupplyFlows),
    ),
    firstValueFrom,
    imageUrlOptions,
    async signIn(token: string) {
      session.updateToken(token);
      const { data } = await firstValueFrom(rq.getCurrentSession());
      Object.assign(session, data);
    },
  };
}

export type Services = Awaited<ReturnType<typeof start>>;

declare global {
  interface Window {
    services: Promise<Services>;
  }
}

window.services = start();
