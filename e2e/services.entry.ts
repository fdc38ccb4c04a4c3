/** The client's services without its screens, for journeys of data: `services.ts` puts them on a page. */
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { provideZonelessChangeDetection } from '@angular/core';
import { provideCore } from '@core/core.providers';
import { BrokerService } from '@core/data/broker.service';
import { RequestService } from '@core/data/request.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { imageUrlOptions } from '@design-system/foundation/helpers/media-url';
import { firstValueFrom } from 'rxjs';

async function start() {
  const { injector } = await createApplication({ providers: [provideZonelessChangeDetection(), provideCore()] });
  const session = injector.get(SessionService);
  const rq = injector.get(RequestService);
  return {
    session,
    rq,
    broker: injector.get(BrokerService),
    network: injector.get(NetworkService),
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
