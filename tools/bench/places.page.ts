/** Finds the places of the stores in a spreadsheet; a stand-in plays the map service. */
import '@angular/compiler';
import { Injector, type Type, runInInjectionContext } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { LongRunningJobs } from '@core/data/long-running-jobs';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { GooglemapsService } from '@core/services/outside/googlemaps.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { MappingService } from '@forms/exchange/mapping.service';
import { firstValueFrom, map, timer } from 'rxjs';
import type { Works } from './page';

const STORES = 400;
const SIDE_BY_SIDE = 8;

/** The stand-in for the map service takes longer for some addresses than for others. */
const resolveAddressLocation = ({ address }: { address: string }) =>
  timer(5 + (address.length % 5) * 5).pipe(map(() => ({ coords: { lat: 45, lng: 4 }, source: 'geocoder' })));

/**
 * The mapping service can have these injected, but they are empty objects: if the measured path
 * called one of their methods, it would throw.
 */
const unused: Type<unknown>[] = [BrokerService, LongRunningJobs, RequestService, ConfigService, PromiseService, XlsxService];
const injector = Injector.create({
  providers: [
    ...unused.map((provide) => ({ provide, useValue: {} })),
    { provide: GooglemapsService, useValue: { resolveAddressLocation } },
    { provide: TranslateService, useValue: { getCurrentLanguage: () => 'en' } },
  ],
});
/**
 * Built by hand within the injector's context, because `inject` works only there.
 */
const mapping = runInInjectionContext(injector, () => new MappingService());
/**
 * The number in front makes each address unique, and the changing length varies the delay: "0 Rue
 * " has 6 characters and takes 10 ms, "4 Rue xxxx" has 10 and takes 5 ms.
 */
const addresses = Array.from({ length: STORES }, (_, at) => `${at} Rue ${'x'.repeat(at % 7)}`);
const rows = [['title', 'address'], ...addresses.map((address, at) => [`Store ${at}`, address])];

export const works: Works = {
  async place() {
    await firstValueFrom(mapping.convertLocations(rows));
  },
  async ask() {
    // All askers draw from this one iterator, so each address is asked for once, and whoever is
    // done first takes the next. With an iterator each, they would ask for all 400 eight times.
    const rest = addresses.values();
    const askRest = async (): Promise<void> => {
      for (const address of rest) await firstValueFrom(resolveAddressLocation({ address }));
    };
    // Keeps up to eight requests under way and ends when the slowest asker has finished.
    await Promise.all(Array.from({ length: SIDE_BY_SIDE }, askRest));
  },
};
