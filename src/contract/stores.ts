import type { Route } from './routes';

/** How a store is doing, with one entry for each of the requested numbers of days. */
export type HealthscoreReport = HealthscoreEntry[];

/** Other parts, such as "operations", have scores of their own beside these two. */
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
    /** How many stores are in each group of scores. */
    numberOfStoresInGroup: ScoreBand[];
    chartSettings: { startPoint: number; groupRange: number; numberOfGroups: number };
  };
}

/** A score and its group; both are null where there is no score. */
export interface ScoreBand {
  value: number | null;
  /** Groups are counted from 1. */
  groupNumber: number | null;
}

export const storeRoutes = {
  /** `?storeId=…&days=[7,30,90]` */
  healthScore: { method: 'GET', path: 'api/locations/healthScore', access: 'session' } as Route<
    never,
    { data: HealthscoreReport }
  >,
  /** Answers the ids of all groups below the given groups (`descendants`) and above them (`groups`). */
  groupAncestry: { method: 'POST', path: 'api/groups/getAncestry', access: 'session' } as Route<
    { groupIds: string[] },
    { descendants: string[]; groups: string[] }
  >,
} as const;

export interface ShortLink {
  id: string;
  shortUrl: string;
  slashtag: string;
  destination: string;
}

export const linkRoutes = {
  /** `?slashtag=…` */
  find: { method: 'GET', path: 'external/api/rebrandly', access: 'session' } as Route<never, ShortLink[]>,
  create: { method: 'POST', path: 'external/api/rebrandly', access: 'session' } as Route<{ destination: string }, ShortLink>,
  change: { method: 'POST', path: 'external/api/rebrandly/:id', access: 'session' } as Route<{ destination: string }, ShortLink>,
  /** Sends phones and tablets to another destination than the link's own. */
  addRule: { method: 'POST', path: 'external/api/rebrandly/:id/rules', access: 'session' } as Route<
    { destination: string; condition: object },
    ShortLink
  >,
  delete: { method: 'DELETE', path: 'external/api/rebrandly/:id', access: 'session' } as Route<never, ShortLink>,
  follow: { method: 'GET', path: 's/:slashtag', access: 'public' } as Route<never, never>,
  smsSegments: { method: 'POST', path: 'waitlist/sms/segments', access: 'session' } as Route<
    { message: string },
    { count: number }
  >,
} as const;
