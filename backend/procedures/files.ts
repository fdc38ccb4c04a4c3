/** Copies a file from an outside address into the tenant's own storage. */
import { Readable } from 'node:stream';
import type { Call, ProcedureTable } from '../backend';
import { takeRoom } from '../work/disk-room';
import { elsewhere } from '../work/shares';
import { readAddress } from '../media/addresses';
import { FileStore } from '../media/file-store';
import { keepUpload } from '../media/receive';
import { fetchOutside } from '../media/remote-file';
import { checkShape } from '../http/shapes';

const STEP = 1024 ** 2;

export const procedures = {
  copyRemoteFile: async (params, call) => {
    checkShape(params, { url: 'text' });
    const { settings } = call.backend;
    const { tenantId, userId } = call.caller;
    // Files never change, so the tenant's own need no copy.
    if (readAddress(params.url)?.tenantId === tenantId) return { url: params.url };
    return elsewhere(async () => {
      const { content, name } = await fetchOutside(params.url);
      const store = new FileStore(settings.dataDir);
      const { url } = await keepUpload(store, tenantId, Readable.from(counted(content, call)), name, userId);
      return { url };
    });
  },
} satisfies ProcedureTable;

/** Takes room on the disk while the file arrives: before its end nobody knows how long it is. */
async function* counted(content: AsyncIterable<Buffer>, { backend, caller }: Call) {
  let bytes = 0;
  for await (const chunk of content) {
    bytes += chunk.length;
    if (bytes >= STEP) {
      await takeRoom(backend.settings, caller, bytes);
      bytes = 0;
    }
    yield chunk;
  }
}
