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

const statesOf = (kind: StateKind): [name: string, state: RecordState][] => Object.entries(RECORD_STATES[kind]);

const isIn = ({ conditions }: RecordState, record: object): boolean =>
  conditions.every(([field, operator, values]) => {
    const own = [(record as Record<string, unknown>)[field] ?? null].flat();
    return own.some((value) => values.includes(value)) === (operator === 'inq');
  });

const stateIn = (kind: StateKind, record: object) => statesOf(kind).find(([, state]) => isIn(state, record));

/** Undefined for the verdict on a mission that nobody has finished. */
export const recordState = <Kind extends StateKind>(kind: Kind, record: object) =>
  stateIn(kind, record)?.[0] as StateOf<Kind> | undefined;

export const stateTitle = (kind: StateKind, record: object): string | undefined => stateIn(kind, record)?.[1].title;

/** Some states, or all of them, as the choices of a field. */
export const stateChoices = <Kind extends StateKind>(kind: Kind, ...names: StateOf<Kind>[]): { _id: string; title: string }[] =>
  statesOf(kind).flatMap(([_id, { title }]) => (!names.length || names.includes(_id as StateOf<Kind>) ? { _id, title } : []));
