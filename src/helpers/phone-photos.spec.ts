/*
 * Runs asDrawable and allDrawable on real picture bytes, and reads the colours of the results back
 * from a canvas. The decoding is done by the real jpegOf, but on the page: a stub for Worker hands
 * out a Decoder that answers by the same message event. The address of the decoder library depends
 * on the base element of the document, which is put in place before the tests and moved by one of
 * them.
 */
import { encodeImage } from 'utif2';
import { allDrawable, asDrawable, sentAddress } from './phone-photos';
import { jpegOf } from './photo-decoder';
import type { DecodeRequest } from './photo-decoder.worker';

/** Two pictures, of which the second is the photo: red, green, blue and yellow, with the notes of a camera. */
// prettier-ignore
const PHOTO = [
  'AAAAKGZ0eXBoZWljAAAAAG1pZjFoZWljbWlhZm1pZjFoZWljbWlhZgAAAlBtZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAAA5waXRtAAAAAA',
  'ACAAAARmlsb2MAAAAAREAAAwABAAAAAAKAAAEAAAAAAAAAGAACAAAAAAKYAAEAAAAAAAAA6QADAAAAAAOBAAEAAAAAAAAAwAAAAE1paW5mAAAAAAADAAAAFWluZmUCAAAA',
  'AAEAAGh2YzEAAAAAFWluZmUCAAAAAAIAAGh2YzEAAAAAFWluZmUCAAABAAMAAEV4aWYAAAABaGlwcnAAAAFDaXBjbwAAAHVodmNDAQNwAAAAAAAAAAAAHvAA/P34+AAADw',
  'MgAAEAGEABDAH//wNwAAADAJAAAAMAAAMAHroCQCEAAQAoQgEBA3AAAAMAkAAAAwAAAwAeoDCBBZbqSSmubAgAAAMACAAAAwAIQCIAAQAHRAHBcrAiQAAAABRpc3BlAAAA',
  'AAAAAGAAAABAAAAAEHBpeGkAAAAAAwgICAAAAHVodmNDAQNwAAAAAAAAAAAAHvAA/P34+AAADwMgAAEAGEABDAH//wNwAAADAJAAAAMAAAMAHroCQCEAAQAoQgEBA3AAAA',
  'MAkAAAAwAAAwAeoDCBBZbqSSmubAgAAAMACAAAAwAIQCIAAQAHRAHBcrAiQAAAABRpc3BlAAAAAAAAAGAAAABAAAAAEHBpeGkAAAAAAwgICAAAAAlpcm90AwAAAB1pcG1h',
  'AAAAAAAAAAIAAQOBAoMAAgSEBYaHAAAAGmlyZWYAAAAAAAAADmNkc2MAAwABAAIAAAHJbWRhdAAAABQoAa8J4CGFNKXePEg+zroWxFlCMAAAAOUoAa8J4OMMm1Ef//x5tv',
  '/+T5L//sIbB5k8i/3t9t/1ByK/w8k2W4vBFR+wXT7iOoJ/JsCau86XgAkrTN5C89/G984cgIBgAGkVpLzdRkmr94zo7ZfU1Fw0tkiOEGd50Ag/DNwua3//3ylNHg6Kt/LS',
  'qkTD5AYP9l3XWtVL/0bvMvMwZipnuynf9/I9B3YRpeXqAuKF1PeE1XB3gKw5L/+Jjt/8JJif1WBNdzbFtxo1N7KtT6V0O+m5Wdf9Z111gAH6Lb/Q0QlP7lTTXPY+n3fk4Y',
  'APv7PfdGsJu2HpiVFJe6RLdEEVAAAAAE1NACoAAAAIAAYBEgADAAAAAQAGAAABGgAFAAAAAQAAAFYBGwAFAAAAAQAAAF4BKAADAAAAAQACAAACEwADAAAAAQABAACHaQAE',
  'AAAAAQAAAGYAAAAAAAAASAAAAAEAAABIAAAAAQAFkAAABwAAAAQwMjMykAMAAgAAABQAAACokQEABwAAAAQBAgMAoAAABwAAAAQwMTAwoAEAAwAAAAH//wAAAAAAADIwMj',
  'Y6MDU6MDQgMTA6MTE6MTIA',
].join('');
const bytes = Uint8Array.from(atob(PHOTO), (letter) => letter.charCodeAt(0));
/**
 * The file gets no type, so asDrawable has to recognise it by its first bytes.
 */
const photo = (name = 'IMG_0001.HEIC', content = bytes): File => new File([content], name);

/** Decodes in place of the worker, which can't be started in specs. */
class Decoder extends EventTarget {
  readonly terminate = vi.fn();
  async postMessage({ file, ...kind }: DecodeRequest) {
    // Both outcomes become an answer, as decode waits for a message. An error leaves the file
    // undecoded, whereas an answer with neither error nor JPEG makes asDrawable throw damage.
    const answer = await jpegOf(file, kind).then(
      (jpeg) => ({ jpeg }),
      (error: unknown) => ({ error: String(error) }),
    );
    this.dispatchEvent(new MessageEvent('message', { data: answer }));
  }
}
const BrowserWorker = Worker;
// This can't be an arrow function, as it is called with new; the object that it returns takes the
// place of the new one. Workers that aren't modules still get the browser's own class.
vi.stubGlobal('Worker', function (address: URL | string, options?: WorkerOptions) {
  return options?.type === 'module' ? new Decoder() : new BrowserWorker(address, options);
});
/**
 * It goes first in the head because the first base with an address decides document.baseURI.
 */
const base = Object.assign(document.createElement('base'), { href: '/' });
document.head.prepend(base);

async function coloursOf(file: File): Promise<[width: number, height: number, colours: string[]]> {
  const picture = await createImageBitmap(file);
  const { width, height } = picture;
  const context = new OffscreenCanvas(width, height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  const at = (x: number, y: number): string => {
    const parts = [...context.getImageData(x * width, y * height, 1, 1).data].slice(0, 3);
    // One digit each for red, green and blue, so "110" is yellow. The coarse threshold absorbs the
    // small colour shifts of JPEG.
    return parts.map((part) => (part > 128 ? 1 : 0)).join('');
  };
  return [width, height, [at(0.1, 0.1), at(0.9, 0.1), at(0.1, 0.9), at(0.9, 0.9)]];
}

it('makes a JPEG of a photo that this browser can’t draw, upright and with its date', async () => {
  // This needs a browser that can't draw HEIC: otherwise asDrawable returns the file unchanged,
  // under its old name.
  const file = await asDrawable(photo());
  expect([file.name, file.type]).toEqual(['IMG_0001.jpg', 'image/jpeg']);
  expect(await coloursOf(file)).toEqual([64, 96, ['100', '010', '001', '110']]);
  expect(await file.text()).toContain('2026:05:04 10:11:12');
});

it('does the same for scans, and leaves to the server what it does not know', async () => {
  // Four bytes make a pixel: 0, 255, 0, 255 is opaque green, for 8 by 4 pixels.
  const pixels = new Uint8Array(8 * 4 * 4).map((_, at) => (at % 4 === 1 || at % 4 === 3 ? 255 : 0));
  const scan = new Uint8Array(encodeImage(pixels, 8, 4));
  expect(await coloursOf(await asDrawable(photo('A3.tif', scan)))).toEqual([8, 4, ['010', '010', '010', '010']]);
  // The text begins like a TIFF, so it reaches the decoder, which fails with an error. The file
  // therefore keeps its name and only gets a type.
  const strange = await asDrawable(
    photo('A3.tif', new TextEncoder().encode('II*\0 and nothing that is known') as Uint8Array<ArrayBuffer>),
  );
  expect([strange.name, strange.type]).toEqual(['A3.tif', 'image/tiff']);
});

it('leaves out the damaged ones of several, and says which they are', async () => {
  const told = vi.fn();
  // The second still begins as a photo but is cut short. The third has no known beginning, so it
  // passes without being decoded, although it is no whole picture either.
  const chosen = [photo('1.heic'), photo('2.heic', bytes.slice(0, 600)), photo('3.jpg', bytes.slice(40, 60))];
  expect((await allDrawable(chosen, told)).map(({ name }) => name)).toEqual(['1.jpg', '3.jpg']);
  // One call tells all damaged names together, as a single list.
  expect(told.mock.calls).toEqual([[['2.heic']]]);
});

it('keeps a photo as it is where the decoder does not load, as without a network', async () => {
  // asDrawable works out the library's address at each call, so moving the base is enough to make
  // loading fail.
  base.href = '/nowhere/';
  const file = await asDrawable(photo());
  // Put back before the expectations, so that a failing one doesn't leave the wrong base to later
  // tests.
  base.href = '/';
  expect([file.name, file.type, file.size]).toEqual(['IMG_0001.HEIC', 'image/heic', bytes.length]);
});

it('downloads such a file as it was sent', () => {
  const endings = ['a.HEIC', 'a.heif', 'scan.tiff', 'a.jpg'].map((name) =>
    sentAddress(`${location.origin}/cloudinary/t1/upload/1.jpg`, name).split('.').pop(),
  );
  // Both HEIC endings become "heic" and "tiff" becomes "tif", while a name that is no phone photo
  // leaves the address alone.
  expect(endings).toEqual(['heic', 'heic', 'tif', 'jpg']);
});
