/** The form of a mission. What is under way when its campaign is archived goes on as it began. */
import type { MissionRefusal } from '@contract/mission.procedures';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { setterOf } from '../database/history';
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

/**
 * Who has said what is paid for the missions of a campaign, and that nobody looks at them. They note it when they are made: later
 * the campaign may say something else.
 */
export function pricersOf(database: Database, campaign: EntityBase): string[] | undefined {
  const said = ['price', 'skipValidation'].filter((field) => campaign[field]);
  const setters = said.flatMap((field) => setterOf(database.collection(FORMS), campaign, [field]) ?? []);
  return setters.length ? [...new Set(setters)] : undefined;
}
