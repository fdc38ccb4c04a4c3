/**
 * Works out the score of a finished mission. The form shows it by the same rules while people answer; what a client says of it is ignored.
 */
import type { ConditionSession } from '@helpers/conditions/condition-list';
import { calculateScoring, hasScoring, type ScoredMission } from '@forms/rules/scoring';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, Database } from '../../backend';
import { sizeOf } from '../../work/size-limits';
import { isObject } from '../../query/paths';
import { formOf } from './mission-form';

/** What the conditions of a form may ask about the caller, and about the store where the mission is done. */
export function sessionAt(
  database: Database,
  { groups, roles, tenantName: name }: Caller,
  mission: EntityBase,
): ConditionSession {
  const selectedLocation = database.collection('locations').get(String(mission['locationRef'])) as
    { tags?: string[] } | undefined;
  return { groups, roles, tenant: { name }, selectedLocation };
}

/** How much of an answer conditions and scorings look at: each of them reads it anew. */
const [LARGEST, MOST_VALUES, MOST_LETTERS] = [200_000, 5_000, 100_000];

/** The answers with only the beginning of those that are longer than anybody answers. */
export function withoutEndless(answers: object): EntityBase {
  const members = Object.entries(answers).map(([name, answer]): [string, unknown] => {
    if (sizeOf(answer, LARGEST) <= LARGEST) return [name, answer];
    if (!isObject(answer)) return [name, beginningOf(answer)];
    return [name, Object.fromEntries(Object.entries(answer).map(([part, value]) => [part, beginningOf(value)]))];
  });
  return Object.fromEntries(members) as unknown as EntityBase;
}

function beginningOf(value: unknown, room = { values: MOST_VALUES, letters: MOST_LETTERS }): unknown {
  if (typeof value === 'string') {
    const text = value.slice(0, room.letters);
    room.letters -= text.length;
    return text;
  }
  if (!Array.isArray(value) && !isObject(value)) return value;
  const members: [string, unknown][] = [];
  for (const [name, member] of Object.entries(value)) {
    if (--room.values < 0) break;
    members.push([name, beginningOf(member, room)]);
  }
  return Array.isArray(value) ? members.map(([, member]) => member) : Object.fromEntries(members);
}

/** Scores and verdict of a mission. The campaign lets it pass, or its primary score does; otherwise a manager decides. */
export function scoresOf(
  { database, accounts }: Backend,
  caller: Caller,
  mission: EntityBase,
  answers: EntityBase,
): Pick<ScoredMission, 'score' | 'extraScores' | 'validated'> {
  const description = formOf(database, mission) as ScoredMission['description'];
  const scored: ScoredMission = { description, validated: mission['skipValidation'] === true || undefined };
  // Conditions ask about the person who has answered, not about the one who corrects the answers.
  const author = accounts.callerOfUser(String(mission['ownerRef']), mission._tenantRef) ?? caller;
  if (hasScoring(description)) calculateScoring(scored, withoutEndless(answers), sessionAt(database, author, mission));
  const { score, extraScores, validated } = scored;
  return { score, extraScores, validated };
}
