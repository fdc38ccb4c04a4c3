/** Photos of missions: notes on them, and archives of many photos, as far as the caller may read them. */
import { archiveRoutes, type PhotosZipProgress } from '@contract/photos';
import type { EntityBase } from '@contract/wire';
import { withoutNotes } from '@helpers/stored-notes';
import { samePhoto, withPhotoNotes } from '@forms/rules/photo-notes';
import { stat } from 'node:fs/promises';
import type { Backend, Caller, ProcedureTable } from '../backend';
import { inRoom } from '../work/disk-room';
import { forbidden, invalid, notFound } from '../http/errors';
import { makeAfterAnswer } from '../features/exports/after-answer';
import { FairQueue } from '../work/fair-queue';
import { hostOf, ownAddress, withHost } from '../media/addresses';
import { FileStore } from '../media/file-store';
import { originalOf } from '../media/originals';
import { languageOf, sayTo, wordsFor } from '../outbox/dictionary';
import { checkedAddresses } from '../outbox/mail-rights';
import { notify } from '../outbox/notify';
import { answersOf } from '../features/missions/mission-answers';
import { mayAnnotate, readableMission } from '../features/missions/mission-rights';
import { newArchive } from '../features/photos/archives';
import { packFiles } from '../features/photos/pack-files';
import { recognitionsFor } from '../features/recognition/recognitions';
import { PhotoNames } from '../features/photos/photo-names';
import { isObject } from '../query/paths';
import { checkShape } from '../http/shapes';

const MOST_PHOTOS = 10_000;
const MOST_ADDRESSES = 20;
/**
 * The least time between two messages of progress, so that thousands of small photos do not flood
 * the channel.
 */
const TELL_EVERY_MS = 200;
/** Archives keep the disk busy for minutes: one at a time for each person, and so many for all. */
const archiveQueue = new FairQueue(2);
const TITLE = 'ZIP';
/**
 * asNote drops whatever is not listed here, without an error: a new field of notes is lost until
 * its name is added.
 */
const OF_NOTE = [
  ...['_id', 'type', 'text', 'coords', 'isNewVersion', 'styles'],
  ...['percentX', 'percentY', 'percent_x', 'percent_y', 'width_height_ratio'],
];

export const procedures = {
  getRecognitions: (_, { backend, caller }) => recognitionsFor(backend, caller),

  annotatePhoto: async (params, { backend, caller }) => {
    const { missionRef, name, drawings = null } = params;
    const annotations = (params.annotations ?? []).map(asNote);
    const { database } = backend;
    const mission = readableMission(backend, caller, missionRef);
    if (!mayAnnotate(caller, mission)) throw forbidden();
    const answers = answersOf(database, mission);
    // Names with an underscore belong to the record itself, such as _id, and end in a 404 below.
    const answer = name.startsWith('_') ? undefined : answers?.[name];
    // One value or a list becomes a list: ['a.jpg', 'b.jpg'] gives the indexes 0 and 1, a single
    // 'a.jpg' gives index 0.
    const answered = isObject(answer) ? [answer['value']].flat().map((value, at) => ({ value, multiIndex: at })) : [];
    const photo = samePhoto(answered, params);
    if (!answers || !photo) throw notFound('This photo does not exist any more');
    // From here on the index that was found counts, not the one asked for: for b.jpg asked at 2,
    // both writes go to 1.
    const { multiIndex } = photo;
    const by = { userId: caller.userId, operation: 'annotatePhoto' };
    await database.collection('missiondatas').put([withPhotoNotes(answers, { name, multiIndex, drawings, annotations })], by);
    const rows = database.collection('photos').find({ missionRef, name }, caller.tenantId);
    // A row without an index stands for the first photo.
    const row = rows.find((each) => (each['multiIndex'] ?? 0) === multiIndex);
    // Replaces the notes as a whole: a request without drawings stores null, one without
    // annotations an empty list.
    if (row) await database.collection('photos').put([{ ...withoutNotes(row), _id: row._id, drawings, annotations }], by);
    return { missionRef };
  },

  // Checks the channel, the options and the addresses at once, so that a bad request fails in its
  // own answer; make then waits in the queue and tells the rest on the channel.
  downloadPhotosZip: (params, { backend, caller, request }) => {
    const { query, fields, options, channel } = params;
    // The client chooses the channel, so the prefix keeps it from publishing on others: photozip_1
    // passes, chat_1 does not.
    if (!/^photozip_[\w-]+$/.test(channel)) throw invalid('This is no channel for an archive');
    checkShape(options, { oneFolderPerStore: 'flag?', mode: 'text?', emails: 'texts?' });
    const { mode, oneFolderPerStore = false } = options;
    const emails = options.emails?.length
      ? checkedAddresses(backend, caller, options.emails, MOST_ADDRESSES, { toHimself: true })
      : [];
    // No limit, or 0, means the most there may be.
    const limit = Math.min(query.limit || MOST_PHOTOS, MOST_PHOTOS);
    const include = ['location', 'missiondescription'];
    const tell = (progress: PhotosZipProgress) => backend.realtime.publish(caller.tenantId, channel, progress);
    const make = async (report: (part: number) => void) => {
      // Read only now: whoever waits in line with many archives would fill the memory.
      const photos = await backend.records.findInTurns(caller, 'photos', { ...query, include, skip: 0, limit });
      const whole = { ...query, where: query.where ?? {} };
      // Fewer photos than the limit means there are no more, which saves the count. With 3 photos
      // and a limit of 1, 3 - 1 = 2 are left.
      const left = photos.length < limit ? 0 : (await backend.records.countInTurns(caller, 'photos', whole)) - limit;
      if (!photos.length) throw notFound('PHOTOSNOTFOUND');
      const names = new PhotoNames(fields, oneFolderPerStore, sayTo(backend.database, caller));
      const { name, count } = await pack(backend, caller, photos, names, (done) => {
        report(done / photos.length);
        tell({ count: done, total: photos.length });
      });
      const url = withHost(ownAddress(archiveRoutes.archive.path.replace(':name', name)), hostOf(request));
      // Adds those that were read but have no file: with 3 read, 2 packed and none beyond the
      // limit, 0 + 3 - 2 = 1 is missing.
      const missing = left + photos.length - count;
      if (mode) await tellPeople(backend, caller, { mode, emails, url, count, left: missing });
      // Comes last, after the mails and the notification: whoever hears the address can count on
      // those steps being done.
      tell({ count, total: count, url, ...(missing > 0 && { left: missing }) });
    };
    return makeAfterAnswer(backend, caller, { queue: archiveQueue, make, tell, failure: 'ZIPFAILED' });
  },
} satisfies ProcedureTable;

/** A note without the name of its author: clients could put in any name. */
const asNote = (note: object): object => Object.fromEntries(Object.entries(note).filter(([name]) => OF_NOTE.includes(name)));

/** Packs the photos. Answers the name of the archive, and how many are in it: those without an original file here are left out. */
async function pack(
  backend: Backend,
  caller: Caller,
  photos: EntityBase[],
  names: PhotoNames,
  tell: (done: number) => void,
): Promise<{ name: string; count: number }> {
  const store = new FileStore(backend.settings.dataDir);
  // An error counts as a missing file, so one bad address does not end the archive.
  const find = (photo: EntityBase) => originalOf(store, caller.tenantId, photo['value']).catch(() => undefined);
  let bytes = 0;
  // The sizes are needed before packing, as inRoom takes their sum. A file that two photos share
  // counts twice, since each photo has its own entry.
  for (const photo of photos) {
    const original = await find(photo);
    if (original) bytes += (await stat(original.path)).size;
  }
  if (!bytes) throw notFound('PHOTOSNOTFOUND');
  // The archive is as large as its photos, and takes that room for a week.
  const { name, path } = await newArchive(backend);
  let [told, count] = [0, 0];
  // These are functions, so a file is looked up again only when packFiles gets to it. Running one
  // changes count and told, so it may run only once, and count is complete only after packFiles.
  const files = photos.map((photo, done) => async () => {
    const original = await find(photo);
    // told starts at 0, so the first photo reports at once. done is the place in the list,
    // beginning with 0, so these messages stay below the total; the caller sends the final one.
    if (Date.now() - told >= TELL_EVERY_MS) {
      told = Date.now();
      tell(done);
    }
    if (original) count++;
    return original && { name: names.of(photo, original.ending), path: original.path };
  });
  await inRoom(backend.settings, caller, bytes, () => packFiles(files, path));
  return { name, count };
}

async function tellPeople(
  backend: Backend,
  caller: Caller,
  { mode, emails, url, count, left }: { mode: string; emails: string[]; url: string; count: number; left: number },
) {
  const { tenantId, userId } = caller;
  const { database } = backend;
  // With email only the addresses are told, with notification only the caller, and with any other
  // mode both.
  for (const email of mode === 'notification' ? [] : emails) {
    // A reader without an account in this tenant gets the language of the caller.
    const [reader] = database.collection('user').find({ email }, tenantId);
    const language = languageOf(database, reader?._id ?? userId);
    const numbers = { count, total: count + left };
    const say = wordsFor(backend, tenantId, language);
    const title = left > 0 ? say('%ZIPINPART%', numbers) : say(`%${TITLE}%`);
    const content = { title, actionURL: url, actionText: say('%DOWNLOADZIP%') };
    await backend.outbox.send({ kind: 'mail', to: [email], subject: title, content, links: [url], tenantId });
  }
  if (mode !== 'email')
    await notify(backend, {
      tenantId,
      userIds: [userId],
      ...(left > 0 && { params: { count, total: count + left } }),
      notification: {
        ...(left > 0 ? { title: '%ZIPINPART%', useServerTranslations: true } : { title: TITLE }),
        mode: 'notification',
        body: url,
        data: { url },
      },
    });
}
