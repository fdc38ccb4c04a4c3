import type { PipelineStage } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import { dayOf, formatDate, isDateValue, parseDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import { type Filters, oneOf } from '@models/filters';
import { toggleArchiveCollectionName } from '@models/registry/collection-names';
import { isDateLikeField } from '@helpers/conditions/field-kinds';
import { firstValueFrom } from 'rxjs';
import type { ChartDefinition, DateGrouping, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { OTHERS } from '../../pipelines/categories';
import { missionFilters } from '../../pipelines/conditions';
import { startOfBucket } from '../../pipelines/date-buckets';
import { MOST_RECORDS, latest } from '../../pipelines/latest';
import { BaseKpi, nameOf } from '../base-kpi';
import { answerPath } from './asked';
import { dateFieldOf, inStates } from './states';

export const LEVELS = [1, 2, 3, 4, 5];

/** A mission as a row of the table. */
export interface MissionRow extends Record<string, unknown> {
  _id: string;
  status: string;
  validated?: string;
  answers?: Record<string, unknown>;
}
/** The data for the table: the missions, and the questions whose answers they contain. */
export interface MissionTable extends Record<string, unknown> {
  missions: MissionRow[];
  questions: FormField[];
  /** There are more missions than the table contains. */
  isCut: boolean;
}

/** Dates in the same bucket get the same text. The texts can be sorted by time. */
const PATTERNS: Record<DateGrouping, string> = {
  hour: 'YYYY-MM-DD HH:00',
  day: 'YYYY-MM-DD',
  week: 'YYYY-MM-DD',
  month: 'YYYY-MM',
  year: 'YYYY',
};

const bucketTextOf = (date: unknown, grouping: DateGrouping): string =>
  isDateValue(date) ? formatDate(startOfBucket(parseDate(date), grouping), PATTERNS[grouping]) : '';

/** A table of all missions, which users can group and count as they like. */
export class CampaignsPivotTableKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    values.showAs = definition.showAs = 'grid';
    Object.assign(definition, { collectionName: 'missions', groupByDate: false });
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    const isPoll = values.missionType === 'poll';
    const dateField = dateFieldOf(values);
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { dateField, isPreviousYear }),
      aggregateOptions: [
        { $match: { ...inStates(values), ...(isPoll ? {} : { locationRef: { $ne: null } }) } },
        ...latest('_ect', MOST_RECORDS),
        {
          $project: {
            title: 1,
            type: 1,
            address: 1,
            status: 1,
            validated: 1,
            validatedDate: 1,
            finishedDate: 1,
            _ect: 1,
            locationRef: 1,
            ownerRef: 1,
            ownerDisplayName: 1,
            creatorDisplayName: 1,
            extraScores: 1,
            score: '$score.value',
          },
        },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  static getMapTransform(values: KpiFormValues): KpiMapTransform {
    return async (rows, _definition, broker): Promise<MissionTable> => {
      const isCut = rows.length >= MOST_RECORDS;
      if (!broker) return { missions: rows.map((row) => missionRow(row, values)), questions: [], isCut };
      // Many missions have the same store or person, so these are read separately, and only once.
      const [stores, people] = await Promise.all([
        values.missionType === 'poll' ? undefined : namesBehind(rows, 'locationRef', STORES, broker),
        namesBehind(rows, 'ownerRef', PEOPLE, broker),
      ]);
      const missions = rows.flatMap((row) => {
        const store = stores?.get(row['locationRef']);
        // Leaves out missions of stores that were deleted for good, or that the user may not see.
        return stores && !store ? [] : missionRow({ ...row, ...store, ...people.get(row['ownerRef']) }, values);
      });
      return { missions, questions: await withAnswers(missions, values, broker), isCut };
    };
  }
}

interface Names {
  collectionName: string;
  aggregateOptions: PipelineStage[];
}
const STORES: Names = {
  collectionName: 'locations',
  aggregateOptions: [
    { $lookup: { from: 'locationtypes', localField: 'typeRef', foreignField: '_id', as: 'type' } },
    {
      $project: {
        locationId: '$clientid',
        locationTitle: '$title',
        locationTags: '$tags',
        locationType: { $arrayElemAt: ['$type.name', 0] },
      },
    },
  ],
};
const PEOPLE: Names = { collectionName: 'user', aggregateOptions: [{ $project: { owner: '$username' } }] };

/** Also of closed stores, and of people who have left. */
async function namesBehind(rows: readonly KpiDataRow[], ref: string, names: Names, broker: BrokerService) {
  const ids = [...new Set(rows.flatMap((row) => (row[ref] as string | null | undefined) ?? []))];
  const read = (collectionName: string) =>
    firstValueFrom(broker.aggregateQuery({ ...names, collectionName, filters: [[oneOf('_id', ids)]] }));
  const places = [names.collectionName, toggleArchiveCollectionName(names.collectionName)];
  const found = ids.length ? (await Promise.all(places.map(read))).flat() : [];
  return new Map(found.map(({ _id, ...named }) => [_id as unknown, named]));
}

function missionRow(row: KpiDataRow, values: KpiFormValues): MissionRow {
  const { validated, locationTags, value: _value, locationRef: _store, ownerRef: _owner, ...mission } = row;
  const { customDateGrouping: grouping, includeTags } = values;
  const isFinished = row['status'] === 'finished';
  const tags = (locationTags as string[] | undefined) ?? [];
  const status =
    { finished: 'finished', scheduled: 'scheduled', archived: 'pausedmission' }[String(row['status'])] ?? 'available';
  const levels = LEVELS.flatMap((level) => {
    const own = (values[`tagGroup${level}`] as { tags?: string[] } | null | undefined)?.tags;
    return own ? [[`tagGroup${level}`, tags.find((tag) => own.includes(tag)) ?? nameOf(OTHERS)]] : [];
  });
  const dated = (name: string) => ({ [name]: grouping ? bucketTextOf(row[name], grouping) : row[name] });
  return {
    ...(mission as Record<string, unknown>),
    _id: String(row._id),
    // Visits have no title of their own.
    title: row['title'] || (row['type'] === 'visit' ? translateKey('VISIT', { smart_count: 1 }) : undefined),
    status,
    originalFinishedDate: row['finishedDate'],
    ...dated('finishedDate'),
    ...dated('validatedDate'),
    ...dated('_ect'),
    // Open missions are not judged yet. They are shown without an owner, as people can leave missions that they have started.
    ...(isFinished
      ? { validated: validated === true ? 'validated' : validated === false ? 'rejected' : 'tobevalidated' }
      : { ownerDisplayName: undefined, owner: undefined }),
    ...(includeTags === true && { locationTags: tags }),
    ...(Object.fromEntries(levels) as object),
  };
}

/**
 * Adds the answers to each mission, and returns their questions. Only for chosen campaigns, as the questions of all
 * campaigns would be too many for a table.
 */
async function withAnswers(missions: MissionRow[], values: KpiFormValues, broker: BrokerService): Promise<FormField[]> {
  const { includeData, campaigns, campaignTags, customDateGrouping: grouping } = values;
  if (!includeData || !(campaigns?.length || campaignTags?.length)) return [];
  const chosen: Filters = [
    [
      ...(campaigns?.length
        ? [
            oneOf(
              '_id',
              campaigns.map(({ _id }) => _id),
            ),
          ]
        : []),
      ...(!campaigns?.length && campaignTags?.length ? [oneOf('tags', campaignTags)] : []),
    ],
  ];
  const found = broker.getAll<{ _id: string; slides?: FormSlide[] }>({
    collectionName: 'missiondescriptions',
    filters: chosen,
    fields: ['_id', 'slides', 'scoring'],
    limit: -1,
  });
  const { data: forms } = await firstValueFrom(found);
  const all = forms.flatMap(({ slides = [] }) => slides.flatMap(({ items }) => items));
  const questions = [...new Map(all.map((field) => [field.name, field])).values()].filter(
    ({ type }) => type !== FormFieldType.information,
  );
  if (!questions.length) return [];
  // For image recognition, the whole entry is read, as it contains what was recognised beside the answer.
  const partOf = (question: FormField): string =>
    question.isImageRecognition ? answerPath(question.name).replace(/\.value$/, '') : answerPath(question.name);
  const asked = questions.map((question, at) => [`a${at}`, `$${partOf(question)}`]);
  const answers = await firstValueFrom(
    broker.aggregateQuery({
      collectionName: 'missiondatas',
      filters: [
        [
          oneOf(
            'missiondescriptionRef',
            forms.map(({ _id }) => _id),
          ),
        ],
      ],
      aggregateOptions: [
        ...latest('_ect', MOST_RECORDS),
        { $project: { missionRef: 1, isUncounted: 1, ...Object.fromEntries(asked) } },
      ],
    }),
  );
  const byId = new Map(missions.map((mission) => [mission._id, mission]));
  for (const answer of answers as Record<string, unknown>[]) {
    const mission = byId.get(String(answer['missionRef']));
    const isDraft = answer['isUncounted'] === true && mission?.status !== 'finished';
    for (const [at, question] of mission && !isDraft ? questions.entries() : []) {
      const value = answer[`a${at}`];
      if (isEmptyValue(value) || !mission) continue;
      const date = question.type === FormFieldType.date ? dayOf(value) : value;
      const shown = grouping && isDateLikeField(question) ? bucketTextOf(date, grouping) : value;
      mission.answers = { ...mission.answers, [placeOf(question)]: question.isImageRecognition ? value : { value: shown } };
    }
  }
  return questions.map((question) => ({
    ...question,
    name: `answers.${placeOf(question)}.value`,
    // For several photos, the file has a column for each.
    ...(question.type === FormFieldType.photo && { forceExport: true }),
    ...(grouping && isDateLikeField(question) && { type: FormFieldType.text }),
  }));
}

/** The name of the question without dots, which would be taken for a path. */
const placeOf = ({ name }: FormField): string => name.replace(/\.value$/, '').replaceAll('.', '_');
