/** What people may change in the record of a photo. */
import { withoutNotes } from '@helpers/stored-notes';
import { nameJudge } from '../missions/mission-guard';
import { mayAnnotate } from '../missions/mission-rights';
import type { Entry, Guard } from '../../records/entry';
import { keptMissionOf } from '../../rights/rights';

export const photoGuard: Guard = { kept: [nameJudge, keepNotes] };

/** What is drawn and written on the photo of a mission stays as it was, except for those who may write on it. */
function keepNotes({ database, caller, record, before }: Entry): void {
  const mission = before && keptMissionOf(database, before);
  if (!mission || before['userRef'] === caller.userId || mayAnnotate(caller, mission)) return;
  const all = { ...before, ...record };
  const others = withoutNotes(all);
  for (const name of Object.keys(all)) if (!(name in others)) record[name] = before[name];
}
