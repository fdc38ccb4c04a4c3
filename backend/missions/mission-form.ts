/** The form of a mission. What is under way when its campaign is archived goes on as it began. */
import type { MissionRefusal } from '@contract/mission.procedures';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { archiveName } from '../database/names';
import { Refusal } from '../errors';

const FORMS = 'missiondescriptions';
const GONE: MissionRefusal = 'MISSIONFORMGONE';

/** Nothing when it was deleted: for what can do without. */
export const findForm = (database: Database, id: unknown): EntityBase | undefined =>
  database.collection(FORMS).get(String(id)) ?? database.collection(archiveName(FORMS)).get(String(id));

/** Nothing for what has none, such as a visit. One that is missing has not lost its steps, scores and photos. */
export function formOf(database: Database, { descriptionRef }: Partial<EntityBase>): EntityBase | undefined {
  const form = descriptionRef ? findForm(database, descriptionRef) : undefined;
  if (descriptionRef && !form) throw new Refusal(409, GONE, 'The form of this mission was deleted');
  return form;
}
