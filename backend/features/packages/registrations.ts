/** What a package has told its player about one learner, and what the client wants to know of it. */
import type { ScormInteraction, ScormRegistration } from '@contract/learning.procedures';
import type { EntityBase } from '@contract/wire';
import { scoreOfRegistration } from '@forms/rules/marking';
import type { Database } from '../../backend';
import { isObject } from '../../query/paths';
import type { Manifest } from './manifest';
import { EVERY_COMPANY } from '../../database/companies';

type Data = Record<string, unknown>;

export const PACKAGES = 'coursepackages';
export const REGISTRATIONS = 'courseregistrations';

export interface StoredPackage extends EntityBase, Manifest {
  settings?: unknown[];
}

export interface Registration extends EntityBase {
  courseId: string;
  learnerId: string;
  lastAccessDate?: Date;
  /** One state for each item of the package, as the package left it. */
  states: (Data | null)[];
  /** When each answer was given first, by item, number and answer. */
  answered: Record<string, Date>;
}

const record = (value: unknown): Data => (isObject(value) ? value : {});
const text = (value: unknown): string => (typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '');
const number = (value: unknown): number | undefined => {
  const read = text(value).trim();
  return read && Number.isFinite(Number(read)) ? Number(read) : undefined;
};

/** The score in per cent. */
function scoreOf(state: Data): number | undefined {
  const score = record(state['score'] ?? record(state['core'])['score']);
  const scaled = number(score['scaled']);
  const [raw, min = 0, max = 100] = [number(score['raw']), number(score['min']), number(score['max'])];
  const share = scaled ?? (raw !== undefined && max > min ? (raw - min) / (max - min) : undefined);
  return share === undefined ? undefined : Math.round(100 * Math.min(1, Math.max(0, share)));
}

/** Packages of the older standard have one field for success and completion. */
const successOf = (state: Data): string => text(state['success_status'] ?? record(state['core'])['lesson_status']);
const completionOf = (state: Data): string => text(state['completion_status'] ?? record(state['core'])['lesson_status']);

export function answerOf(
  { _id: id, courseId, learnerId, lastAccessDate, states }: Registration,
  items: number,
): ScormRegistration {
  const known = states.filter((state) => state !== null);
  const scores = known.flatMap((state) => scoreOf(state) ?? []);
  const isAll = (test: (state: Data) => boolean): boolean => known.length >= items && known.every(test);
  const hasPassed = (state: Data): boolean => successOf(state) === 'passed';
  const isDone = (state: Data): boolean => ['completed', 'passed', 'failed'].includes(completionOf(state));
  return {
    id,
    courseId,
    learnerId,
    ...(scores.length && { score: { scaled: Math.round(scores.reduce((sum, score) => sum + score, 0) / scores.length) } }),
    registrationSuccess: isAll(hasPassed)
      ? 'PASSED'
      : known.some((state) => successOf(state) === 'failed')
        ? 'FAILED'
        : 'UNKNOWN',
    registrationCompletion: isAll(isDone) ? 'COMPLETED' : known.length ? 'INCOMPLETE' : 'UNKNOWN',
    ...(lastAccessDate && { lastAccessDate: lastAccessDate.toISOString() }),
  };
}

/** The best score that somebody has reached in a package, in per cent. */
export function scoreInPackage(database: Database, learnerId: string, courseId = ''): number {
  const course = database.collection(PACKAGES).get(courseId) as StoredPackage | undefined;
  const attempts = database.collection(REGISTRATIONS).find({ courseId, learnerId }, EVERY_COMPANY) as Registration[];
  return Math.max(0, ...attempts.map((attempt) => scoreOfRegistration(answerOf(attempt, course?.items.length ?? 1)) ?? 0));
}

const interactionsOf = (state: Data | null): [string, Data][] =>
  Object.entries(record(record(state)['interactions'])).map(([at, entry]) => [at, record(entry)]);

export function withState(registration: Registration, item: number, state: Data): Registration {
  const states = Array.from(
    { length: Math.max(item + 1, registration.states.length) },
    (_, at) => registration.states[at] ?? null,
  );
  states[item] = state;
  const now = new Date();
  const answered = { ...registration.answered };
  for (const [at, entry] of interactionsOf(state)) {
    // When the learner changes his answer, the new one gets a date of its own.
    const key = `${item} ${at} ${text(entry['learner_response'] ?? entry['student_response'])}`.slice(0, 200);
    answered[key] ??= now;
  }
  return { ...registration, states, answered, lastAccessDate: now };
}

export function interactionsBetween({ states, answered }: Registration, since: Date, until: Date): ScormInteraction[] {
  return states.flatMap((state, item) =>
    interactionsOf(state).flatMap(([at, entry]): ScormInteraction[] => {
      const value = text(entry['learner_response'] ?? entry['student_response']);
      const date = answered[`${item} ${at} ${value}`.slice(0, 200)];
      if (!date || date < since || date > until) return [];
      const patterns = Object.values(record(entry['correct_responses'])).map((each) => text(record(each)['pattern']));
      return [
        {
          fieldTitle: text(entry['description']) || text(entry['id']) || `${Number(at) + 1}`,
          value,
          answer: patterns.filter(Boolean).join(', '),
          fieldValidity: ['correct', 'passed'].includes(text(entry['result'])),
        },
      ];
    }),
  );
}

/** The state with which a package opens again: it goes on where the learner has left it, unless he was through. */
export function resumed(state: Data | null | undefined): Data | null {
  if (!state) return null;
  const isSuspended = [state['exit'], record(state['core'])['exit']].includes('suspend');
  const entry = isSuspended ? 'resume' : '';
  return 'core' in state ? { ...state, core: { ...record(state['core']), entry, exit: '' } } : { ...state, entry, exit: '' };
}
