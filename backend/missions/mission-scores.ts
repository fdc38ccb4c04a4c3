/**
 * Works out the score of a finished mission. The form shows it by the same rules while people answer; what a client says of it is ignored.
 */
import type { ConditionSession } from '@design-system/foundation/helpers/conditions/condition-list';
import { calculateScoring, hasScoring, type ScoredMission } from '@forms/rules/scoring';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, Database } from '../backend';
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
  const author = accounts.callerOfUser(String(mission['ownerRef'])) ?? caller;
  if (hasScoring(description)) calculateScoring(scored, answers, sessionAt(database, author, mission));
  const { score, extraScores, validated } = scored;
  return { score, extraScores, validated };
}
