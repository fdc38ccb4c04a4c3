/** Gets the rows for the definition of a chart, from the cache or from the backend. */
import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { RequestService, succeeded } from '@core/data/request.service';
import { NetworkService } from '@core/services/network.service';
import { TenantTexts } from '@core/services/tenant-texts';
import { once } from '@helpers/async';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { type Filters, is } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { hasTimeSlider } from '../card-controls';
import { getKpiClass } from '../kpi-catalogue';
import { CubejsService } from '../cubejs.service';
import { DashboardService } from '../dashboard.service';
import type { ChartDefinition, KpiAggregate, KpiData, KpiDataRow, KpiFormValues } from '../kpi-type';
import { ChartCache } from './chart-cache';
import { decodeChart, isPhotoStrip, questionOf, withFlatKeys, withoutKeys } from './definitions';
import { plainAggregate } from './plain-charts';
import { COUNTED } from '../pipelines/conditions';
import { getDates } from '../pipelines/date-buckets';
import { asPreviousYear } from './previous-year';
import { type Asker, QueryQueue } from './query-queue';

export interface DataRequest {
  /** Ignores the cache. */
  force?: boolean;
  /** For photos: how many of them were already loaded. */
  skip?: number;
  isPreviousYear?: boolean;
  /** Includes the ids of the records behind each point, which are many. */
  withKeys?: boolean;
  /** Also finds out whether something that the chart counts is gone. */
  withNotes?: boolean;
  asker?: Asker;
}

@Injectable({ providedIn: 'root' })
export class KpiDataService {
  private readonly broker = inject(BrokerService);
  private readonly dashboards = inject(DashboardService);
  private readonly network = inject(NetworkService);
  private readonly rq = inject(RequestService);
  private readonly cache = inject(ChartCache);
  private readonly semanticLayer = inject(CubejsService);
  private readonly texts = inject(TenantTexts);
  private readonly queue = new QueryQueue();
  /** Figures that are being read before their card exists. The card then waits for the same answer. */
  private readonly ahead = new Map<string, Promise<KpiData>>();

  /** The rows and, if the definition compares with it, those of the year before. */
  async getKpiFinalData(definition: ChartDefinition, request: DataRequest = {}): Promise<KpiData> {
    const rows = await this.getData(definition, request);
    // Without tabs for the period, nobody could end the comparison.
    if (!definition.showPreviousYear || !hasTimeSlider(definition) || !Array.isArray(rows)) return rows;
    const before = await this.getData(definition, { ...request, isPreviousYear: true });
    return Array.isArray(before) ? [...rows, ...asPreviousYear(before, definition)] : rows;
  }

  /** Starts to read the figures of a card that is about to be shown, so that they load while it is drawn. */
  readAhead(definition: ChartDefinition, force = false): void {
    this.prepare(definition);
    const question = questionOf(definition);
    if (this.ahead.has(question)) return;
    const reading = this.read(definition, { force });
    this.ahead.set(question, reading);
    const forget = (): boolean => this.ahead.delete(question);
    reading.then(forget, forget);
  }

  /** Without a network, returns kept rows or throws an error. With an empty answer, the chart would say that there is no data. */
  async getData(definition: ChartDefinition, request: DataRequest = {}): Promise<KpiData> {
    this.prepare(definition);
    const isPlain = !request.force && !request.skip && !request.isPreviousYear;
    const reading = isPlain && this.ahead.size ? this.ahead.get(questionOf(definition)) : undefined;
    return reading ? structuredClone(await reading) : this.read(definition, request);
  }

  private async read(definition: ChartDefinition, request: DataRequest): Promise<KpiData> {
    const { force, skip = 0, isPreviousYear = false, asker } = request;
    if (definition.data) return definition.data as KpiDataRow[];
    const key = definition._id && `${definition._id}/${isPreviousYear ? 'before' : 'now'}/${skip}`;
    const question = questionOf(definition);
    const isOffline = this.network.isOffline();
    const known = key && !(force && !isOffline) ? await this.cache.find(key, question, isOffline) : undefined;
    if (known) return known;
    if (isOffline) throw new Error('This chart was never loaded on the device');
    try {
      const rows = await this.queue.run(() => this.ask(definition, request), asker);
      if (key) this.cache.keep(key, question, rows);
      return rows;
    } catch (error) {
      // A request that gets no answer may be the first to find out that there is no network.
      const kept = key && this.network.isOffline() ? await this.cache.find(key, question, true) : undefined;
      if (kept) return kept;
      throw error;
    }
  }

  /** The ids of the records behind these points of a chart. Points of the same year share one request, as it goes through all records. */
  async getPointKeys(definition: ChartDefinition, points: readonly Partial<KpiDataRow>[]): Promise<string[]> {
    const isOfSemanticLayer = getKpiClass(definition.kpiType ?? '')?.isOfSemanticLayer;
    const rowsOf = (isPreviousYear: boolean) =>
      once(async () => {
        const rows = await this.ask(definition, { withKeys: true, isPreviousYear });
        if (!Array.isArray(rows)) return [];
        return isPreviousYear ? asPreviousYear(rows, definition) : rows;
      });
    const [ofYear, ofYearBefore] = [rowsOf(false), rowsOf(true)];
    const keysOf = async ({ _id, serie, keys, isPreviousYear }: Partial<KpiDataRow>): Promise<string[]> => {
      if (keys?.length || isOfSemanticLayer) return keys ?? [];
      const rows = await (isPreviousYear ? ofYearBefore() : ofYear());
      return rows.find((row) => isDeepEqual(row._id, _id) && row.serie === serie)?.keys?.flat() ?? [];
    };
    return [...new Set((await Promise.all(points.map(keysOf))).flat())];
  }

  /** The next reading asks the backend. Until it answers, and without a network, the rows stay. */
  expire(definitionId?: string): void {
    this.cache.expire(definitionId);
  }

  /** Completes the definition from its form. This is also necessary for kept rows, since the form decides how the chart looks. */
  prepare(definition: ChartDefinition): void {
    decodeChart(definition);
    const { kpiType, kpiFormValues } = definition;
    if (kpiType && kpiFormValues) getKpiClass(kpiType)?.getChartDefinition(kpiFormValues, definition);
  }

  private async ask(definition: ChartDefinition, request: DataRequest): Promise<KpiData> {
    if (isPhotoStrip(definition)) return this.getPhotos(definition, request.skip);
    if (definition.kpi || definition.kpiType) return this.getKpiData(definition, request);
    const isOfAnswers = definition.collectionName === 'missiondatas' && definition.missionfields;
    const answers = isOfAnswers && getKpiClass('MissionDatasKpi')?.getAggregate(definition as KpiFormValues);
    const plain = answers ? { ...answers, mapTransform: undefined } : plainAggregate(definition);
    return plain ? this.run(definition, plain, request) : [];
  }

  private async getPhotos({ kpiFormValues, missionfields }: ChartDefinition, skip = 0): Promise<KpiData> {
    const { selectedDescription, fields } = ((kpiFormValues?.['missionfields'] as typeof missionfields) ?? missionfields) || {};
    const range = kpiFormValues && getDates(kpiFormValues);
    const photos = this.dashboards.getPhotos(selectedDescription, fields, skip, kpiFormValues?.locationTags, range);
    return { ...(await firstValueFrom(photos)) };
  }

  private async getKpiData(definition: ChartDefinition, request: DataRequest): Promise<KpiData> {
    const { kpiType = '', kpiFormValues: values = {} } = definition;
    const type = getKpiClass(kpiType);
    if (!type) return [];
    if (type.isOfSemanticLayer) {
      const rows = await firstValueFrom(this.semanticLayer.getData(values));
      await this.texts.know(rows);
      return rows.map((row) => ({ ...row, _id: translateStoredText(row._id) }));
    }
    if (type.isRemote) {
      // The form is not complete yet.
      if (isEmptyValue(values['groups']) || isEmptyValue(values['plans'])) {
        return definition.showAs === 'micro' ? { value: '–' } : [];
      }
      const body = { type: kpiType, definition: values };
      const answer = await firstValueFrom(this.rq.post<KpiDataRow[]>({ url: 'kpis/getData', partialUrl: true, body }));
      const rows = succeeded<KpiDataRow[]>(answer);
      return type.getMapTransform?.(values)(rows, definition) ?? rows;
    }
    const aggregate = type.getAggregate(values, request.isPreviousYear);
    if (!aggregate) return [];
    const { pointPadding, numberPrecision } = values;
    Object.assign(definition, { ...(pointPadding && { pointPadding }), ...(numberPrecision && { numberPrecision }) });
    return this.run(definition, aggregate, request);
  }

  private async run(definition: ChartDefinition, aggregate: KpiAggregate, { withKeys }: DataRequest): Promise<KpiData> {
    const { collectionName, filters, aggregateOptions, mapTransform } = aggregate;
    // Single figures can be calculated from the ids of the records.
    const isWhole = withKeys || definition.showAs === 'micro';
    const stages = isWhole ? aggregateOptions : withoutKeys(aggregateOptions);
    const rows = (await this.getAggregateQuery(collectionName, filters, stages)).map(withFlatKeys);
    // The names in the rows are translated below and not again later, so their texts have to be here.
    await this.texts.know(rows, definition.kpiFormValues);
    return mapTransform ? mapTransform(rows, definition, this.broker) : rows;
  }

  private getAggregateQuery(collectionName: string, given: Filters, stages: PipelineStage[]): Promise<KpiDataRow[]> {
    // As a filter and not as a stage, it is tested once for all missions that are alike.
    const isCounted = collectionName === 'missiondatas' || stages.includes(COUNTED);
    const groups = given.length ? given : [[]];
    const filters = isCounted ? groups.map((group) => [...group, is('isUncounted', 'neq', true)]) : given;
    const aggregateOptions = stages.filter((stage) => stage !== COUNTED);
    return firstValueFrom(this.broker.aggregateQuery({ collectionName, filters, aggregateOptions }));
  }
}
