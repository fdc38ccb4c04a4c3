/**
 * The end of every mission: somebody sends it, does the last step of a process, or corrects what was sent. Score, answers, photos and rows
 * of datasets are written together, and the mails and the next mission follow once. To-dos end in `todo-ends.module.ts`.
 */
import type { EntityBase } from '@contract/wire';
import { withoutNotes } from '@helpers/stored-notes';
import type { Backend, Caller } from '../../backend';
import { areEqual, textsIn, without } from '../../query/values';
import { withReaders } from '../../rights/readers';
import { doneAt } from './done-at';
import { announceDone } from './mission-notices';
import { answersOf, datasetRows, finishedAnswers, photographersOf, photoRows, rowsPlace } from './mission-answers';
import { formOf } from './mission-form';
import { scoresOf } from './mission-scores';
import { nextOf } from './renewal';
import { mailReport } from './report';

/** Finishes a mission. `mission` says whose it is, and how a process ended; `answers` are all that it has. */
export async function finish(
  backend: Backend,
  caller: Caller,
  mission: EntityBase,
  answers: EntityBase,
  operation: string,
): Promise<EntityBase> {
  // The backend works these out itself, whatever a client says of them.
  const unknown = { score: undefined, extraScores: undefined, ...(!mission['hasWorkflow'] && { validatedByRef: undefined }) };
  const unsigned = caller.link && withoutName(mission);
  // The last step of a process is dated already.
  const finishedDate = mission['status'] === 'finished' ? mission['finishedDate'] : doneAt(backend.database, caller, mission);
  const ended = { ...mission, ...unknown, ...unsigned, finishedDate };
  const next = nextOf(backend, mission);
  const finished = await write(backend, caller, ended, { ...answers, ...(unsigned && { _acl: ended._acl }) }, operation, next);
  if (!caller.link) await announceDone(backend, caller, finished);
  await mailReport(backend, finished);
  return { ...finished, ...(next[0] && { nextRef: next[0]._id }) };
}

/** Nobody knows who has come by a link. Whoever held the mission has not done it, and goes on reading it. */
function withoutName(mission: EntityBase): Partial<EntityBase> {
  const { _acl } = mission._acl ? withReaders(mission, [], textsIn(mission['ownerRef'])) : mission;
  return { _acl, ownerRef: undefined, ownerDisplayName: undefined };
}

/** Gives a finished mission other answers, and works out its score anew. */
export const correct = (backend: Backend, caller: Caller, mission: EntityBase, answers: EntityBase, operation: string) =>
  write(backend, caller, mission, answers, operation);

async function write(
  backend: Backend,
  caller: Caller,
  mission: EntityBase,
  answered: EntityBase,
  operation: string,
  next: EntityBase[] = [],
): Promise<EntityBase> {
  const { database } = backend;
  const form = formOf(database, mission);
  const { validated, ...scores } = scoresOf(backend, caller, mission, answered);
  const finished: EntityBase = {
    ...mission,
    // When the campaign has no scores, a score that came from elsewhere stays.
    ...(scores.score && scores),
    // The verdict of whoever has judged the mission, or has done the last step of a process, stays.
    validated: mission['validatedByRef'] ? mission['validated'] : validated,
    status: 'finished',
    progress: { value: 100 },
  };
  const answers = finishedAnswers(answered, finished);

  const about = { missionRef: mission._id };
  const photos = database.collection('photos').find(about, mission._tenantRef);
  const place = rowsPlace(mission);
  // Photos and rows that the former answers have made may have been changed since.
  const former = answersOf(database, mission);
  const photographerOf = photographersOf(database, mission, answers, former);
  const taken = photoRows(form, answers, finished).map((photo) => ({ ...photo, ...photographerOf(String(photo['name'])) }));
  const rows = {
    photos: withWhatWasSaid(taken, photos, former ? photoRows(form, former, mission) : []),
    [place]: datasetRows(database, form, answers, finished),
  };
  const settled = new Map((former ? datasetRows(database, form, former, mission) : []).map((row) => [row._id, row]));
  // Each is read by its id, and nothing rests until all is written: of two who send at once, one must be refused.
  const isThere = ({ _id }: EntityBase): boolean => database.collection(place).get(_id) !== undefined;
  const news = rows[place]!.filter((row) => !isThere(row) || !areEqual(row, settled.get(row._id)));

  const by = { userId: caller.userId, operation };
  await database.putTogether({ missiondatas: [answers], photos: rows.photos, [place]: news, missions: [finished, ...next] }, by);
  // Deletes photos and rows that are no longer among the answers after a correction.
  const made = [...settled.values()].filter(isThere);
  for (const [name, before] of Object.entries({ photos, [place]: made })) {
    const kept = new Set(rows[name]!.map(({ _id }) => _id));
    const gone = before.flatMap(({ _id }) => (kept.has(_id) ? [] : _id));
    if (gone.length) await database.collection(name).delete(gone, by);
  }
  return database.collection('missions').get(mission._id) ?? finished;
}

/**
 * Tags, comments, marks and whoever has taken it stay with a photo as long as it is among the answers. `former` are the photos of the answers
 * before: only those tags change that the new answers have changed.
 */
function withWhatWasSaid(photos: EntityBase[], known: EntityBase[], former: EntityBase[]): EntityBase[] {
  const [takeKnown, takeFormer] = [takerOf(known), takerOf(former)];
  return photos.map((photo) => {
    const [there, before] = [takeKnown(photo), takeFormer(photo)];
    if (!there) return photo;
    const [chosen, answered] = [textsIn(photo['tags']), textsIn(before?.['tags'])];
    const gone = without(answered, chosen);
    const tags = textsIn([...without(textsIn(there['tags']), gone), ...without(chosen, answered)]);
    const { _id, flagged, userRef, userDisplayname } = there;
    return { ...withoutNotes(there), ...photo, _id, tags, flagged, userRef, userDisplayname };
  });
}

/** Finds the photo of an answer. Each photo is found once, so that a picture that was answered twice has two. */
function takerOf(photos: EntityBase[]): (photo: EntityBase) => EntityBase | undefined {
  const keyOf = ({ name, value }: EntityBase): string => JSON.stringify([name, value]);
  const left = new Map<string, EntityBase[]>();
  for (const photo of photos.toReversed()) {
    const alike = left.get(keyOf(photo));
    if (alike) alike.push(photo);
    else left.set(keyOf(photo), [photo]);
  }
  return (photo) => left.get(keyOf(photo))?.pop();
}
