/*
 * Checks which values pass as files still to be sent, and what title and icon the rows of a
 * document list get.
 */
import { TestBed } from '@angular/core/testing';
import { FilesService } from './files.service';

describe('FilesService', () => {
  it.each<[unknown, boolean]>([
    [new File(['plan'], 'plan.pdf'), true],
    ['data:application/pdf;base64,AAAA', true],
    ['file:///storage/emulated/0/images/shelf.jpg', true],
    ['/var/mobile/Containers/Data/Application/1/Library/shelf.jpg', true],
    ['https://media.example/upload/shelf.jpg', false],
    // Texts that only look like addresses of files.
    ['data: 14 bottles, 3 missing', false],
    ['file under "done"', false],
    ['file://server/plans/spring.pdf', false],
    [{ _downloadURL: 'https://media.example/plan.pdf' }, false],
    [null, false],
  ])('takes %s for a file to send: %s', (value, isLocal) => {
    expect(TestBed.inject(FilesService).isImageFile(value)).toBe(isLocal);
  });

  it('titles the rows of document lists', () => {
    const rows = [
      { _id: 'a', name: 'Plans', fftype: 'folder' },
      { _id: 'b', _filename: 'Opening hours.pdf', fftype: 'file' },
    ];
    // The second row has no `name`: its title comes from `_filename`, its icon from the extension.
    const { data } = TestBed.inject(FilesService).getFilesTransform()({ count: 2, data: rows });
    expect(data).toMatchObject([
      { title: 'Plans', icon: 'folder' },
      { title: 'Opening hours.pdf', icon: 'file-pdf' },
    ]);
  });
});
