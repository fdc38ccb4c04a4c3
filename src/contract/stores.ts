/** How a store is doing, over several numbers of days: one entry for each. */
export type HealthscoreReport = HealthscoreEntry[];

/** Beside these two, scores of parts such as "operations". */
export interface HealthscoreEntry {
  healthscore?: ScoreChange;
  evolution?: ScoreEvolution;
  [part: string]: ScoreChange | ScoreEvolution | undefined;
}

export interface ScoreChange {
  today: number | null;
  change: number | null;
}

export interface ScoreEvolution {
  /** The first date may be the text "N/A". */
  evolution: { date: string; value: number }[];
  comparison: {
    average: ScoreBand;
    myStore: ScoreBand;
    numberOfStoresInGroup: ScoreBand[];
    chartSettings: { startPoint: number; groupRange: number; numberOfGroups: number };
  };
}

export interface ScoreBand {
  value: number;
  groupNumber: number;
}
