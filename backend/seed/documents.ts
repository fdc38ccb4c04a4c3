/** The folders and files that head office and the first region share with their stores. */
import type { EntityBase } from '@contract/wire';
import type { Seed } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { drawingName } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import { documentTree, type PlannedFolder } from './texts/documents';
import { daysAgo } from './times';

/**
 * Turns the planned document tree into folder and file records for one tenant. fill walks the tree
 * from the top, pushing a folder, then its files, then its inner folders, and all its calls append
 * to the same two arrays. Ids and dates come from the length of these arrays at that moment, so
 * inserting or moving an entry in the tree changes those of the entries after it.
 */
const PDF = 'application/pdf';
const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
const EXCEL = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** The files behind the documents, with their types and sizes in bytes. */
const CONTENTS: Record<string, [file: string, mimeType: string, size: number]> = {
  guide: ['demo-shelf-guide.pdf', PDF, 24_365],
  handbook: ['demo-handbook.pdf', PDF, 230192],
  checklist: ['demo-opening-checklist.docx', WORD, 1446],
  prices: ['demo-price-list.xlsx', EXCEL, 1968],
  film: ['demo-full-shelf.webm', 'video/webm', 411_967],
  sound: ['demo-chime.wav', 'audio/wav', 26_504],
};
/** These are played by the client itself, so the viewing service does not get them. */
const PLAYED = ['film', 'sound'];

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  const { signIns, companyGroupId, officeGroupId, regionGroupId, regions } = organisationOf(context);
  // The pattern for drawing names in drawing-names.ts takes lower-case letters and digits, so the
  // colour loses its first character and its capitals: '#7577FF' becomes '7577ff'.
  const colour = brandOf(tenant.edition).colour.slice(1).toLowerCase();
  const folders: EntityBase[] = [];
  const files: EntityBase[] = [];

  const fill = (
    { name, region, files: names = [], folders: inner = [] }: PlannedFolder,
    parent?: string,
    above?: string,
  ): void => {
    // A folder marked as regional is shared with the group of the first region; another one takes
    // over the group of the folder above it, or companyGroupId at the top.
    const group = region ? regionGroupId(regions[0]!) : (above ?? companyGroupId);
    const author = region ? signIns.region : signIns.office;
    const access = { group: [group], _acl: { groups: { r: [group], w: [officeGroupId] }, creator: author._id } };
    const _id = id('folder', folders.length);
    // The first folder gets 320 days, the second 300; a tree of up to 17 folders keeps the count
    // at 0 or more.
    const _ect = daysAgo(today, 320 - folders.length * 20, 9);
    folders.push({ _id, name, ...(parent && { parent }), ...access, _ect, _lmt: _ect });
    for (const [title, kind] of names) {
      // A kind is a key of CONTENTS or a drawing with its word: 'shelf a1' and the colour '7577ff'
      // give drawn-shelf-7577ff-a1.jpg. A first word other than 'shelf' gives a display.
      const [drawn, word = ''] = kind.split(' ');
      const picture = `${drawingName(drawn === 'shelf' ? 'shelf' : 'display', colour, word)}.jpg`;
      const [file, mimeType, size] = CONTENTS[kind] ?? [picture, 'image/jpeg', 48_000];
      const date = daysAgo(today, (files.length * 7) % 300, 8 + (files.length % 9));
      const hasView = CONTENTS[kind] && !PLAYED.includes(kind);
      files.push({
        _id: id('document', files.length),
        _filename: `${title}.${file.split('.').pop()}`,
        _downloadURL: fileAddress(tenant._id, file),
        mimeType,
        size,
        folder: _id,
        origin: 'document',
        tags: [],
        ...access,
        ...(hasView && { boxId: `${tenant._id}-${file.split('.')[0]}` }),
        _ect: date,
        _lmt: date,
      });
    }
    for (const one of inner) fill(one, _id, group);
  };
  for (const folder of documentTree) fill(folder);
  if (tenant.edition === 'tolvarin') {
    // A sheet for whoever imports new stores: five of its addresses are wrong.
    const date = daysAgo(today, 3, 9);
    // The write list is empty here, while the entries of the tree name the office group in theirs.
    const access = { group: [officeGroupId], _acl: { groups: { r: [officeGroupId], w: [] }, creator: signIns.office._id } };
    files.push({
      _id: id('document', 'new stores'),
      _filename: 'New stores.xlsx',
      folder: folders.at(-1)!._id,
      origin: 'document',
      tags: [],
      _downloadURL: fileAddress(tenant._id, 'demo-new-stores.xlsx'),
      mimeType: EXCEL,
      size: 12_478,
      boxId: `${tenant._id}-demo-new-stores`,
      ...access,
      _ect: date,
      _lmt: date,
    });
  }
  return { folders, files };
};
