/** What the bearer of a public link may read: the record that it opens, and what is needed to show it. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';

type Opened = (record: EntityBase, opened: EntityBase, database: Database) => boolean;

const itself: Opened = (record, opened) => record._id === opened._id;
const namedBy =
  (field: string): Opened =>
  (record, opened) =>
    opened[field] === record._id;
const everything: Opened = () => true;
/** Visitors of a store read what was done there for campaigns that are open to them. */
const inHistory: Opened = ({ status, locationRef, descriptionRef }, store, database) =>
  status === 'finished' &&
  locationRef === store._id &&
  database.collection('missiondescriptions').get(String(descriptionRef))?.['isExternal'] === true;
const texts = { translations: everything, custommodels: everything };

const READABLE: Record<string, Record<string, Opened>> = {
  missions: {
    ...texts,
    missions: itself,
    missiondescriptions: namedBy('descriptionRef'),
    locations: namedBy('locationRef'),
    missiondatas: (record, opened) => record['missionRef'] === opened._id,
  },
  locations: {
    ...texts,
    ...{ locations: itself, locationtypes: everything },
    aisles: (record, store) => record['locationRef'] === store._id,
    missions: inHistory,
    missiondescriptions: ({ isExternal }) => isExternal === true,
    missiondatas: ({ missionRef }, store, database) => {
      const mission = database.collection('missions').get(String(missionRef));
      return mission !== undefined && inHistory(mission, store, database);
    },
  },
  tenants: { ...texts, locations: everything, locationtypes: everything },
};

export function linkTest(
  database: Database,
  link: { collectionName: string; id: string },
  collectionName: string,
): (record: EntityBase) => boolean {
  const opened = database.collection(link.collectionName).get(link.id);
  const test = READABLE[link.collectionName]?.[collectionName];
  return (record) => opened !== undefined && test !== undefined && test(record, opened, database);
}
