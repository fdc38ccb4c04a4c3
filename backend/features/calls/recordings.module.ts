/**
 * Takes recordings in pieces, while they are made. At their end they get what the browser could not write: their length, and
 * where to find each moment. One that ends without a word, since a tab was closed, is completed all the same.
 */
import { recordingRoutes } from '@contract/calls';
import type { EntityBase } from '@contract/wire';
import { fileTypeFromFile } from 'file-type';
import { copyFile, mkdir, open, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Backend, BackendModule, Caller } from '../../backend';
import { every, forEach } from '../../work/clocks';
import { inRoom } from '../../work/disk-room';
import { newId } from '../../database/ids';
import { forbidden, invalid, notFound } from '../../http/errors';
import { mediaTokenOf } from '../../http/serve';
import { mayWatchLive } from '../live/live-videos';
import { completeFilm } from '../../media/films';
import { sendFile } from '../../media/send-file';
import { isOfCall } from './people';
import { EVERY_COMPANY } from '../../database/companies';

/** A recording without a new piece for so long is over: pieces come every five seconds. */
const SILENCE_MS = 60_000;
/** In bytes: so much longer may the list of its moments make a short recording. */
const SPARE = 1024 ** 2;

export const recordingsModule: BackendModule = {
  name: 'recordings',
  start(backend) {
    const { app, database, serve, accounts } = backend;
    for (const type of ['video/webm', 'video/mp4']) {
      app.addContentTypeParser(type, { parseAs: 'buffer' }, (_request, body, done) => done(null, body));
    }
    serve(recordingRoutes.piece, async (bytes, { caller, params }) => {
      return { size: await writePiece(backend, caller, params['id'] ?? '', Number(params['start']), bytes) };
    });
    serve(recordingRoutes.recording, async (_, { params, request, reply }) => {
      // The address may end like the name of a file, which says what kind it is.
      const [id = ''] = (params['id'] ?? '').split('.');
      const recording = database.collection('recordings').get(id);
      const token = mediaTokenOf(request);
      const caller = token ? await accounts.callerOfMediaToken(token) : undefined;
      if (recording?.['isComplete'] !== true || !caller || !mayWatch(backend, recording, caller)) {
        throw forbidden('Only whom it is for may watch it');
      }
      void reply.header('cache-control', 'private, no-store');
      return sendFile(request, reply, pathOf(backend, recording), `video/${String(recording['ending'])}`);
    });
    every(backend, 'recordings', () =>
      forEach(backend, database.collection('recordings').find({ isComplete: false }, EVERY_COMPANY), async (recording) => {
        // Live videos end their recordings themselves.
        if (recording['live']) return;
        const { mtimeMs } = await stat(pathOf(backend, recording)).catch(() => ({ mtimeMs: 0 }));
        if (Date.now() - mtimeMs > SILENCE_MS) await complete(backend, recording);
      }),
    );
  },
};

/** Begins the recording of a call, by its name, or of a live video. */
export async function startRecording(
  backend: Backend,
  caller: Caller,
  about: { room: string } | { live: string },
): Promise<string> {
  const recording = { _id: newId(), _tenantRef: caller.tenantId, userRef: caller.userId, ...about, isComplete: false };
  const path = pathOf(backend, recording);
  await mkdir(join(path, '..'), { recursive: true });
  await (await open(path, 'w')).close();
  await backend.database.collection('recordings').put([recording]);
  return recording._id;
}

/** Writes a piece into the file and answers where the next one begins. */
export async function writePiece(backend: Backend, caller: Caller, id: string, start: number, bytes: unknown): Promise<number> {
  const path = pathOf(backend, ownRecording(backend, caller, id));
  if (!Buffer.isBuffer(bytes) || !Number.isSafeInteger(start) || start < 0) throw invalid('This is no piece of a recording');
  const { size } = await stat(path);
  if (start > size) throw invalid('A piece before this one is missing');
  await inRoom(backend.settings, caller, bytes.length, async () => {
    const file = await open(path, 'r+');
    await file.write(bytes, 0, bytes.length, start).finally(() => file.close());
  });
  return start + bytes.length;
}

export async function removeRecording(backend: Backend, id: string): Promise<void> {
  await backend.database.collection('recordings').delete([id]);
  await rm(pathOf(backend, { _id: id }), { force: true });
}

const mayWatch = ({ database }: Backend, { live, room }: EntityBase, caller: Caller): boolean =>
  live ? mayWatchLive(database, String(live), caller) : isOfCall(database, String(room), caller);

/** Completes a recording; false when nothing was recorded. */
export async function endRecording(backend: Backend, caller: Caller, id: string): Promise<boolean> {
  return complete(backend, ownRecording(backend, caller, id));
}

/** The call's recordings that hold something, the first one first. */
export const recordingsOf = ({ database }: Backend, room: string, { tenantId }: Caller): EntityBase[] =>
  database
    .collection('recordings')
    .find({ room, isComplete: true }, tenantId)
    .sort((one, other) => one._id.localeCompare(other._id));

const pathOf = ({ settings }: Pick<Backend, 'settings'>, { _id }: Pick<EntityBase, '_id'>): string =>
  join(settings.dataDir, 'recordings', _id);

/** Copies the recorded file, for a copy of its record. */
export const copyRecorded = (backend: Pick<Backend, 'settings'>, from: string, to: string): Promise<void> =>
  copyFile(pathOf(backend, { _id: from }), pathOf(backend, { _id: to }));

function ownRecording({ database }: Backend, { userId }: Caller, id: string): EntityBase {
  const recording = database.collection('recordings').get(id);
  if (!recording || recording['isComplete'] === true) throw notFound('This recording has ended');
  if (recording['userRef'] !== userId) throw forbidden('Somebody else makes this recording');
  return recording;
}

/** Recordings that are being completed, which takes a while. */
const completing = new Map<string, Promise<boolean>>();

function complete(backend: Backend, recording: EntityBase): Promise<boolean> {
  const { _id } = recording;
  const work = completing.get(_id) ?? completeNow(backend, recording).finally(() => completing.delete(_id));
  completing.set(_id, work);
  return work;
}

async function completeNow(backend: Backend, recording: EntityBase): Promise<boolean> {
  const { database, app, settings } = backend;
  const path = pathOf(backend, recording);
  const kind = await kindOf(path);
  if (!kind) {
    await removeRecording(backend, recording._id);
    return false;
  }
  const most = 2 * (await stat(path)).size + SPARE;
  const sender = { userId: String(recording['userRef']) };
  const ending = await inRoom(settings, sender, most, () => writeLength(path, most)).catch((error: unknown) => {
    // Then it is watched as it was recorded.
    app.log.warn(error);
    return kind;
  });
  // If this fails, it is tried again by the clock.
  await database.collection('recordings').put([{ ...recording, ending, isComplete: true }]);
  return true;
}

/** Writes the length into the file. Answers the kind of file. */
async function writeLength(path: string, most: number): Promise<'webm' | 'mp4'> {
  const completed = `${path}.completed`;
  try {
    const ending = await completeFilm(path, completed, most);
    await rename(completed, path);
    return ending;
  } finally {
    await rm(completed, { force: true });
  }
}

/** Undefined when nothing was recorded. */
async function kindOf(path: string): Promise<'webm' | 'mp4' | undefined> {
  const found = await fileTypeFromFile(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') throw error;
    return undefined;
  });
  return found && (found.ext === 'webm' ? 'webm' : 'mp4');
}
