/** Loads the tenant's own texts, which replace those of the client. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { orHere } from '@core/data/broken-connection';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TenantTexts } from '@core/services/tenant-texts';
import { type TenantTranslation, TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { type FilterField, oneOf } from '@models/filters';
import { type Observable, firstValueFrom, from, map } from 'rxjs';

type Row = EntityBase & TenantTranslation;
type Conditions = FilterField[][];

type Scope = [tenantId?: string | null, withoutCampaign?: boolean, campaignIds?: string[] | null];

const collectionName = 'translations';
/** Milliseconds within which the texts are not loaded again, as several parts of the start ask for them. */
const STILL_NEW = 2000;

@Injectable({ providedIn: 'root' })
export class TranslationFlows {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly texts = inject(TenantTexts);
  /** The last request for all texts of a user in one language. */
  private loading?: { of: string; end: Promise<void> };

  /**
   * Loads the texts that have changed since the last time; with `force` all. The other arguments limit it to the texts of a
   * tenant, to those that belong to no campaign, or to these and those of the given campaigns.
   */
  syncTranslations(force = false, ...scope: Scope): Promise<void> {
    if (!force || scope.length) return this.load(force, ...scope);
    const of = `${this.session.userId}/${this.translate.getCurrentLanguage()}`;
    if (this.loading?.of !== of) {
      const loading = (this.loading = { of, end: this.load(true) });
      this.texts.coming = loading.end;
      const forget = (): void => {
        if (this.loading === loading) this.loading = undefined;
      };
      loading.end.then(() => setTimeout(forget, STILL_NEW), forget);
    }
    return this.loading.end;
  }

  private async load(
    force = false,
    tenantId?: string | null,
    withoutCampaign = false,
    campaignIds?: string[] | null,
  ): Promise<void> {
    const { session, translate } = this;
    const start = new Date();
    const { userId } = session;
    const language = translate.getCurrentLanguage();
    const since = force ? null : session.syncTranslationsLastDate;
    const scope = scopeOf(tenantId, withoutCampaign, campaignIds);
    let conditions: Conditions;
    try {
      conditions = [[...scope, ...changedSince(since)]];
    } catch (error) {
      return this.log.error('The texts of the tenant cannot be asked for.', error);
    }
    const isWhole = !since && !scope.length && !session.isExternal && !this.authentication.isTenantZuvexa();
    let isComplete = false;
    const ask = async (): Promise<Row[]> => {
      const isOffline = this.network.isOffline();
      const known = isOffline || isWhole ? await this.texts.restore() : undefined;
      // Campaigns write most texts. Those that this device has are not read anew.
      if (isWhole && known && !isOffline) conditions = [changedSince(known), scopeOf(null, true)];
      isComplete = isWhole && !this.network.isOffline();
      return firstValueFrom(this.rowsOf(language, conditions));
    };
    const rows = await firstValueFrom(orHere(this.network, () => from(ask())));
    // Another user may have signed in meanwhile, or the language may have changed.
    if (session.userId !== userId || translate.getCurrentLanguage() !== language) return;
    if (!rows.length && !isComplete) return;
    const photoTexts = rows.filter(({ isPhotoAnnotation }) => isPhotoAnnotation);
    session.photoAnnotationTranslations = since || scope.length ? this.mergedPhotoTexts(photoTexts) : photoTexts;
    const latest = latestOf(rows);
    this.texts.add(rows, isComplete ? (latest ?? '') : undefined);
    // The clock of this device may be ahead: what was written a moment later would then never come.
    if (rows.length && !scope.length) session.syncTranslationsLastDate = latest ?? start;
  }

  private rowsOf(language: string, filters: Conditions): Observable<Row[]> {
    const { broker } = this;
    if (this.network.isOffline() || this.authentication.isTenantZuvexa())
      return broker.getAllOffline<Row>({ collectionName, limit: 0, noCount: true });
    if (this.session.isExternal) {
      const fields = ['key', 'value', 'isPhotoAnnotation', language];
      const page = { skip: 0, limit: -1, noOffline: true, cacheId: 'menu.translations' };
      return broker.getAll<Row>({ collectionName, fields, filters, ...page }).pipe(map(({ data }) => data ?? []));
    }
    const $project = { key: 1, value: 1, _id: 0, _lmt: 1, isPhotoAnnotation: 1, [language]: 1 };
    const options = { collectionName, filters, aggregateOptions: [{ $project }], useCollectionEndpoint: true };
    return broker.aggregateQuery<Row>({ ...options, includeCount: false, streaming: false });
  }

  private mergedPhotoTexts(changed: Row[]): EntityBase[] {
    const byKey = new Map((this.session.photoAnnotationTranslations ?? []).map((row) => [row['key'], row]));
    for (const row of changed) byKey.set(row.key, row);
    return [...byKey.values()];
  }
}

function scopeOf(tenantId?: string | null, withoutCampaign?: boolean, campaignIds?: string[] | null): FilterField[] {
  const field = 'missionDescriptionRef';
  return [
    ...(tenantId ? [{ field: '_tenantRef', operator: { _id: 'eq' }, value: tenantId }] : []),
    ...(withoutCampaign ? [{ field, operator: { _id: 'exists' }, value: false }] : []),
    ...(campaignIds ? [oneOf(field, [...campaignIds, null])] : []),
  ];
}

const changedSince = (date: Date | string | null): FilterField[] =>
  date ? [{ field: '_lmt', operator: { _id: 'gte' }, value: new Date(date).toISOString() }] : [];

/** The last change among these rows, by the clock of the server. */
const latestOf = (rows: readonly Row[]): string | undefined =>
  rows.reduce<string | undefined>((latest, { _lmt }) => {
    const time = _lmt && new Date(_lmt).toISOString();
    return time && time > (latest ?? '') ? time : latest;
  }, undefined);
