/** The first answers of finished missions, which lists show on the missions' cards. */
import type { DataOf } from '@contract/procedures';
import type { EntityBase } from '@contract/wire';
import type { ProcedureTable } from '../backend';

/**
 * Types of field whose answers fit on a card. Others, such as photos, are skipped and do not count
 * towards the limit.
 */
const ON_CARD = new Set([
  'select',
  'selectbuttons',
  'selectmulti',
  'selectbuttonsmulti',
  'number',
  'numberpicker',
  'starrating',
  'toggle',
  'date',
  'text',
  'textarea',
  'table',
]);
const MOST_FIELDS = 4;
/** The answers of so many missions are read at once: they may be long. */
const AT_ONCE = 100;

interface Page {
  items?: { name: string; type: string }[];
}

export const procedures = {
  // Goes through the ids in slices: 250 of them are read as 100, 100 and 50. Missions without an
  // answer to show are missing from the result.
  getMissionsUIFields: async (body, { backend: { records }, caller }) => {
    const shown: DataOf<'getMissionsUIFields'> = [];
    for (let at = 0; at < body.missionIds.length; at += AT_ONCE) {
      const missions = await records.findInTurns(caller, 'missions', {
        where: { _id: { inq: body.missionIds.slice(at, at + AT_ONCE) } },
        fields: ['_id', 'description.slides'],
        include: ['description'],
      });
      const where = { missionRef: { inq: missions.map(({ _id }) => _id) } };
      const answers = await records.findInTurns(caller, 'missiondatas', { where });
      // Later entries overwrite earlier ones in a Map, so after the reversal the first answer
      // found for a mission is the one that stays.
      const byMission = new Map(answers.toReversed().map((entry) => [entry['missionRef'], entry]));
      shown.push(...missions.flatMap((mission) => firstOf(mission, byMission.get(mission._id)) ?? []));
    }
    return shown;
  },
} satisfies ProcedureTable;

/**
 * Walks the pages in order and takes the first answered fields of a suitable type. Without
 * answers, or without such a field, it gives undefined, which the caller drops.
 */
function firstOf(mission: EntityBase, data: EntityBase | undefined) {
  const { slides = [] } = (mission['description'] ?? {}) as { slides?: Page[] };
  const items = data ? slides.flatMap((page) => page.items ?? []) : [];
  const fields = items.filter(({ name, type }) => data?.[name] !== undefined && ON_CARD.has(type)).slice(0, MOST_FIELDS);
  return fields.length
    ? { _id: mission._id, fields, data: Object.fromEntries(fields.map(({ name }) => [name, data?.[name]])) }
    : undefined;
}
