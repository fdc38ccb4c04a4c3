/** Stands in for the service that plays courses made elsewhere: it takes their packages and knows what they are called. */
import { serviceRoutes } from '@contract/routes';
import { unzipSync, strFromU8 } from 'fflate';
import type { BackendModule } from '../backend';
import { newId } from '../database/ids';
import { notFound } from '../errors';
import { readFile } from './read-file';

const MANIFEST = 'imsmanifest.xml';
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
      imports.set(jobId, { userId, status: statusOf(bytes) });
      setTimeout(() => imports.delete(jobId), KEPT_MS).unref();
      return { jobId };
    });
    backend.serve(serviceRoutes.courseImport, (_, { params, caller }) => {
      const entry = imports.get(params['id'] ?? '');
      if (entry?.userId !== caller.userId) throw notFound('There is no such import');
      return entry.status;
    });
  },
};

function statusOf(bytes: Uint8Array): Status {
  try {
    const manifest = unzipSync(bytes, { filter: ({ name }) => name === MANIFEST })[MANIFEST];
    if (!manifest) return { status: 'ERROR', message: `The package has no ${MANIFEST}` };
    const title = /<title>\s*([^<]*?)\s*<\/title>/i.exec(strFromU8(manifest))?.[1];
    return { status: 'COMPLETE', importResult: { course: { _id: newId(), title: title || 'Course' } } };
  } catch {
    return { status: 'ERROR', message: 'The package is damaged' };
  }
}
