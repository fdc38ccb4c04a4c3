/** The form of a mission. A mission that is under way when its campaign is archived goes on as it began. */
import type { MissionRefusal } from '@contract/mission.procedures';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../../backend';
import { setterOf } from '../../database/setters';
import { archiveName } from '../../database/names';
import { Refusal } from '../../http/errors';

const FORMS = 'missiondescriptions';
const GONE: MissionRefusal = 'MISSIONFORMGONE';

interface FormField {
  name: string;
  title?: string;
  type?: string;
  collectionName?: string;
}

export const fieldsOf = (form: EntityBase | undefined): FormField[] =>
  ((form?.['slides'] ?? []) as { items?: FormField[] }[]).flatMap((page) => page.items ?? []);

/** The form with this id, also from the archive; nothing when it was deleted. */
export const findForm = (database: Database, id: unknown): EntityBase | undefined =>
  database.collection(FORMS).get(String(id)) ?? database.collection(archiveName(FORMS)).get(String(id));

/**
 * The form of a mission; nothing for missions without one, such as visits. A deleted form is refused: its steps and scores would be lost.
 */
export function formOf(database: Database, { descriptionRef }: Partial<EntityBase>): EntityBase | undefined {
  const form = descriptionRef ? findForm(database, descriptionRef) : undefined;
  if (descriptionRef && !form) throw new Refusal(409, GONE, 'The form of this mission was deleted');
  return form;
}

/**
 * Who has set the price of a campaign's missions, or that nobody validates them. Missions keep these names when they are made: later the
 * campaign may say something else.
 */
export function pricersOf(database: Database, campaign: EntityBase): string[] | undefined {
  const said = ['price', 'skipValidation'].filter((field) => campaign[field]);
  const setters = said.flatMap((field) => setterOf(database.collection(FORMS), campaign, [field]) ?? []);
  return setters.length ? [...new Set(setters)] : undefined;
}
