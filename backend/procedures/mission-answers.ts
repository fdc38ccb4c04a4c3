/** The first answers of finished missions, which lists show on the missions' cards. */
import type { ProcedureTable } from '../backend';
import { checkShape } from '../http/shapes';

const ON_CARD = new Set([
  'select',
  'selectbuttons',
  'selectmulti',
  'number',
  'starrating',
  'toggle',
  'date',
  'text',
  'textarea',
  'table',
]);
const MOST_FIELDS = 4;

interface Page {
  items?: { name: string; type: string }[];
}

export const procedures = {
  getMissionsUIFields: (body, { backend: { records }, caller }) => {
    checkShape(body, { missionIds: 'texts' });
    const missions = records.find(caller, 'missions', {
      where: { _id: { inq: body.missionIds } },
      fields: ['_id', 'description.slides'],
      include: ['description'],
    });
    const answers = records.find(caller, 'missiondatas', { where: { missionRef: { inq: missions.map(({ _id }) => _id) } } });
    const byMission = new Map(answers.toReversed().map((entry) => [entry['missionRef'], entry]));
    return missions.flatMap((mission) => {
      const data = byMission.get(mission._id);
      const items = ((mission['description'] as { slides?: Page[] } | undefined)?.slides ?? []).flatMap(
        (page) => page.items ?? [],
      );
      const fields = items.filter(({ name, type }) => data?.[name] !== undefined && ON_CARD.has(type)).slice(0, MOST_FIELDS);
      return fields.length
        ? { _id: mission._id, fields, data: Object.fromEntries(fields.map(({ name }) => [name, data![name]])) }
        : [];
    });
  },
} satisfies ProcedureTable;
