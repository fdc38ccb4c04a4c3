/** The table of missions: its columns, and the figures that they show for a group. */
import { FormFieldType } from '@helpers/field-types';
import type { ColumnDefinition, FormField } from '@models/form-field';
import type { ChartDefinition, KpiData } from '../kpi-type';
import { percentOf } from '../types/base-kpi';
import { LEVELS, type MissionRow, type MissionTable } from '../types/answers/mission-table';
import type { TableConfig, TableRow } from './table';

const { text, number, datetime, tags } = FormFieldType;

/**
 * Arrays of rows are ruled out first, so the `missions` property is looked for only in a single
 * result.
 */
export const isMissionTable = (data: KpiData): data is MissionTable => !Array.isArray(data) && 'missions' in data;

/**
 * Returns a function for `ofGroup` that counts the records passing `whole` and, among these, the
 * ones that also pass `part`. Without a second argument, every record belongs to the whole. With 3
 * validated, 1 rejected and 6 unjudged missions, `conformity` compares 3 with 4 and gives 75, as
 * the unjudged ones are left out.
 */
const shareOf =
  (part: (row: MissionRow) => boolean, whole: (row: MissionRow) => boolean = () => true) =>
  (records: readonly object[]): number | undefined => {
    let [all, some] = [0, 0];
    for (const row of records as readonly MissionRow[]) {
      // `part` is asked only of rows within the whole, so the share cannot exceed 100. A mission
      // that is judged but not finished therefore does not count in the validation progress.
      if (!whole(row)) continue;
      all++;
      if (part(row)) some++;
    }
    // A group without any row in the whole gets no figure, which keeps "nothing to measure" apart
    // from a real 0 and avoids a division by zero.
    return all ? Math.round(percentOf(some, all)) : undefined;
  };

const isFinished = ({ status }: MissionRow): boolean => status === 'finished';
const isValidated = ({ validated }: MissionRow): boolean => validated === 'validated';
/**
 * Both verdicts count as judged. This is the whole for the conformity, but the part for the
 * validation progress, so a mission awaiting its verdict lowers only the latter.
 */
const isJudged = ({ validated }: MissionRow): boolean => validated === 'validated' || validated === 'rejected';
const conformity = shareOf(isValidated, isJudged);
const progress = shareOf(isFinished);

/**
 * `more` is spread last and replaces entire properties instead of merging them. That is how the
 * count column, with its empty `cellRendererParams`, loses the percent display that the other
 * figures have.
 */
const figure = (name: string, title: string, ofGroup: ColumnDefinition['ofGroup'], more: ColumnDefinition = {}): FormField => ({
  name,
  title,
  type: number,
  readonly: true,
  suppressExport: true,
  columnDefinition: { width: 96, ofGroup, cellRendererParams: { isPercentage: true }, ...more },
});
/**
 * Columns start hidden, and only a `hide: false` in `more` shows them. Giving just a width, as for
 * the status, leaves the column hidden.
 */
const column = (name: string, title: string, type = text, more: ColumnDefinition = {}): FormField => ({
  name,
  title,
  type,
  readonly: true,
  columnDefinition: { hide: true, ...more },
});
const shown = { hide: false };

/**
 * The order here is the order of the fields. The relative conformity multiplies two rounded
 * shares: a conformity of 75 and a progress of 50 give 37.5, shown as 38. A missing share is read
 * as 0 there, so this column has a number even where the conformity itself is empty.
 */
const COLUMNS: FormField[] = [
  column('title', 'MISSION', text, { hide: false, minWidth: 170 }),
  figure('count', 'MISSIONS', (records) => records.length, { opensGroup: true, cellRendererParams: {}, width: 90 }),
  figure('progress', 'PROGRESSPERCENT', progress),
  figure('validationprogress', 'VALIDATIONPROGRESSPERCENT', shareOf(isJudged, isFinished), { hide: true }),
  figure('conformityprogress', 'CONFORMITYPERCENT', conformity),
  figure(
    'conformityrelativeprogress',
    'CONFORMITYRELATIVEPERCENT',
    (records) => Math.round(((conformity(records) ?? 0) * (progress(records) ?? 0)) / 100),
    { hide: true },
  ),
  column('status', 'STATUS', text, { width: 130, cellRenderer: 'keyTranslateRenderer' }),
  column('validated', 'VALIDATED', text, { width: 130, cellRenderer: 'keyTranslateRenderer' }),
  column('address', 'ADDRESS'),
  column('locationType', 'LOCATIONTYPE'),
  column('score', 'SCORE', number, { hide: false, width: 96, cellRendererParams: { numberPrecision: 0 } }),
  column('finishedDate', 'FINISHEDDATE', datetime, shown),
  column('owner', 'USERNAME'),
  column('_id', '_ID'),
  ...[column('locationTitle', 'STORE'), column('locationId', 'CLIENTID'), column('ownerDisplayName', 'OWNER')],
  ...[column('creatorDisplayName', 'CREATOR'), column('validatedDate', 'VALIDATEDDATE', datetime)],
  column('_ect', 'CREATIONDATE', datetime),
];

export function getMissionTable(
  { kpiFormValues: values = {} }: ChartDefinition,
  { missions, questions }: MissionTable,
): TableConfig {
  const isBucketed = Boolean(values.customDateGrouping);
  // The levels keep the order of `LEVELS`, which also becomes the order of the columns and of the
  // groups below.
  const levels = LEVELS.filter((level) => (values[`tagGroup${level}`] as { tags?: string[] } | undefined)?.tags);
  // Missions can have different extra scores, so their names are united: one mission with A and
  // another with A and B give the columns A and B, in the order of first appearance. Missions
  // without extra scores add nothing.
  const scores = new Set(missions.flatMap(({ extraScores }) => Object.keys((extraScores ?? {}) as object)));
  const fields = [
    ...COLUMNS,
    ...(values['includeTags'] === true ? [column('locationTags', 'LOCATIONTAGS', tags)] : []),
    ...levels.map((level) => {
      // The filter above has proved that this entry exists, so only its title can be absent. An
      // empty title is replaced as well.
      const { title } = values[`tagGroup${level}`] as { title?: string };
      return column(`tagGroup${level}`, title || `LEVEL${level}`);
    }),
    ...[...scores].map((title) => ({ ...column(`extraScores.${title}.value`, title, number) })),
    ...questions.map((question) => ({ ...question, columnDefinition: { ...question.columnDefinition, hide: true } })),
  ];
  // Fields are copied when their type changes. `COLUMNS` is shared by all calls, so changing a
  // field in place would leave its dates as texts in later tables without periods. The change also
  // reaches questions with a date and time.
  return {
    // Dates that were grouped into periods are texts.
    fields: fields.map((field) => (isBucketed && field.type === datetime ? { ...field, type: text } : field)),
    items: missions as unknown as TableRow[],
    groups: {
      // If no levels were chosen, missions are grouped by store. Polls have no stores.
      groups: levels.length || values.missionType === 'poll' ? levels.map((level) => `tagGroup${level}`) : ['locationTitle'],
      figures: { score: 'avg', status: 'countValues', validated: 'countValues' },
    },
  };
}
