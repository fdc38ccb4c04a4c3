/** The client's own services, which this page uses to load records for pickers. Their code loads with the first use. */
import '@angular/compiler';
import { provideZonelessChangeDetection } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { provideCore } from '@core/core.providers';
import type { PagedResult } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { type TranslationRecord, autoTranslateRecord } from '@core/services/machine-translation';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom } from 'rxjs';

/**
 * Top-level await holds back every importer until the injector exists, so the functions below can
 * use it without a check.
 */
const { injector } = await createApplication({ providers: [provideZonelessChangeDetection(), provideCore()] });

/**
 * The token is copied last, so it wins over a `token` inside `session`; fields that a later
 * session lacks keep their earlier values.
 */
export function signInServices(token: string, session: object): void {
  Object.assign(injector.get(SessionService), session, { token });
}

/**
 * Fetches one page of at most 20 records and settles with the first answer, so later emissions are
 * ignored.
 */
export const readOutsideList = (collectionName: string, search: string): Promise<PagedResult> =>
  firstValueFrom(injector.get(BrokerService).getAll({ collectionName, search, skip: 0, limit: 20 }));

export const translateRecord = (record: TranslationRecord): Promise<void> => autoTranslateRecord(record, null, injector);
