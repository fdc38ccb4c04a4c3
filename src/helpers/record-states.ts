/**
 * The states of a mission, the verdict on it, and the states of a visit to a queue: each with its word and its condition. Cells, filters,
 * figures and sheets read them here, so they agree.
 */
import { CANCELLED } from '@contract/waitlist';

/** The field has, or has not, one of these values; null stands for none. */
type Condition = readonly [field: string, operator: 'inq' | 'nin', values: readonly [unknown, ...unknown[]]];

export interface RecordState {
  /** The key of its name. */
  title: string;
  /** All of them must hold. */
  conditions: readonly Condition[];
}

export const RECORD_STATES = {
  mission: {
    /** Missions that anybody can book have no status. */
    undefined: { title: 'AVAILABLE', conditions: [['status', 'inq', [null]]] },
    booked: { title: 'BOOKED', conditions: [['status', 'inq', ['booked']]] },
    scheduled: { title: 'SCHEDULED', conditions: [['status', 'inq', ['scheduled']]] },
    finished: { title: 'FINISHED', conditions: [['status', 'inq', ['finished']]] },
    archived: { title: 'PAUSEDMISSION', conditions: [['status', 'inq', ['archived']]] },
  },
  verdict: {
    tobevalidated: {
      title: 'TOBEVALIDATED',
      conditions: [
        ['status', 'inq', ['finished']],
        ['validated', 'nin', [true, false]],
      ],
    },
    validated: { title: 'VALIDATED', conditions: [['validated', 'inq', [true]]] },
    rejected: { title: 'REJECTED', conditions: [['validated', 'inq', [false]]] },
  },
  visit: {
    WAITING: { title: 'WAITING', conditions: [['state', 'inq', ['WAITING']]] },
    BOOKED: { title: 'BOOKED', conditions: [['state', 'inq', ['BOOKED']]] },
    SERVING: { title: 'SERVING', conditions: [['state', 'inq', ['SERVING']]] },
    COMPLETE: {
      title: 'ZUVEXADONE',
      conditions: [
        ['state', 'inq', ['COMPLETE']],
        ['tags', 'nin', [CANCELLED]],
      ],
    },
    CANCELLED: { title: 'CANCELLED', conditions: [['tags', 'inq', [CANCELLED]]] },
  },
} as const satisfies Record<string, Record<string, RecordState>>;
export type StateKind = keyof typeof RECORD_STATES;
export type StateOf<Kind extends StateKind> = keyof (typeof RECORD_STATES)[Kind];

export const isInState = ({ conditions }: RecordState, record: object): boolean =>
  conditions.every(([field, operator, values]) => {
    const own = [(record as Record<string, unknown>)[field] ?? null].flat();
    return own.some((value) => values.includes(value)) === (operator === 'inq');
  });

/** Undefined for a mission that waits for no verdict yet. */
export const recordState = <Kind extends StateKind>(kind: Kind, record: object): StateOf<Kind> | undefined =>
  (Object.keys(RECORD_STATES[kind]) as StateOf<Kind>[]).find((name) =>
    isInState(RECORD_STATES[kind][name] as RecordState, record),
  );

export const stateTitle = (kind: StateKind, record: object): string | undefined =>
  Object.values<RecordState>(RECORD_STATES[kind]).find((state) => isInState(state, record))?.title;

/** Some states, or all of them, as the choices of a field. */
export const stateChoices = <Kind extends StateKind>(kind: Kind, ...names: StateOf<Kind>[]): { _id: string; title: string }[] =>
  Object.entries<RecordState>(RECORD_STATES[kind])
    .filter(([name]) => !names.length || names.includes(name as StateOf<Kind>))
    .map(([_id, { title }]) => ({ _id, title }));
