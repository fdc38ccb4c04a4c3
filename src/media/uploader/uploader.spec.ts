/*
 * Checks the uploader through its drop area instead of its dialog. The shared field contract
 * covers what the element does as a form field, and the test below covers which files are taken
 * and which message explains a refusal.
 */
import { html } from 'lit';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxFormUploader } from './zux-form-uploader';
import './zux-form-uploader';

const file = (name: string, size = 1, type = ''): File => new File(['x'.repeat(size)], name, { type });

async function drop(element: HTMLElement, ...files: File[]): Promise<void> {
  const dataTransfer = new DataTransfer();
  for (const one of files) dataTransfer.items.add(one);
  // A real drop event reaches the same code as a user's drop; cancelable lets its preventDefault
  // take effect.
  element.shadowRoot?.querySelector('.drop')?.dispatchEvent(new DragEvent('drop', { dataTransfer, cancelable: true }));
  await settled(element);
}

const CHOSEN = file('b.csv');
holdsFieldContract('zux-form-uploader', { value: CHOSEN, enter: (element) => drop(element, CHOSEN) });

it('takes the files that fit, and says why others do not', async () => {
  const element = await mount<ZuxFormUploader>(html`
    <zux-form-uploader multiple maxFiles="2" maxFileSize="0.01KB" .extensions=${['csv', 'image/*']}></zux-form-uploader>
  `);
  const reports: string[][] = [];
  element.addEventListener('inputChanged', (event) =>
    reports.push((event as CustomEvent<File[]>).detail.map(({ name }) => name)),
  );
  const refusal = (): string => element.shadowRoot?.querySelector('.refusal')?.textContent ?? '';
  const seen: string[] = [];
  // Three drops in order, as each depends on the files kept before. 0.01KB is 10 bytes, so 11
  // bytes are too many. After a.csv one place is left, which b.HEIC takes and c.csv misses.
  for (const files of [[file('a.csv'), file('a.exe')], [file('large.csv', 11)], [file('b.HEIC'), file('c.csv')]]) {
    await drop(element, ...files);
    seen.push(refusal());
  }
  await element.finishInput();
  expect(seen).toEqual(['FILEKINDREFUSED', 'FILETOOLARGE', 'TOOMANYFILES']);
  expect(reports).toEqual([['a.csv'], ['a.csv', 'b.HEIC']]);
  unmountAll();
});
