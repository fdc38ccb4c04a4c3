/*
 * Runs asDrawable against an imitated host element, added for each case and removed even after a
 * failure, and checks separately which address sentAddress gives for the original.
 */
import { asDrawable, sentAddress } from './phone-photos';

const START = '\0\0\0\x18ftypheic';
const MEDIA = `${location.origin}/cloudinary/t1/upload/`;
const JPEG = 'data:image/jpeg;base64,/9j/';

/** Chooses a file whose name and type say nothing, and imitates an application that answers its upload. */
async function choose(content: string, upload: () => Promise<unknown>): Promise<string[]> {
  const host = Object.assign(document.createElement('zux-app'), { getAsyncExtraData: upload });
  document.body.append(host);
  try {
    const { name, type } = await asDrawable(new File([content], 'IMG_0001.HEIC'));
    return [name, type];
  } catch (error) {
    return [(error as Error).name];
  } finally {
    host.remove();
  }
}

it('gets a JPEG for a photo that this browser can’t draw, refuses a damaged one, and keeps it without a network', async () => {
  expect(await choose(START, async () => ({ url: JPEG }))).toEqual(['IMG_0001.jpg', 'image/jpeg']);
  // The answered address still ends in heic, so isUnreadable holds, and the damage error is thrown
  // on instead of ending in the unchanged photo.
  expect(await choose(START, async () => ({ url: `${MEDIA}1.heic` }))).toEqual(['InvalidStateError']);
  expect(await choose(START, () => Promise.reject(new Error('No network')))).toEqual(['IMG_0001.HEIC', 'image/heic']);
  const upload = vi.fn();
  // Neither known beginning matches, so the file comes back before any upload, its type still
  // empty.
  expect(await choose('\xff\xd8 a JPEG with a wrong name', upload)).toEqual(['IMG_0001.HEIC', '']);
  expect(upload).not.toHaveBeenCalled();
});

it('downloads such a file as it was sent', () => {
  // Both HEIC endings become heic and tiff becomes tif, while a.jpg leaves the address untouched.
  const endings = ['a.HEIC', 'a.heif', 'scan.tiff', 'a.jpg'].map((name) => sentAddress(`${MEDIA}1.jpg`, name).split('.').pop());
  expect(endings).toEqual(['heic', 'heic', 'tif', 'jpg']);
});
