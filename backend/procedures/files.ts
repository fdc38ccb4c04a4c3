/** Copies a file from an outside address into the tenant's own storage. */
import type { ProcedureTable } from '../backend';
import { readAddress } from '../media/addresses';
import { FileStore } from '../media/file-store';
import { keepUpload } from '../media/receive';
import { fetchOutside } from '../media/remote-file';
import { elsewhere } from '../work/usage';

export const procedures = {
  copyRemoteFile: async (params, { backend, caller }) => {
    // Files never change, so the tenant's own need no copy.
    if (readAddress(params.url)?.tenantId === caller.tenantId) return { url: params.url };
    return elsewhere(async () => {
      const { content, name } = await fetchOutside(params.url);
      const { url } = await keepUpload(new FileStore(backend.settings.dataDir), caller, content, name);
      return { url };
    });
  },
} satisfies ProcedureTable;
