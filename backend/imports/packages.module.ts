/** Stands in for the service that plays courses made elsewhere: it takes their packages and knows what they are called. */
import { serviceRoutes } from '@contract/routes';
import { type UnzipFileInfo, strFromU8, unzipSync } from 'fflate';
import type { BackendModule } from '../backend';
import { newId } from '../database/ids';
import { notFound } from '../errors';
import { readFile } from './read-file';

const MANIFEST = 'imsmanifest.xml';
/** In bytes. A file that says less of itself than it holds unpacks no further than what is packed allows. */
const LARGEST_MANIFEST = 1024 ** 2;
const LARGEST_PACKED = 64 * 1024;
const LONGEST_TITLE = 300;
/**
 * An hour after it was handed in an import is forgotten, and its id is then answered as unknown.
 */
const KEPT_MS = 60 * 60 * 1000;

interface Status {
  status: 'RUNNING' | 'COMPLETE' | 'ERROR';
  message?: string;
  importResult?: { course: { _id: string; title: string } };
}

export const packagesModule: BackendModule = {
  name: 'packages',
  start(backend) {
    const imports = new Map<string, { userId: string; status: Status }>();
    backend.serve(serviceRoutes.importCourse, async (_, call) => {
      const { userId } = call.caller;
      const bytes = await readFile(call);
      const jobId = newId();
      // The package is read before the id is handed out, so the first question about it already
      // meets COMPLETE or ERROR.
      imports.set(jobId, { userId, status: statusOf(bytes) });
      setTimeout(() => imports.delete(jobId), KEPT_MS).unref();
      return { jobId };
    });
    backend.serve(serviceRoutes.courseImport, (_, { params, caller }) => {
      const entry = imports.get(params['id'] ?? '');
      // A missing entry has no user, so an unknown id and somebody else's import get the same
      // answer.
      if (entry?.userId !== caller.userId) throw notFound('There is no such import');
      return entry.status;
    });
  },
};

function statusOf(bytes: Uint8Array): Status {
  try {
    // The filter decides before anything is unpacked, so only the manifest costs memory. The name
    // must match in full: a manifest within a folder, or one over either limit, ends in the same
    // message as none.
    const isManifest = ({ name, size, originalSize }: UnzipFileInfo): boolean =>
      name === MANIFEST && size <= LARGEST_PACKED && originalSize <= LARGEST_MANIFEST;
    const manifest = unzipSync(bytes, { filter: isManifest })[MANIFEST];
    if (!manifest) return { status: 'ERROR', message: `The package has no ${MANIFEST}` };
    // The first title wins: "<title> Fire safety </title>" gives "Fire safety". One that is blank
    // after trimming, or missing, becomes "Course".
    const title = /<title>([^<]*)<\/title>/i.exec(strFromU8(manifest))?.[1]?.trim().slice(0, LONGEST_TITLE);
    return { status: 'COMPLETE', importResult: { course: { _id: newId(), title: title || 'Course' } } };
  } catch {
    return { status: 'ERROR', message: 'The package is damaged' };
  }
}
