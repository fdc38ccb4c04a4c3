/*
 * Tests the photo field in a browser, with the camera, the files and the position of the phone
 * replaced by mocks. A test usually sets up the camera, draws the field together with the overlay
 * controllers, taps in its shadow root and waits for the value, the extra data or a message. The
 * runtime object is shared by all tests, so what one changes there is set back after it. Messages
 * are compared with the keys of the texts.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { keyValueStore } from '@core/platform/key-value-store';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import { modals } from '@design-system/foundation/overlays/controllers';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-form-capture';
import './zux-form-capture-tag-dialog';
import './zux-form-capture-webcam-dialog';
import type { ZuxFormCapture } from './zux-form-capture';

const PHOTOS = ['file:///images/1.jpg', 'file:///images/2.jpg', 'file:///images/3.jpg'];

/** Imitates a phone whose camera takes these photos one after the other. */
function playCamera(...photos: (string | Error | undefined)[]): void {
  // This changes the shared object itself, which restoring the mocks doesn't undo; afterEach sets
  // it back.
  Object.assign(runtime, { native: true, os: 'android' });
  // Each call takes the next photo from the list. An Error makes the call reject, and an empty
  // list gives undefined, like a camera that was left without a photo.
  vi.spyOn(nativeBridge().camera, 'picture').mockImplementation(async () => {
    const photo = photos.shift();
    if (photo instanceof Error) throw photo;
    return photo;
  });
}

/**
 * The controllers are mounted before the field, which needs them for its dialogs and messages. The
 * props are assigned to the mounted element, so lists and objects arrive as they are.
 */
async function draw(props: Partial<ZuxFormCapture> = {}) {
  await mount(html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <zux-ion-alert-controller></zux-ion-alert-controller>
    <zux-ion-toast-controller></zux-ion-toast-controller>
    <zux-action-sheet-controller></zux-action-sheet-controller>
  `);
  const field = await mount<ZuxFormCapture>(
    html`
      <zux-form-capture name="shelf" multiple></zux-form-capture>
    `,
    'mobile',
  );
  Object.assign(field, props);
  await settled(field);
  // Waits for the element first, as many buttons only appear after an earlier step has been drawn.
  const press = async (selector: string): Promise<void> => {
    await settled(field);
    await userEvent.click(await vi.waitUntil(() => field.shadowRoot!.querySelector(selector)));
  };
  return { field, press, add: () => press('.add') };
}

const said = (text: string) =>
  vi.waitFor(() => {
    // The text of a message stands in its shadow root, which the textContent of the page doesn't
    // include.
    const shown = [...document.querySelectorAll('zux-toast, zux-alert')].map((element) => element.shadowRoot?.textContent);
    expect(shown.join()).toContain(text);
  });

it('says of a photo that this browser can’t draw that it is shown once it is sent', async () => {
  const { field, press } = await draw({ value: ['data:image/heic;base64,AAAA'], allowAnnotate: true });
  await vi.waitFor(() => expect(field.shadowRoot!.querySelector('.unseen')?.textContent).toContain('PHOTOSHOWNLATER'));
  await press('.tiles > button:not(.add)');
  const menu = await vi.waitUntil(() => document.querySelector('zux-action-sheet')?.shadowRoot);
  // An empty menu would pass the next check too, so its entries must be there first.
  await vi.waitFor(() => expect(menu.textContent).toContain('DELETEPHOTO'));
  expect(menu.textContent).not.toContain('VIEWPHOTO');
});

it('the browser of a phone films the shelf, not whoever stands before it', async () => {
  // The refusal is enough here, as only the constraints of the request are checked.
  const asked = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('No camera'));
  // Before anybody has allowed the camera, it has neither name nor id.
  const device = { _id: '', deviceId: '', label: 'webcam 0', kind: 'videoinput' as const };
  // The label "webcam 0" leads to place 0 of this list. The camera there has an empty id as well,
  // so the request must go out without one.
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue([device as unknown as MediaDeviceInfo]);
  await mount(html`
    <zux-form-capture-webcam-dialog .device=${device}></zux-form-capture-webcam-dialog>
  `);
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  expect(asked.mock.calls[0]![0]?.video).toMatchObject({ facingMode: 'environment' });
  expect(asked.mock.calls[0]![0]?.video).not.toHaveProperty('deviceId');
});

afterEach(async () => {
  // Overlays may stand outside the mounted elements, so they are removed by hand; a message left
  // over could satisfy the next test.
  document.querySelectorAll('zux-toast, zux-alert, zux-action-sheet').forEach((element) => element.remove());
  unmountAll();
  vi.restoreAllMocks();
  Object.assign(runtime, { native: false, os: 'web' });
});

describe('photos of the phone', () => {
  it('join the answer with their place, each with its own', async () => {
    playCamera(...PHOTOS);
    const places = [
      { latitude: 1, longitude: 2 },
      { latitude: 3, longitude: 4 },
    ];
    // The first photo gets latitude 1 and longitude 2, which the field stores with the longitude
    // first, as [2, 1].
    vi.spyOn(nativeBridge().position, 'read').mockImplementation(async () => places.shift()!);
    const { field, add } = await draw({ saveGeoloc: true });
    await add();
    await vi.waitFor(() => expect(field.value).toEqual(PHOTOS.slice(0, 1)));
    await add();
    await vi.waitFor(() =>
      expect(field.extraData?._geoloc).toEqual([
        [2, 1],
        [4, 3],
      ]),
    );
    expect(field.value).toEqual(PHOTOS.slice(0, 2));
  });

  it('hold up a form that is being sent until they have their place, but not for long', async () => {
    playCamera(...PHOTOS);
    let find = (_place: { latitude: number; longitude: number }): void => undefined;
    // Each reading stays open until find is called, and find then belongs to the latest reading.
    vi.spyOn(nativeBridge().position, 'read').mockImplementation(() => new Promise((resolve) => (find = resolve)));
    const { field, add } = await draw({ saveGeoloc: true });
    await add();
    await vi.waitUntil(() => Boolean(field.uploading));
    // The timer fires only after the wait below has begun, so the test really waits for a place.
    setTimeout(() => find({ latitude: 1, longitude: 2 }));
    await field.uploading;
    expect([field.extraData?._geoloc, field.uploading]).toEqual([[[2, 1]], undefined]);
    await add();
    // Nobody calls find for the second photo, so the wait only ends because the field gives up
    // after 2000 milliseconds.
    await vi.waitUntil(() => Boolean(field.uploading));
    // The device never finds this one.
    await field.uploading;
  });

  it.each([
    ['the camera is refused', new Error('No right'), 'CAMERAREFUSED', {}],
    ['it is too large', PHOTOS[2], 'PERFILESIZERROR', { maximumCaptureSize: 10 }],
    ['there is no room', PHOTOS[2], 'MAXIMUMCAPTUREREACHED', { max: 2 }],
  ])('leave the others alone when %s', async (_, photo, text, props) => {
    playCamera(photo);
    // With 6 for each file, two photos and a new one make 18, more than the limit of 10 in the
    // second case. The other cases set no limit.
    vi.spyOn(nativeBridge().files, 'size').mockResolvedValue(6);
    const extraData = { 0: { drawings: 'data:image/png;base64,' } };
    const { field, add } = await draw({ value: PHOTOS.slice(0, 2), extraData, ...props });
    await add();
    await said(text);
    expect(field.value).toEqual(PHOTOS.slice(0, 2));
    expect(field.extraData).toEqual(extraData);
  });

  it('are waited for when the form is saved at once', async () => {
    // Called without photos, this only turns the runtime into a phone; the mock below replaces the
    // camera.
    playCamera();
    let arrive = (_photo: string): void => undefined;
    vi.spyOn(nativeBridge().camera, 'picture').mockReturnValue(new Promise((resolve) => (arrive = resolve)));
    const { field, add } = await draw();
    await add();
    // Saving earlier could find no photo under way and finish without it.
    await vi.waitUntil(() => field.showImageLoader);
    // Not awaited yet: the photo only arrives on the next line, so waiting here would never end.
    const finished = field.finishInput();
    arrive(PHOTOS[0]!);
    await finished;
    expect(field.value).toHaveLength(1);
  });

  it('need a tag, and come back when the question was left without one', async () => {
    playCamera(PHOTOS[0]);
    const { field, add } = await draw({ tags: ['Window'] });
    const dialog = () => vi.waitUntil(() => document.querySelector('zux-ion-modal.open zux-form-capture-tag-dialog.hydrated'));
    await add();
    await dialog();
    // Closing without data stands for a user who leaves the question; the photo must then stay out
    // of the answer.
    await modals.dismiss();
    await said('PHOTOWITHOUTTAG');
    expect(field.value ?? []).toEqual([]);
    const toast = await vi.waitUntil(() => document.querySelector('zux-toast'));
    // The button in the message brings the question back for the same photo, as the camera has no
    // second one.
    await userEvent.click(await vi.waitUntil(() => toast.shadowRoot!.querySelector('.actions button')));
    await dialog();
    await modals.dismiss(['Window']);
    await vi.waitFor(() => expect(field.value).toEqual([PHOTOS[0]]));
    expect(field.extraData).toEqual({ 0: { tags: ['Window'] } });
    // Otherwise the photo would be added again with each start of the app.
    await vi.waitFor(async () => expect(await keyValueStore.get('capture.open')).toBeNull());
  });

  it('can be chosen and deleted together', async () => {
    const { field, press } = await draw({ value: PHOTOS, extraData: { 2: { tags: ['Last'] } } });
    const report = vi.fn();
    field.addEventListener('inputChanged', report);
    // Starts the selection, so that the next taps choose photos instead of opening their menu.
    await press('.capture-status .action');
    await press('.tiles > :nth-child(1)');
    await press('.tiles > :nth-child(2)');
    await press('.action.danger');
    await vi.waitFor(() => expect(field.value).toEqual([PHOTOS[2]]));
    // The third photo has moved from place 2 to place 0, and its tags must move with it.
    expect(field.extraData).toEqual({ 0: { tags: ['Last'] } });
    // Both photos go in one change; deleting them one by one would report twice and shift the
    // places in between.
    expect(report).toHaveBeenCalledOnce();
  });
});

describe('recognition', () => {
  // The result below is called "OK" and the key "ok", so this also checks that case doesn't
  // matter.
  const KEYS = [{ name: 'Count' }, { name: 'ok', hideMobile: true }];

  it('fills other fields and draws on the photos, and forgets it with a photo', async () => {
    const { field, press } = await draw({
      value: PHOTOS,
      isImageRecognition: true,
      algorithm: { server: true },
      imageRecognitionKpiKeys: KEYS,
      extraData: { 0: { tags: ['Window'] } },
    });
    vi.spyOn(nativeBridge().files, 'size').mockResolvedValue(6);
    const asked = vi.fn();
    const reports: unknown[] = [];
    field.addEventListener('imageRecognition', asked);
    field.addEventListener('extraDataChanged', (event) => reports.push((event as CustomEvent).detail));
    await press('.recognition zux-button');
    await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce());
    // From here the test plays the application, which first reports the end of the upload and then
    // hands over the results.
    field.onPhotoUploadComplete();
    field.applyImageRecognitionResults({ Count: 3.14159, OK: true, markup_image: ['markup'] });
    // The values for other fields are sent before the field reports its own data, so they are the
    // first event. 3.14159 is rounded to 3.14.
    expect(reports[0]).toEqual([
      { key: 'Count', value: 3.14 },
      { key: 'ok', value: true },
    ]);
    expect(field.extraData?.[0]).toEqual({ tags: ['Window'], drawings: 'markup', stitchMode: false });
    await said('IMAGERECOGNITIONDONE');
    // The results belong to all photos together, so deleting any one of them empties the other
    // fields with null.
    await field.deleteCapture(1);
    expect(reports).toContainEqual([
      { key: 'Count', value: null },
      { key: 'ok', value: null },
    ]);
    expect(field.extraData?.imageRecognitionResults).toBe(null);
  });

  it('that never ends has failed, and costs no photo', async () => {
    // A progressTime of 0.1 seconds lets the recognition run out of time quickly.
    const { field, press } = await draw({ value: PHOTOS, isImageRecognition: true, algorithm: {}, progressTime: 0.1 });
    vi.spyOn(nativeBridge().files, 'size').mockResolvedValue(6);
    field.addEventListener('imageRecognition', () => field.onPhotoUploadComplete());
    await press('.recognition zux-button');
    await said('IMAGERECOGNITIONERROR');
    // Results that come after the failure must be ignored, so no drawing may reach the first
    // photo.
    field.applyImageRecognitionResults({ markup_image: 'late' });
    expect(field.value).toEqual(PHOTOS);
    expect(field.extraData?.[0]).toBeUndefined();
  });
});

it('asks Safari for photos during the tap, while the device still notes for which question', async () => {
  vi.spyOn(Navigator.prototype, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  // Storing never finishes here. If the field waited for it before opening the file picker, the
  // click below would never come.
  vi.spyOn(keyValueStore, 'set').mockReturnValue(new Promise(() => undefined));
  // Keeps the real file picker closed and counts the requests for it.
  const ask = vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();
  const { add } = await draw({ allowLibrary: true });
  await add();
  const sheet = await vi.waitUntil(() => document.querySelector('zux-action-sheet.hydrated'));
  await userEvent.click(await vi.waitUntil(() => [...sheet.shadowRoot!.querySelectorAll('.action')].at(-1)!));
  // Checked without waiting, as Safari only opens the picker while the tap still counts as an
  // action of the user.
  expect(ask).toHaveBeenCalledOnce();
  // No dialog came, as the page can still be used.
  await userEvent.keyboard('{Shift}');
  await said('NOTHINGCHOSEN');
});

holdsFieldContract('zux-form-capture', {
  value: PHOTOS[0],
  // The camera must be ready before the space key is pressed, as the key is what starts it. The
  // photo it gives is the same as the value above.
  enter: async (field) => {
    // Readonly fields only show the photo.
    if (field.readonly) return;
    playCamera(PHOTOS[0]);
    await userEvent.keyboard(' ');
    await settled(field);
  },
});
