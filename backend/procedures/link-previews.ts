/** Title and picture of the pages to which links in people's texts lead. */
import { isOwnHost } from '../http/hosts';
import type { ProcedureTable } from '../backend';
import { fetchOutside } from '../media/remote-file';
import { previewOf, readBeginning } from '../features/outside/page-preview';
import { elsewhere } from '../work/usage';

export const procedures = {
  getLinkPreview: async (params, { backend, caller }) => {
    const { link } = params;
    // The client's own pages show nothing to somebody who is not signed in, so the preview shows the company.
    if (URL.canParse(link) && isOwnHost(new URL(link).host, backend.settings)) {
      const tenant = backend.database.collection('tenants').get(caller.tenantId);
      const image = (tenant?.['icon'] as { _downloadURL?: string } | undefined)?._downloadURL;
      return { url: link, title: String(tenant?.['title'] ?? tenant?.['name'] ?? link), ...(image && { image }) };
    }
    try {
      const page = await elsewhere(async () => readBeginning((await fetchOutside(link)).content));
      return previewOf(page, link);
    } catch {
      return { url: link, title: link, error: true };
    }
  },
} satisfies ProcedureTable;
