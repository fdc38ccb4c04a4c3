/**
 * What stays on a device when its user logs out: his unsent work and the forms for it, which he finds at his next login.
 * Copies of the backend's records are removed, as many people may share the device.
 */
import { isDeepEqual } from '@helpers/objects';
import { isOfflineEntity } from '../offline-id';
import type { Row } from './local-records';
import type { Unsent } from './unsent-work';

/** Work that features send themselves; a row leaves its list once it is sent. */
const WAITING = ['missionservices', 'queuesteps'];
/** Lists with what belongs to a mission or to a waiting submission, under its id. */
const BELONGING = ['missions', 'missiondatas', 'missionprogress', 'missionhistory'];
/** Suffix of the id under which the answers are kept as they were when the form was opened. */
const OPENED = ':opened';

interface Entity {
  _id: string;
  unsent?: Unsent;
  status?: string;
  refusal?: string;
  descriptionRef?: string;
  value?: object | null;
  keptId?: string;
  mission?: { _id: string; descriptionRef?: string };
}

/** `lists` are the lists of one user, by their names. The answer says of each row whether it stays. */
export function leftWork(lists: ReadonlyMap<string, readonly Row[]>): (list: string, row: Row) => boolean {
  const entitiesOf = (list: string): Entity[] => (lists.get(list) ?? []).map(({ entity }) => entity);
  const isWritten = ({ entity, unsent }: Row): boolean => !!unsent || isOfflineEntity(entity);
  const begun = idsOfAnswers(entitiesOf('missiondatas'));
  const submissions = entitiesOf('missionservices');
  const ids = new Set([
    ...begun,
    ...submissions.flatMap(({ _id, keptId, mission }) => [_id, keptId, mission?._id]),
    ...(lists.get('missions') ?? []).filter(isWritten).map(({ entity }) => entity._id),
    ...entitiesOf('missions').flatMap(({ _id, status, refusal }) => (status === 'pending' || refusal ? _id : [])),
  ]);
  const missions = [...entitiesOf('missions').filter(({ _id }) => ids.has(_id)), ...submissions.map(({ mission }) => mission)];
  // Until a request is sent, its answers have the id of its form.
  const forms = new Set([...begun, ...missions.map((mission) => mission?.descriptionRef)]);
  return (list, row) => {
    const { _id } = row.entity;
    if (isWritten(row) || WAITING.includes(list)) return true;
    if (BELONGING.includes(list)) return ids.has(_id.replace(OPENED, ''));
    return list === 'missiondescriptions' && forms.has(_id);
  };
}

/** The ids under which the user has changed answers since he opened the form, or that were entered without a network. */
function idsOfAnswers(rows: readonly Entity[]): string[] {
  const values = new Map(rows.map(({ _id, value }) => [_id, answersIn(value)]));
  return [...values.keys()].filter(
    (_id) => !_id.endsWith(OPENED) && !isDeepEqual(values.get(_id), values.get(_id + OPENED) ?? {}),
  );
}

const answersIn = (value?: object | null): object => {
  const { cacheDate: _, ...answers } = (value ?? {}) as { cacheDate?: unknown };
  return answers;
};
