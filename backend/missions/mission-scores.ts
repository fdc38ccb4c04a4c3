/** What a finished mission scores. The form shows it by the same rules while people answer; what a client says of it counts nothing. */
import type { ConditionSession } from '@design-system/foundation/helpers/conditions/condition-list';
import { calculateScoring, hasScoring, type ScoredMission } from '@forms/rules/scoring';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, Database } from '../backend';
import { formOf } from './mission-form';

/** What conditions ask of the caller, and of the store where the mission is done. */
export function sessionAt(
  database: Database,
  { groups, roles, tenantName: name }: Caller,
  mission: EntityBase,
): ConditionSession {
  const selectedLocation = database.collection('locations').get(String(mission['locationRef'])) as
    { tags?: string[] } | undefined;
  return { groups, roles, tenant: { name }, selectedLocation };
}

/** The campaign lets the mission pass, or its primary score does; else a manager decides. */
export function scoresOf(
  { database, accounts }: Backend,
  caller: Caller,
  mission: EntityBase,
  answers: EntityBase,
): Pick<ScoredMission, 'score' | 'extraScores' | 'validated'> {
  const description = formOf(database, mission) as ScoredMission['description'];
  const scored: ScoredMission = { description, validated: mission['skipValidation'] === true || undefined };
  // Restrictions ask who has answered, not who corrects it.
  const author = accounts.callerOfUser(String(mission['ownerRef'])) ?? caller;
  if (hasScoring(description)) calculateScoring(scored, answers, sessionAt(database, author, mission));
  const { score, extraScores, validated } = scored;
  return { score, extraScores, validated };
}
