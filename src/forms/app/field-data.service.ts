/** Loads the options of pickers for the whole client: for pages, dialogs, cells of lists, and filters. */
import { Injectable, inject } from '@angular/core';
import { inBoth, mergeQueryBuilderFilters } from '@core/data/advanced-filters';
import type { SortModel } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { withOwnFilters } from '@core/data/entity-query';
import { DataHelperService } from '@core/data/data-helper.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { LogService } from '@core/services/log.service';
import { TenantTexts } from '@core/services/tenant-texts';
import { SessionService } from '@core/session/session.service';
import { resolveDatasetFilters } from '@helpers/conditions/placeholders';
import { FormFieldType } from '@helpers/field-types';
import { isAppOffline } from '@helpers/host-bridge';
import { getAtPath } from '@helpers/objects';
import { catalogIdOf } from '@forms/engine/field-elements';
import type { FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import type { ZuxFormAutocomplete } from '@forms/picking/zux-form-autocomplete';
import type { FetchDetail } from '@forms/picking/zux-form-autocomplete-dialog';
import { type Filters, type FormField, ModelRegistry } from '@models';
import { is, oneOf } from '@models/filters';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { firstValueFrom } from 'rxjs';
import { type CustomDataRequest, answerCustomData } from './custom-data';

/** The detail of the event with which a form asks for a page of options for one of its pickers. */
export interface FieldRequest extends Partial<FetchDetail> {
  field: FormQuestion;
  form: ZuxFormDynamic;
}

/** An input whose options can be filtered, with the fields for the filters. */
interface Narrowed {
  model?: { id: string; fields: FormField[] };
}

interface Candidates {
  data: unknown[];
  count?: number;
}

const PAGE_SIZE = 20;
/** The collection whose records a type of field always offers. */
const COLLECTIONS: Partial<Record<FormFieldType, string>> = {
  [FormFieldType.user]: 'user',
  [FormFieldType.location]: 'locations',
  [FormFieldType.address]: 'googlemaps',
  [FormFieldType.catalog]: 'products',
  [FormFieldType.productssales]: 'products',
  [FormFieldType.missionfield]: 'missiondescriptions',
  [FormFieldType.datasetfield]: 'custommodels',
};

@Injectable({ providedIn: 'root' })
export class FieldDataService {
  private readonly broker = inject(BrokerService);
  private readonly datasets = inject(CustomModelsService);
  private readonly dataHelper = inject(DataHelperService);
  private readonly log = inject(LogService);
  private readonly session = inject(SessionService);
  private readonly texts = inject(TenantTexts);
  /** The latest request of each input. Answers to earlier requests are dropped. */
  private readonly latest = new WeakMap<object, FieldRequest>();

  /** Loads a page of options and gives it to the picker, after the options that it has already. */
  async fetchFieldData(request: FieldRequest): Promise<void> {
    const { field, form, appendData, tmpValues = [] } = request;
    const input = form.getFieldByCode(field.name) as (Partial<ZuxFormAutocomplete> & Narrowed) | undefined;
    if (!input?.updateValues) return;
    this.latest.set(input, request);
    if (field.showAdvancedQueryBuilder && field.collectionName)
      input.model ??= { id: field.collectionName, fields: ModelRegistry.getFilterableFields(field.collectionName) };
    const known = appendData ? tmpValues : [];
    try {
      // Load the chosen records separately, so that their names are shown even if the options cannot be loaded. A search that
      // has begun meanwhile brings other options, but not these names.
      const naming = this.loadChosen(request).then((chosen) => {
        if (chosen.length) input.idOnlyInitialSelection = chosen;
      });
      const [{ data, count }] = await Promise.all([this.load(request), naming]);
      if (this.latest.get(input) === request) await input.updateValues([...known, ...data], false, count);
    } catch (error) {
      this.log.error(`The choices of "${field.name}" cannot be loaded.`, error);
      if (this.latest.get(input) === request) await input.failLoading?.();
    }
  }

  /** Gives a field what it needs beside options, or uploads the files that were chosen for it. */
  fetchCustomFieldData(request: CustomDataRequest): Promise<void> {
    return request.files ? this.store(request) : answerCustomData(request, this.datasets);
  }

  /** Uploads files that the user has chosen on his computer, for the field that asked for them. */
  private async store({ field, form, files }: CustomDataRequest): Promise<void> {
    const groups = this.broker.getCurrentGroups();
    // Icons and covers, which accept pictures alone, are offered to others, too.
    const origin = field.accept ? undefined : 'attachment';
    try {
      const stored = await Promise.all(
        [files]
          .flat()
          .map((file) => (file instanceof File ? firstValueFrom(this.broker.createFile(origin, file, groups)) : file)),
      );
      await form.setFieldCustomData(field, { file: field.multiple ? stored : stored[0] });
    } catch (error) {
      this.log.error('A file could not be uploaded.', error);
      await (form.getFieldByCode(field.name) as Partial<ZuxFormAutocomplete> | undefined)?.insertValue?.(null, error);
    }
  }

  /** Answers the value of a field that is looked up elsewhere: an attribute of the newest record that meets the field's condition. */
  async lookUp({ field, data }: { field: FormField; data?: { missionRef?: string } }): Promise<unknown> {
    const remote = field.computationRemoteField;
    if (!remote || typeof remote === 'string') return undefined;
    const { selectedDescription: source, fields } = remote;
    const [wanted] = fields ?? [];
    // Without a proper id the query would find answers to any campaign.
    if (typeof source?._id !== 'string' || !source._id || !wanted) return undefined;
    const dataset = ModelRegistry.getModelByCollectionName(source.name);
    const isDataset = Boolean(dataset?.isCustom);
    const own = (field.computationWhere ?? {}) as Record<string, unknown>;
    const customFilter = isDataset ? own : { and: [own, { missiondescriptionRef: source._id }] };
    const collectionName = (isDataset && dataset?.collectionName) || 'missiondatas';
    // Managers correct and validate older answers, too, and forgotten drafts have no status.
    const isOfMissions = collectionName === 'missiondatas';
    const sorts = isOfMissions ? [{ colId: 'date', sort: 'desc' as const }] : this.broker.getDefaultSorts();
    const isOther = data?.missionRef ? [is('missionRef', 'neq', data.missionRef)] : [];
    const filters = isOfMissions ? [[is('status', 'exists', true), is('isUncounted', 'neq', true), ...isOther]] : undefined;
    // Fails without a network if the device lacks the records: "none" would empty an answer that was looked up before.
    const asked = { collectionName, customFilter, filters, fields: ['*'], sorts, limit: 1 };
    const [record] = await firstValueFrom(this.broker.getAll({ ...asked, noCount: true }));
    const answer = getAtPath(record, isDataset ? wanted.name : `${wanted.name}.value`);
    // The form puts the words of a translated choice in.
    await this.texts.know(answer);
    return answer;
  }

  private async load(request: FieldRequest): Promise<Candidates> {
    const { field, form, search, currentPage = 0, pageSize = PAGE_SIZE, tags, sortsAndFilters: chosen } = request;
    const collectionName = collectionOf(field);
    if (!collectionName) return { data: [], count: 0 };
    const range = { skip: currentPage * pageSize, limit: pageSize };
    if (collectionName === 'icons') return { data: await this.broker.getAllIcons(search, range.skip, range.limit) };
    const catalogRef = catalogIdOf((field as { catalog?: unknown }).catalog);
    const ofCatalog = { field: 'catalogRef', operator: { _id: 'eq' }, value: catalogRef };
    const filters = field.filters ?? (catalogRef ? [[ofCatalog]] : []);
    if (field.tag || field.type === FormFieldType.tags) {
      const { data } = await firstValueFrom(this.broker.getAllTags({ collectionName, search, filters, ...range }));
      return { data: data.map(({ tag }) => tag) };
    }
    const narrowed = resolveDatasetFilters(form.slides, field, form.currentData, form.suffix, form.session) as
      SortsAndFilters | undefined;
    const ofTags = tags?.length ? { customFilter: { tags: { inq: tags } } } : {};
    const query = {
      ...range,
      ...ofTags,
      collectionName,
      search,
      // Only whole ones: the short form belongs to filters.
      ...(field.subQuery && 'where' in field.subQuery && { subQuery: field.subQuery }),
      filters: this.dataHelper.mergeAdvancedFilters(
        filters,
        [...(narrowed?.filters ?? []), ...(chosen?.filters ?? [])],
        collectionName,
      ),
      queryBuilderFilters: inBoth(segmentsOf(narrowed), segmentsOf(chosen)),
      sorts: this.dataHelper.mergeAdvancedSorts(field.sortModel as SortModel | undefined, chosen?.sorts ?? narrowed?.sorts),
      fields: field.queryFields,
      orNone: !!field.sessionValues,
    };
    // In filters, "my store" means the store to which the form belongs.
    const answer = await firstValueFrom(this.broker.getAll(form.session ? withOwnFilters(query, form.session) : query));
    if (answer.problem) throw new Error(answer.problem);
    const data: unknown[] = field.mapTransform ? [field.mapTransform(answer.data)].flat() : answer.data;
    const isFirst = !search && !currentPage;
    return { ...answer, data: isFirst && Array.isArray(field.sessionValues) ? [...field.sessionValues, ...data] : data };
  }

  /** Loads the records whose ids are the field's answer, as they may not be on the first page of options. */
  private async loadChosen({ field, form, currentPage, search }: FieldRequest): Promise<unknown[]> {
    const { idOnly, idAttributeName = '_id', tag } = field;
    const collectionName = collectionOf(field);
    const ids = [form.answers.valueOf(field)].flat().filter((id) => typeof id === 'string' && id);
    if (!idOnly || tag || search || currentPage || !ids.length || !collectionName || collectionName === 'icons') return [];
    // The session knows all groups, even without a network.
    if (collectionName === 'groups' && isAppOffline()) return this.session.allGroups.filter(({ _id }) => ids.includes(_id));
    const filters = [[oneOf(idAttributeName, ids)]];
    return firstValueFrom(this.broker.getAll({ collectionName, filters, limit: ids.length, noCount: true, orNone: true }));
  }
}

const segmentsOf = (narrowed?: SortsAndFilters | null): Filters =>
  mergeQueryBuilderFilters(narrowed?.advancedFilters, narrowed?.advandedFiltersOperators);

function collectionOf({ collectionName, type, customModel }: FormQuestion & { customModel?: { name?: string } }): string {
  const name = collectionName ?? (type && COLLECTIONS[type]) ?? customModel?.name;
  return (name && (ModelRegistry.getModelByCollectionName(name)?.collectionName ?? name)) || '';
}
