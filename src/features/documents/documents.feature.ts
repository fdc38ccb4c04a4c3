import { runtime } from '@core/platform/runtime';
import { loadAhead } from '@helpers/load-ahead';
import { type Feature, isOnline } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./document-utils.service').then((m) => m.DocumentUtilsService),
  'showDocuments', 'showFolderDetail', 'showDocumentViewer',
);

const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, document: { _id: string }, host) => utils.showDocumentViewer(document, host),
  openById: (utils, id, _, host) => utils.showRecordById('files', id, host),
};

/** Loads ahead what opens documents, so that the phone can also show them offline. */
function loadOpeners(): void {
  for (const load of [
    () => import('./document-utils.service'),
    () => import('./document-viewer.page'),
    () => import('./folder.page'),
  ]) {
    loadAhead(load);
  }
}

/** Documents that the tenant gives its users to read. */
export const documentsFeature: Feature = {
  flows,
  pages: [
    {
      path: 'documents',
      canMatch: [() => runtime.layout === 'mobile'],
      loadComponent: () => {
        loadOpeners();
        return import('./documents.mobile').then((m) => m.DocumentsMobilePageComponent);
      },
    },
    {
      path: 'documentsedit',
      canMatch: [() => runtime.layout !== 'mobile'],
      loadComponent: () => import('./managed-documents.page').then((m) => m.AppDocumentsPageComponent),
    },
    // The web and the phone have different addresses, and a link may come from the other one.
    { path: 'documents', redirectTo: 'documentsedit' },
    { path: 'documentsedit', redirectTo: 'documents' },
  ],
  hostRequests: {
    // Lets the user choose a document for a message.
    'show-document': async (utils) => {
      const picked = await utils.showDocuments(true);
      return picked?.data ? { data: picked.data } : null;
    },
  },
  recordOpeners: { file: opener, files: opener },
  homeWidgets: [
    {
      name: 'DOCUMENTS',
      icon: 'folder',
      position: 78,
      web: true,
      mobile: true,
      permissions: ['canViewDocuments'],
      isPossible: isOnline,
      load: () => import('./home/files-grid.component').then((m) => m.FilesGridComponent),
    },
  ],
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
