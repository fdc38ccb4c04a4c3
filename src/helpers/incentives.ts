/** Who has reached what in a challenge, and the texts for it on cards and lists. */
import { type DateInput, parseDate } from './dates';
import { designSystemPipes, formatMoney, formatNumber, roundTo } from './format';
import {
  type IncentiveParticipant,
  IncentiveParticipantType,
  IncentiveStatus,
  type IncentiveTarget,
  IncentiveType,
  incentiveStatusColors,
} from './incentive-types';
import { incentiveStatus } from './incentive-status';
import { translateKey } from './texts';

interface IncentiveProduct {
  productRef?: string;
  product?: { _id?: string } | null;
}

/** The part of a challenge that these functions read. */
export interface RankedIncentive {
  type?: string;
  partType?: string;
  status?: string | null;
  startDate?: DateInput | null;
  endDate?: DateInput | null;
  participants?: IncentiveParticipant[] | null;
  targets?: IncentiveTarget[] | null;
  /** How many participants win a competition. */
  winners?: number;
  unit?: string;
  isUnitCurrency?: boolean;
  products?: IncentiveProduct[] | null;
}

export interface ParticipantResult {
  participant?: Record<string, unknown> | null;
  progress: number;
  /** In a competition the progress, otherwise its share of the milestone. */
  result: number;
  /** The highest milestone of the participant's target. */
  milestone?: number;
  unit: { isCurrency?: boolean; value?: string };
  readonly textResult: string;
  /** Begins at 1; participants with the same result share a place. */
  position: number;
  isWinner: boolean;
}

type Results = Map<string, ParticipantResult>;
/** Results are remembered for each challenge: a changed one is a new object. */
const known = new WeakMap<RankedIncentive, Results>();

/** The results of all participants, by their `participantRef`. */
export function incentiveResults(incentive: RankedIncentive): Results {
  const cached = known.get(incentive);
  if (cached) return cached;
  const results: Results = new Map();
  if (!incentive.participants?.length) return results;
  const milestones = new Map(incentive.targets?.map((target) => [target.id, targetMaxMilestone(target)]));
  const unit = { isCurrency: incentive.isUnitCurrency, value: incentive.unit };
  for (const entry of incentive.participants) {
    const participant = results.get(entry.participantRef)?.participant ?? entry.participant;
    results.set(entry.participantRef, resultOf(incentive, entry, milestones, { participant, unit }));
  }
  rank([...results.values()], incentive);
  known.set(incentive, results);
  return results;
}

function resultOf(
  { type = '', targets }: RankedIncentive,
  { sum, target }: IncentiveParticipant,
  milestones: Map<string, number>,
  { participant, unit }: Pick<ParticipantResult, 'participant' | 'unit'>,
): ParticipantResult {
  const aimsAtTarget = type === IncentiveType.milestones && Boolean(targets);
  const milestone = (aimsAtTarget && milestones.get(target ?? '')) || undefined;
  const progress = aimsAtTarget && !milestone ? 0 : sum || 0;
  return new Ranked(type, participant, unit, progress, milestone);
}

/** Makes its texts only when they are read: of thousands of participants only a few are seen. */
class Ranked implements ParticipantResult {
  readonly result: number;
  position = 0;
  isWinner = false;

  constructor(
    private readonly type: string,
    readonly participant: ParticipantResult['participant'],
    readonly unit: ParticipantResult['unit'],
    readonly progress: number,
    readonly milestone?: number,
  ) {
    this.result = milestone ? progress / milestone : progress;
  }

  get textResult(): string {
    const { type, result, unit } = this;
    if (type === IncentiveType.milestones) return `${Math.round(100 * result)}%`;
    if (type !== IncentiveType.competition) return String(result || '');
    return formatIncentiveValue(result, unit.value, unit.isCurrency, false);
  }
}

/** The first participants win a competition, and so does everybody level with the last of them, but nobody who has sold nothing. A milestone is won by reaching it. */
function rank(results: ParticipantResult[], { type, winners = 0 }: RankedIncentive): void {
  results.sort((a, b) => b.result - a.result);
  const lastWinning = winners > 0 ? results[Math.min(winners, results.length) - 1].result : Infinity;
  let position = 0;
  let previous: number | undefined;
  for (const entry of results) {
    if (entry.result !== previous) position++;
    previous = entry.result;
    entry.position = position;
    if (type === IncentiveType.competition) entry.isWinner = entry.result > 0 && entry.result >= lastWinning;
    else entry.isWinner = type === IncentiveType.milestones && entry.result >= 1;
  }
}

export const targetMaxMilestone = (target: IncentiveTarget | null | undefined): number =>
  (target?.milestones ?? []).reduce((highest, { value }) => Math.max(highest, value), 0);

/** What all participants together should sell. */
export function incentiveTotalTarget({ targets, participants }: RankedIncentive): number {
  const aiming = new Map<string, number>();
  for (const { target } of participants ?? []) if (target) aiming.set(target, (aiming.get(target) ?? 0) + 1);
  return (targets ?? []).reduce((total, target) => total + targetMaxMilestone(target) * (aiming.get(target.id) ?? 0), 0);
}

export const incentiveParticipantsSum = ({ participants }: RankedIncentive): number =>
  (participants ?? []).reduce((total, { sum }) => total + (sum || 0), 0);

/** The average progress of participants towards their milestones, as a fraction of 1; NaN for a competition. */
export function averageMilestoneResult(incentive: RankedIncentive): number {
  if (incentive.type !== IncentiveType.milestones) return NaN;
  const aiming = [...incentiveResults(incentive).values()].filter(({ milestone }) => milestone);
  return aiming.length ? aiming.reduce((total, { result }) => total + result, 0) / aiming.length : 0;
}

export function incentiveStatusTag(incentive: RankedIncentive): { text?: string; color?: string } {
  const status = incentiveStatus(incentive);
  if (!status) return {};
  return { text: status.toUpperCase(), color: incentiveStatusColors[status as IncentiveStatus] ?? 'stable' };
}

/** Numbers below this are written out. */
const ABBREVIATED = 950;

/** "€ 1.5 K", "12 pairs". */
export function formatIncentiveValue(
  value: number | null | undefined,
  unit?: string | null,
  isCurrency = false,
  abbreviate = true,
): string {
  const amount = value || 0;
  const whole = isCurrency ? formatMoney : (count: number): string => formatNumber(roundTo(count, 2));
  const number = abbreviate && Math.abs(amount) >= ABBREVIATED ? designSystemPipes.number.transform(amount) : whole(amount);
  return (isCurrency ? [unit, number] : [number, unit]).join(' ').trim();
}

/** "75/100 pairs", or without a milestone "75 pairs". */
export function participantProgressText(result: ParticipantResult | null | undefined, abbreviate = true): string {
  if (!result) return '';
  const { milestone, unit } = result;
  const progress = roundTo(result.progress, 2);
  const format = (value: number): string => formatIncentiveValue(value, unit.value, unit.isCurrency, abbreviate);
  if (!milestone) return format(progress);
  return unit.isCurrency ? `${format(progress)}/${format(milestone)}` : `${progress}/${milestone} ${unit.value ?? ''}`.trim();
}

const SUFFIXES: Partial<Record<number, string>> = { 1: 'STSUFFIX', 2: 'NDSUFFIX', 3: 'RDSUFFIX' };

/** "22nd place". */
export function ordinalLabel({ position }: Pick<ParticipantResult, 'position'>): string {
  if (!position) return '';
  const isTeen = position % 100 >= 11 && position % 100 <= 13;
  const suffix = translateKey((!isTeen && SUFFIXES[position % 10]) || 'THSUFFIX', { smart_count: position });
  return `${position}${suffix} ${translateKey('PLACELABEL')}`;
}

/** The entry of the user, or of the first of his groups that takes part. */
export function findIncentiveParticipant(
  { partType, participants }: RankedIncentive,
  userId: string | null | undefined,
  groupIds: readonly string[] = [],
): IncentiveParticipant | undefined {
  if (partType === IncentiveParticipantType.individual) {
    return participants?.find(({ participantRef }) => participantRef === userId);
  }
  if (partType !== IncentiveParticipantType.teams) return undefined;
  return participants?.find(({ participantRef }) => groupIds.includes(participantRef));
}

export function participantResult(
  incentive: RankedIncentive,
  userId: string | null | undefined,
  groupIds?: readonly string[],
): ParticipantResult | undefined {
  const participant = findIncentiveParticipant(incentive, userId, groupIds);
  return participant && incentiveResults(incentive).get(participant.participantRef);
}

export const weightedAmountTotal = (entries: readonly { amount: number; weight: number }[] | null | undefined): number =>
  (entries ?? []).reduce((total, { amount, weight }) => total + amount * weight, 0);

/** A copy that can be saved: without the attached records of products, people and groups. */
export function stripIncentiveRelations<T extends RankedIncentive>(incentive: T): T {
  const { products, participants } = incentive;
  return {
    ...incentive,
    ...(products?.length && { products: products.map(({ product: _product, ...entry }) => entry) }),
    ...(participants?.length && { participants: participants.map(({ participant: _participant, ...entry }) => entry) }),
  };
}

interface ProductSales {
  productRef: string;
  count?: number;
  weight?: number;
  price?: number;
  value?: number;
}

export interface IncentiveKpiPeriod {
  startDate?: DateInput | null;
  endDate?: DateInput | null;
  value?: number;
  products?: ProductSales[];
}

export interface ShownKpiPeriod {
  startDate: Date;
  endDate: Date;
  value: number;
  products: (ProductSales & { product?: IncentiveProduct['product'] })[];
}

const isGiven = (value: unknown): boolean => value !== null && value !== undefined;

/** The periods in which something was sold, with the records of the products that were sold. */
export function incentiveKpiPeriods(
  { products = [] }: RankedIncentive,
  periods: readonly IncentiveKpiPeriod[] | null | undefined,
): ShownKpiPeriod[] {
  const records = new Map(products?.map(({ product }) => [product?._id, product]));
  return (periods ?? []).flatMap(({ startDate, endDate, value, products: sold = [] }) => {
    const [start, end] = [parseDate(startDate), parseDate(endDate)];
    if (!start || !end || !value) return [];
    const shown = sold
      .filter((sale) => isGiven(sale.count) && isGiven(sale.value))
      .map(({ productRef, count, weight, price, value: amount }) => ({
        product: records.get(productRef),
        productRef,
        count,
        weight,
        price,
        value: amount,
      }));
    return [{ startDate: start, endDate: end, products: shown, value }];
  });
}
