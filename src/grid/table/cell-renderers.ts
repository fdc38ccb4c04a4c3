/**
 * The texts in cells of special columns, which name these functions. Exports, groups and screen readers use these texts;
 * `cell-content.ts` draws more where a text is not enough.
 */
import { answerWords } from '@design-system/foundation/fields/answer-words';
import { groupTitles, roleTitles } from '@design-system/cards/entries/session-titles';
import { demandText } from '@design-system/cards/tags/batch-tags';
import { getWorkflowStatusTag } from '@design-system/cards/tags/mission-tags';
import type { EntityAction } from '@helpers/actions';
import { type DateInput, formatDate, formatDuration, isDateValue } from '@helpers/dates';
import { getDistance } from '@helpers/distance';
import { designSystemPipes, formatDistanceKm, formatMoney, formatNumber, labelled } from '@helpers/format';
import { compactList, getAtPath, isEmptyValue } from '@helpers/objects';
import { RECORD_STATES, type RecordState, stateTitle } from '@helpers/record-states';
import { storeNameOf } from '@helpers/sales-labels';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import type { TagElement } from '@design-system/widgets/render-tag';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';

/**
 * What a renderer is given, both for the text and for the drawing. `value` is what the column
 * reads from `record`; it can have any shape, so renderers check it before use. Outside a table
 * the record is an empty object.
 */
export interface Cell {
  value: GridItem;
  record: GridItem;
  field: FormField;
  /** Further settings of the column for the renderer. */
  params: {
    /**
     * A divisor, not a multiplier: `number` divides the value by it and rounds if it is above 1.
     */
    factor?: number;
    numberPrecision?: number;
    /**
     * Written by `number` in place of a value that is missing or is no finite number.
     */
    defaultValue?: number;
    /**
     * What `percentage` writes when it can't read a number; an empty text if not set.
     */
    noValue?: string;
    /**
     * Makes "%" the unit, unless `unit` is given as well.
     */
    isPercentage?: boolean;
    unit?: string;
    /**
     * Replaces the pattern that a date renderer would use by itself.
     */
    format?: string;
    symbol?: string;
    /** Always uses the currency `symbol`, instead of the reader's. */
    forceSymbol?: boolean;
    /**
     * An empty status then means that the mission is free to book, even if its workflow has a
     * step.
     */
    hasWorkflow?: boolean;
    icon?: string;
    color?: string;
    text?: string;
    /** The date is the one by which the work must be done. */
    isDue?: boolean;
    /** For cells with cards, lists or buttons. */
    entityType?: string;
    collectionName?: string;
    displayType?: string;
    customModel?: unknown;
    /** The value itself is the record to show. */
    useValue?: boolean;
    slides?: { items?: FormField[] }[];
    items?: EntityAction[];
  };
  /** The records of the same group, in their order. */
  siblings?: readonly GridItem[];
}
type TextOf = (cell: Cell) => string;

const plain: TextOf = ({ value, field }) => answerWords(field, value);
/**
 * Brings a single value and a list into the same form, so that the renderers below need only one
 * way through.
 */
const listOf = (value: unknown): GridItem[] => compactList([value].flat());
/**
 * Empty entries go before the joining, so they leave no doubled or trailing separators.
 */
const joined = (texts: unknown[], by = ', '): string => texts.filter((text) => !isEmptyValue(text)).join(by);
const nothing: TextOf = () => '';
/**
 * Makes a renderer for one pattern. Values that are no dates give an empty text instead of an
 * invalid date.
 */
const date =
  (pattern: string): TextOf =>
  ({ value, params }) =>
    isDateValue(value) ? formatDate(value as DateInput, params.format ?? pattern) : '';

/**
 * References may be loaded records or bare ids; both give the id.
 */
const idsOf = (value: unknown): string[] => listOf(value).map((entry) => entry?._id ?? entry);

function number({ value, params }: Cell): string {
  const { factor = 1, numberPrecision = 0, defaultValue, isPercentage, unit = isPercentage ? '%' : '' } = params;
  const withUnit = (text: string): string => (unit ? `${text} ${unit}` : text);
  // Emptiness is tested first because `Number` turns null and an empty text into 0, which would
  // show a missing value as a real zero.
  const read = isEmptyValue(value) ? NaN : Number(value);
  // A default comes first, even for text that is no number. Without one, a missing value stays
  // empty and such text is shown unchanged, without the unit.
  if (!Number.isFinite(read))
    return typeof defaultValue === 'number' ? withUnit(String(defaultValue)) : isEmptyValue(value) ? '' : String(value);
  // Large divisors give whole numbers: 1500 with a factor of 1000 becomes 2. A factor below 1
  // keeps its fraction, so `numberPrecision` still matters there.
  const divided = factor > 1 ? Math.round(read / factor) : read / factor;
  return withUnit(formatNumber(divided, numberPrecision));
}

/**
 * Unlike `number`, this never shows a text that can't be read as a number; `noValue` stands for
 * it. Scaling by `factor` is left to the pipe.
 */
function percentage({ value, params: { noValue = '', factor, numberPrecision } }: Cell): string {
  const read = isEmptyValue(value) ? NaN : Number(value);
  return Number.isNaN(read) ? noValue : String(designSystemPipes.percent.transform(read, numberPrecision, factor));
}

/** The distance between the store and the place where its mission was answered. */
function distance({ record }: Cell): string {
  // Both positions are pairs whose order is the reverse of what `getDistance` takes, hence index 1
  // before index 0 below.
  const [from, to] = [record?._geolocSave, getAtPath(record, 'location._geoloc')] as ([number, number] | undefined)[];
  if (from?.length !== 2 || to?.length !== 2) return '';
  return formatDistanceKm(getDistance(from[1], from[0], to[1], to[0]));
}

/** The change since the record before, in percent; 0 if the two can't be compared. */
export function changeOf({ record, field, siblings = [] }: Cell): number {
  // Found by identity, so `siblings` must hold the very same object, not a copy. Without siblings
  // the result is -1, which ends in 0 below.
  const at = siblings.indexOf(record);
  const [before, now] = [siblings[at - 1], record].map((one) => getAtPath(one, field.name));
  // The first row has nothing before it, and a previous 0 would mean a division by zero. From 80
  // to 100 the result is 25, from 100 to 80 it is -20.
  return at > 0 && typeof before === 'number' && typeof now === 'number' && before
    ? Math.round(((now - before) / before) * 100)
    : 0;
}

function delta(cell: Cell): string {
  const change = changeOf(cell);
  // Without a change the brackets are left out. 100 after 80 gets "(25%)" behind its value.
  return change ? `${plain(cell)} (${change}%)` : plain(cell);
}

const counted = (key: string, count: number): string => `${count} ${translateKey(key, { smart_count: count })}`;
/**
 * A missing list gives no text at all, while an empty one is still counted as 0.
 */
const taskCount = (key: string, tasks?: unknown[]): string => (tasks ? labelled(translateKey(key), tasks.length) : '');

function incentiveTotal({ record }: Cell): string {
  if (!record) return '-';
  const { type, unit, isUnitCurrency, totalKpis = 0, totalTargets = 0 } = record;
  const write = (total: number): string => {
    const whole = isUnitCurrency ? formatMoney(total) : formatNumber(total);
    // From 10,000 on, the pipe for numbers writes the total instead, for currencies too.
    const text = total >= 10_000 ? String(designSystemPipes.number.transform(total)) : whole;
    // A currency stands before each amount. Any other unit is added only once, after both totals.
    return isUnitCurrency && unit ? `${unit} ${text}` : text;
  };
  // A competition has no target to show, so only what was reached is written. Otherwise 120 of 200
  // with the unit "pcs" reads "120 / 200 pcs".
  const totals = type === 'competition' ? write(totalKpis) : `${write(totalKpis)} / ${write(totalTargets)}`;
  return isUnitCurrency || !unit ? totals : `${totals} ${unit}`;
}

const { mission: MISSION } = RECORD_STATES;
/**
 * The status "available" and a missing status share one state, so both get the same title and
 * colour.
 */
const STATES: Record<string, RecordState | undefined> = { ...MISSION, available: MISSION.undefined };
const VERDICTS: Record<string, RecordState | undefined> = RECORD_STATES.verdict;

/** The mission's own status goes before the step of its workflow. Missions that anybody can book have no status. */
export function missionStateOf({ value, field, params, record }: Cell): string | undefined {
  // An empty status counts as bookable in columns with a workflow, or where the field handles
  // undefined and no step is found. Otherwise the result is undefined, which sends the callers on
  // to the step.
  const isFree = isEmptyValue(value) && (params.hasWorkflow || (field.handleUndefined && !workflowStepOf(record)));
  return (isFree ? MISSION.undefined : isEmptyValue(value) ? undefined : STATES[String(value)])?.title;
}

/** Takes a mission, or the answers to one. */
export function workflowStepOf(record: GridItem): TagElement | undefined {
  const { mission, missiondescription } = record ?? {};
  // Answers keep the description beside the mission, so it is put back before the tag is asked
  // for. A mission without such a neighbour keeps its own description.
  const own = mission && { ...mission, description: missiondescription ?? mission.description };
  // The record is tried first as a mission itself; only if that gives no tag is the mission inside
  // it tried.
  return record && (getWorkflowStatusTag(record) ?? (own && getWorkflowStatusTag(own)));
}

function missionStatus(cell: Cell): string {
  const state = missionStateOf(cell);
  if (state) return translateKey(state);
  const { innerHTML: step } = workflowStepOf(cell.record) ?? {};
  // The step may be something other than a string, which can't serve as text; the raw status is
  // written then.
  return typeof step === 'string' ? words(step) : String(cell.value ?? '');
}

/** The score of a mission, in points or in percent, as its campaign has set. */
function missionScore(cell: Cell): string {
  const { isPercentage, displayTotal } = cell.record?.score ?? {};
  // Reuses `number` but overrides `isPercentage` from the score, so the column's own setting has
  // no effect here. A total of 100 counts as percent too.
  return number({ ...cell, params: { ...cell.params, isPercentage: isPercentage || displayTotal === 100 } });
}

/**
 * Archived wins over active and recurring. The results are keys of texts and of colours at once,
 * so a new one needs an entry in both places. The record must exist.
 */
export const campaignStateOf = ({ record }: Cell): 'ACTIVE' | 'PAUSEDCAMPAIGN' | 'DRAFT' => {
  if (record.archived) return 'PAUSEDCAMPAIGN';
  return record.active || record.recurring ? 'ACTIVE' : 'DRAFT';
};

/** Rows of charts may have the name of the verdict as their value. */
export function validationOf({ value, record }: Cell): string | undefined {
  const named = VERDICTS[String(value)];
  // Turns true, false and their written forms into a boolean. Anything else gives undefined, which
  // keeps "not judged yet" apart from false.
  const validated = [true, false].find((judged) => String(judged) === String(value));
  return named?.title ?? stateTitle('verdict', { status: record?.status, validated });
}

function uniqueKey({ record }: Cell): string {
  const { description, missiondescription, mission } = record ?? {};
  // The description of the record itself goes before that of its mission. Both halves are needed:
  // "AB" and "12" give "AB-12", one alone gives nothing.
  const prefix = description?.uniqueKeyPrefix ?? missiondescription?.uniqueKeyPrefix;
  const suffix = description?.uniqueKeySuffix ?? record?.uniqueKeySuffix ?? mission?.uniqueKeySuffix;
  return prefix && suffix ? `${prefix}-${suffix}` : '';
}

/**
 * For answers: the columns are kept in the description of the mission, the id of the current one
 * in the mission.
 */
export const boardColumnOf = ({ record }: Cell): { title?: string; color?: string } | undefined =>
  record?.missiondescription?.kanbanColumns?.find(({ _id }: { _id?: string }) => _id === record.mission?.kanbanColumnId);

export const documentsOf = ({ value, field }: Cell): { _downloadURL: string; _filename?: string }[] => {
  // A field of type "document" can carry its file in its own definition. That file is used only
  // when the record has no value.
  const own = field.type === 'document' ? (field as { document?: unknown }).document : undefined;
  return listOf(value ?? own).filter((file) => file?._downloadURL);
};

const range: TextOf = ({ record }) =>
  joined(
    [record?.startDate, record?.endDate].map((day) => isDateValue(day) && formatDate(day, 'L')),
    ' - ',
  );
/** Whoever has left the company is still known by the name in the record. */
const formerPerson = ({ record, field: { name } }: Cell): string =>
  record?.[name === 'user' ? 'userDisplayname' : `${name}DisplayName`] ?? '';
/**
 * `||` and not `??`, because joining nobody gives an empty text, and that is when the name kept in
 * the record is needed. For a field "owner" this is `ownerDisplayName`.
 */
const people: TextOf = (cell) =>
  joined(listOf(cell.value).map((user) => (typeof user === 'object' ? userDisplayName(user) : user))) || formerPerson(cell);
const translated: TextOf = ({ value }) => joined(listOf(value).map((text) => translateKey(String(text).toUpperCase())));
const titled: TextOf = ({ value }) =>
  joined(listOf(value).map((entry) => (typeof entry === 'object' ? (entry.title ?? entry.address ?? entry.name) : entry)));
const addresses: TextOf = ({ value }) =>
  joined(
    listOf(value).map((file) => file?._downloadURL ?? file),
    ',',
  );
/**
 * The number may be wrapped in an object: both 62.4 and `{ value: 62.4 }` give "62 %".
 */
const progress: TextOf = ({ value }) =>
  isEmptyValue(value?.value ?? value) ? '' : `${Math.round(Number(value?.value ?? value))} %`;

/**
 * Looked up by the name in the column definition; a name without an entry gets `plain`. Those with
 * `nothing` are listed so that their cards, lists or buttons don't end up as text in an export.
 */
const TEXTS: Record<string, TextOf | undefined> = {
  // The line breaks matter: `lines` in `cell-content.ts` draws its tooltip only for texts that
  // contain one.
  aclRoleRenderer: ({ value }) => roleTitles(idsOf(value)).join('\n'),
  groupRenderer: ({ value }) => groupTitles(idsOf(value)).join('\n'),
  tagsRenderer: ({ value }) => joined(listOf(value).map((tag) => translateStoredText(tag?.tag ?? tag))),
  truncateRenderer: plain,
  // Keys of texts stay keys.
  keyRenderer: ({ value }) => value ?? '',
  actionsRenderer: nothing,
  buttonRenderer: nothing,
  chartRenderer: nothing,
  missionResultsRenderer: nothing,
  // Chooses between value and record as `entityCell` does, so the text names what the card shows.
  // Records without a title are named like people.
  entityRenderer: ({ value, record, params }) => {
    const shown = params.useValue ? value : record;
    return translateStoredText(shown?.title ?? '') || userDisplayName(shown);
  },
  numberRenderer: number,
  percentageRenderer: percentage,
  distanceRenderer: distance,
  deltaRenderer: delta,
  dateRenderer: date('L'),
  dateTimeRenderer: date('L LT'),
  timeRenderer: date('LT'),
  dateRangeRenderer: range,
  incentiveDateRangeRenderer: range,
  personRenderer: ({ record }) => userDisplayName(record),
  userRenderer: people,
  usersRenderer: people,
  translateRenderer: translated,
  keyTranslateRenderer: translated,
  storeRenderer: plain,
  addressRenderer: titled,
  locationRenderer: titled,
  catalogRenderer: ({ value }) => answerWords({ type: 'catalog' }, value),
  courseStatusRenderer: translated,
  multiphotoRenderer: addresses,
  imageRenderer: addresses,
  photoRenderer: addresses,
  videoRenderer: addresses,
  progressRenderer: progress,
  validationProgressRenderer: progress,
  conformityProgressRenderer: progress,
  conformityRelativeProgressRenderer: progress,
  progressbarRenderer: progress,
  incentiveTotalRenderer: incentiveTotal,
  missionStatusRenderer: missionStatus,
  missionScoreRenderer: missionScore,
  missionUniqueKeyRenderer: uniqueKey,
  // Whoever may not read the store still reads where the mission is.
  missionStoreRenderer: (cell) => plain(cell) || (cell.record?.address ?? ''),
  recordStateRenderer: ({ record, field: { states } }) => translateKey((states && stateTitle(states, record)) ?? ''),
  campaignStateRenderer: (cell) => translateKey(campaignStateOf(cell)),
  missionValidationRenderer: (cell) => {
    const state = validationOf(cell);
    return state ? translateKey(state) : '';
  },
  boardRenderer: (cell) => translateStoredText(boardColumnOf(cell)?.title ?? ''),
  // Writes the addresses of the same files that the cell links to by name.
  documentRenderer: (cell) =>
    joined(
      documentsOf(cell).map(({ _downloadURL }) => _downloadURL),
      ',',
    ),
  // With `forceSymbol` the symbol follows the number, as in "12 €". Otherwise the pipe decides how
  // the amount is written.
  currencyRenderer: ({ value, params: { symbol, forceSymbol } }) =>
    isEmptyValue(value)
      ? ''
      : forceSymbol
        ? `${formatNumber(Number(value))} ${symbol}`
        : String(designSystemPipes.currency.transform(value, false, symbol)),
  salesAIQuantityRenderer: ({ value }) => demandText(value),
  salesAIRuleRenderer: ({ value, record }) => joined([value, storeNameOf(record?.underperforming_store)]),
  salesAIStoreRenderer: ({ value }) => storeNameOf(value ?? ''),
  durationRenderer: ({ value }) => (isEmptyValue(value) ? '' : formatDuration(Number(value))),
  timerRenderer: ({ value }) => (isEmptyValue(value) ? '' : formatDuration(Number(value), false)),
  jsonRenderer: ({ value }) => (isEmptyValue(value) ? '' : JSON.stringify(value)),
  // One line for each list that exists, so only a value with both gets a line break.
  checklistRenderer: ({ value }) =>
    joined([taskCount('NEXTACTIONS', value?.currentTasks), taskCount('PREVIOUSACTIONS', value?.previousTasks)], '\n'),
  courseRenderer: ({ record }) => translateStoredText(record?.courseName ?? ''),
  // Wrong answers are not stored but worked out: 10 questions with a score of 7 give 3 incorrect
  // and 7 correct.
  battleAnswersRenderer: ({ record: { score = 0, questions = 0 } = {} }) =>
    `${counted('INCORRECT', questions - score)}, ${counted('CORRECT', score)}`,
  // A list is counted, whereas a number that was counted before is taken as it is.
  incentiveParticipantsRenderer: ({ value }) => String(Array.isArray(value) ? value.length : (value ?? '')),
};

/** Without a special renderer, the text depends on the type of the field. */
export const getGridCellRenderer = (name?: string): TextOf => TEXTS[name ?? ''] ?? plain;
