/*
 * Checks the picture and file helpers with real image data: a small JPEG is drawn on a canvas,
 * sent through a helper and decoded again by the browser. Its size and one sampled colour then
 * tell whether it lies as stored or was turned. The device tests change the shared `runtime` to
 * act as iOS or Android and put their files in place through the native bridge.
 */
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import piexif from 'piexifjs';
import { clearExifOrientation } from './exif';
import { base64ToBlob, copyLocalFile, isAnyFileTooLarge, readFileAs, resolveLocalFile, safeFileName } from './files';
import { resizeImageDataUrl, resizeImageFile } from './resize-image';

/** A picture of 40 by 20 pixels, red on the left and white on the right, with a note to turn it by 90 degrees. */
function turnedPhoto(): string {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [40, 20];
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'white';
  context.fillRect(0, 0, 40, 20);
  context.fillStyle = 'red';
  context.fillRect(0, 0, 20, 20);
  // Orientation 6 has the browser turn the picture clockwise, so 40 by 20 is shown as 20 by 40
  // with the red left half on top.
  const exif = piexif.dump({ '0th': { [piexif.ImageIFD.Orientation]: 6, [piexif.ImageIFD.Make]: 'Camera' } });
  return piexif.insert(exif, canvas.toDataURL('image/jpeg', 1));
}

/** Width, height and the colour in the middle of the upper half. */
async function look(url: string): Promise<unknown[]> {
  const image = new Image();
  image.src = url;
  await image.decode();
  const context = document.createElement('canvas').getContext('2d')!;
  context.drawImage(image, 0, 0);
  // Turned, the sample is at (10, 10), within the red; as stored it is at (20, 5), the first
  // column of white. Green tells them apart, being near 0 in red and near 255 in white.
  const [, green] = context.getImageData(image.naturalWidth / 2, image.naturalHeight / 4, 1, 1).data;
  return [image.naturalWidth, image.naturalHeight, green! < 128 ? 'red' : 'white'];
}

describe('pictures', () => {
  it('get smaller, keep their camera and stand upright', async () => {
    const photo = turnedPhoto();
    expect(await look(photo)).toEqual([20, 40, 'red']);
    // The limit of 20 halves the upright 20 by 40 to 10 by 20.
    const resized = await resizeImageDataUrl(photo, 100, 20);
    expect(await look(resized)).toEqual([10, 20, 'red']);
    // The pixels are turned by now, so a 6 left in the notes would turn the picture a second time.
    expect(piexif.load(resized)['0th']).toMatchObject({ [piexif.ImageIFD.Make]: 'Camera', [piexif.ImageIFD.Orientation]: 1 });
  });

  it('lose the note to turn them, and only that', async () => {
    const bytes = await base64ToBlob(turnedPhoto()).arrayBuffer();
    // The helper writes into the buffer it gets, so it works on a copy and `bytes` keeps its note.
    const cleared = new Blob([clearExifOrientation(bytes.slice(0))], { type: 'image/jpeg' });
    expect(await look(URL.createObjectURL(cleared))).toEqual([40, 20, 'white']);
    expect(cleared.size).toBe(bytes.byteLength);
    // These 40 bytes end within the tables of the notes. Reading on throws inside the helper,
    // which catches this and returns the same buffer.
    const broken = bytes.slice(0, 40);
    expect(clearExifOrientation(broken)).toBe(broken);
  });

  it('stay as they are without a limit, and cannot be made of other files', async () => {
    const file = new File(['no picture'], 'a.png', { type: 'image/png' });
    expect(await resizeImageFile(file)).toBe(file);
    await expect(resizeImageFile(file, 10)).rejects.toBeDefined();
  });
});

it('reads data addresses also with line breaks', async () => {
  // The break splits the Base64 text after "hé"; it must neither spoil the bytes nor come back in
  // the new address.
  const blob = base64ToBlob('data:text/plain;base64,aMOp\r\n bGxv');
  expect([blob.type, await readFileAs(blob, 'text'), await readFileAs(blob)]).toEqual([
    'text/plain',
    'héllo',
    'data:text/plain;base64,aMOpbGxv',
  ]);
});

it('finds files that are too large', async () => {
  // The contents have 5 and 7 bytes; the address counts by its content, not by its own length. A
  // file of exactly the limit still passes.
  const files = [new Blob(['12345']), 'data:text/plain,1234567'];
  expect([await isAnyFileTooLarge(files, 7), await isAnyFileTooLarge(files, 6), await isAnyFileTooLarge(null)]).toEqual([
    false,
    true,
    false,
  ]);
});

it('keeps names within their folder', () => {
  // Each separator and each run of dots becomes one underscore, which gives `____a_b_c_ d.pdf`.
  expect(safeFileName('../../a/b\\c.. d.pdf')).not.toMatch(/[/\\]|\.\./);
});

describe('on a device', () => {
  const played = { ...runtime };
  afterEach(() => Object.assign(runtime, played));

  it('finds files in the place to which an update of the app has moved them', async () => {
    Object.assign(runtime, { native: true, os: 'ios' });
    const { files } = nativeBridge();
    const root = 'file:///var/mobile/Containers/Data/Application/';
    vi.spyOn(files, 'folder').mockImplementation((name) => Promise.resolve(`${root}NEW/Library/${name}/`));
    await files.write(`${root}NEW/Library/images/a.jpg`, new Blob(['a']));
    expect(await resolveLocalFile('/var/mobile/Containers/Data/Application/OLD/Library/images/a.jpg')).toBe(
      `${root}NEW/Library/images/a.jpg`,
    );
    // This file is in neither container, and the error of the first search is the one that comes
    // out.
    await expect(resolveLocalFile(`${root}OLD/Library/images/b.jpg`)).rejects.toThrow('NOT_FOUND_ERR');
    vi.restoreAllMocks();
  });

  it('copies a file, turned or not', async () => {
    Object.assign(runtime, { native: true, os: 'android' });
    const { files } = nativeBridge();
    const photo = base64ToBlob(turnedPhoto());
    await files.write('file:///camera/a.jpg', photo);
    // On Android the first call rewrites the file without its note, while `skipExifFix` in the
    // second copies it as it is.
    const copies = await Promise.all([
      copyLocalFile('file:///camera/a.jpg', false, '-x'),
      copyLocalFile('file:///camera/a.jpg', true),
    ]);
    expect(copies[0]).toMatch(/\/images\/[\w-]+-x\.jpg$/);
    expect(copies[1]).toMatch(/\/images\/[\w-]+\.jpg$/);
    const seen = await Promise.all(copies.map(async (copy) => look(URL.createObjectURL(await files.read(copy)))));
    expect(seen).toEqual([
      [40, 20, 'white'],
      [20, 40, 'red'],
    ]);
  });
});
