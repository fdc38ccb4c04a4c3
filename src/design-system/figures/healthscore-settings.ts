/** Turns the report on a store into the settings of `zux-healthscore`. */
import type { HealthscoreEntry, ScoreChange, ScoreEvolution } from '@contract/stores';
import { parseDate, relativeTimeFromNow } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import type { HealthscoreCardEntry, HealthscoreOverviewConfig } from './zux-healthscore';

/** Settings that differ from page to page. */
export interface HealthscoreLook {
  overview?: Partial<HealthscoreOverviewConfig>;
  /**
   * Spread over the defaults of every card alike, so a value that differs from card to card can't
   * be given here.
   */
  card?: Partial<HealthscoreCardEntry>;
  /** Also shows how each score has changed, how old it is, and what it means. */
  isDetailed?: boolean;
}

export interface HealthscoreSettings {
  overview?: HealthscoreOverviewConfig;
  cards: HealthscoreCardEntry[];
}

export function prepareHealthscoreData(
  { healthscore, evolution: _, ...parts }: HealthscoreEntry,
  evolution: ScoreEvolution | undefined,
  { overview, card, isDetailed }: HealthscoreLook = {},
): HealthscoreSettings {
  // Whatever is left of the entry without healthscore and evolution becomes a card, one for each
  // key and in the order of the keys. A part that is undefined still gets its card, with no score.
  const cards = Object.entries(parts as Record<string, ScoreChange | undefined>).map(([key, part]): HealthscoreCardEntry => {
    // The texts for review go by another name: its card gets VISITSCORE and, when detailed,
    // VISITSCOREDESCRIPTION.
    const name = (key === 'review' ? 'visitscore' : key).toUpperCase();
    return {
      score: part?.today,
      scoreUnit: 'none',
      title: translateKey(name),
      allowNAProgressValue: true,
      verticalAlignProgress: 'top',
      horizontalAlignProgress: 'left',
      ...card,
      ...(isDetailed && { change: part?.change, helpDescriptionTK: `${name}DESCRIPTION` }),
    };
  });
  // Order matters here: the page's overview replaces the defaults above it, but not subScore or
  // the detailed fields, which are spread later. Without a healthscore there is no overview at
  // all.
  const general: HealthscoreOverviewConfig | undefined = healthscore && {
    globalScore: healthscore.today,
    globalScoreUnit: 'none',
    subScoreTitleTK: 'NETWORK',
    ...overview,
    subScore: evolution?.comparison.average.value,
    ...(isDetailed && {
      change: healthscore.change ?? 0,
      helpDescriptionTK: 'HEALTHSCOREDESCRIPTION',
      subTitle: ageOf(evolution),
    }),
  };
  return { overview: general, cards };
}

/** How old the latest point is. */
function ageOf(evolution: ScoreEvolution | undefined): string | undefined {
  // The last point is taken as the latest, so the points have to run from oldest to newest.
  const date = evolution?.evolution.at(-1)?.date;
  if (!date) return undefined;
  const isKnown = !Number.isNaN(parseDate(date)?.getTime() ?? NaN);
  return `${translateKey('LASTUPDATE')} ${isKnown ? relativeTimeFromNow(date) : translateKey('ZUVEXANA')}`;
}
