import type { Route } from './routes';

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

export const storeRoutes = {
  /** `?storeId=…&days=[7,30,90]` */
  healthScore: { method: 'GET', path: 'api/locations/healthScore', access: 'session' } as Route<
    never,
    { data: HealthscoreReport }
  >,
  /** The groups below the given ones, and as `groups` those above. */
  groupAncestry: { method: 'POST', path: 'api/groups/getAncestry', access: 'session' } as Route<
    { groupIds: string[] },
    { descendants: string[]; groups: string[] }
  >,
} as const;
