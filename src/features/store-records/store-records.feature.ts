/*
 * Registers contacts and notes with the shell: flows, routes, record openers and home widgets.
 * Both routes load the same component and differ only in data.kind, which StoreRecordsPage reads
 * to pick the matching entry of RecordKinds. The flow names must match methods of
 * StoreRecordFlows.
 */
import { type Feature, type RecordOpener, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./store-record.flows').then((m) => m.StoreRecordFlows),
  'showContactCreate', 'showContacts', 'showNoteCreate', 'showNotes',
);

/**
 * The web page comes first and the mobile one second. Both extend StoreRecordsPage, so each can
 * serve both routes.
 */
const loadComponent = pageOf(
  () => import('./store-records.web').then((m) => m.StoreRecordsWebPageComponent),
  () => import('./store-records.mobile').then((m) => m.StoreRecordsPageComponent),
);

/**
 * Binds the collection name, so that one function serves both kinds. The third argument is not
 * needed here and is named only to reach the host.
 */
const openerOf = (collectionName: string): RecordOpener => ({
  openById: (utils, id, _, host) => utils.showRecordById(collectionName, id, host),
});

/** Contacts and notes of stores. */
export const storeRecordsFeature: Feature = {
  flows,
  pages: [
    { path: 'contacts', data: { kind: 'contacts' }, loadComponent },
    { path: 'notes', data: { kind: 'notes' }, loadComponent },
  ],
  recordOpeners: { contacts: openerOf('contacts'), notes: openerOf('notes') },
  homeWidgets: [
    {
      name: 'CONTACTS',
      icon: 'contact',
      position: 80,
      web: true,
      mobile: true,
      load: () => import('./home/contacts-grid.component').then((m) => m.ContactsGridComponent),
      tab: { title: 'CONTACTS', value: 'contacts', position: 40, createText: 'NEWCONTACT' },
    },
    {
      name: 'NOTES',
      icon: 'note',
      position: 85,
      web: true,
      mobile: true,
      isActive: false,
      load: () => import('./home/notes-grid.component').then((m) => m.NotesGridComponent),
      tab: { title: 'NOTES', value: 'notes', position: 50, createText: 'NEWNOTE' },
    },
  ],
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
