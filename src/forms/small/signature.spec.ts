/*
 * Checks the signature field together with its dialog in a real browser, and the geometry of the
 * strokes by itself. The shared field contract runs first, with a way to enter a value through the
 * dialog. The signing tests go through one helper that mounts a field, opens its dialog and
 * collects what the field reports, so each test compares that list with what the user did. A modal
 * controller has to be mounted before a field is opened.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { modals } from '@design-system/foundation/overlays/controllers';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, unmountAll } from '@design-system/testing/mount';
import { fitStrokes } from './fit-strokes';
import './zux-form-signature-pad';
import type { ZuxFormSignaturePad } from './zux-form-signature-pad';

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
/**
 * The dialog's code may still be loading after the click, so this waits for an open modal that
 * holds a hydrated dialog. Its shadow root can be queried only from then on.
 */
const openDialog = () => vi.waitUntil(() => document.querySelector('zux-ion-modal.open zux-form-signature-pad-dialog.hydrated'));
const drawController = () =>
  mount(html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
  `);

holdsFieldContract('zux-form-signature-pad', {
  value: PICTURE,
  // Opens the field by keyboard and closes the modal with the picture as its result, without
  // drawing. A disabled field opens no dialog, and waiting for one would run into the timeout.
  enter: async (field) => {
    await drawController();
    await userEvent.keyboard(' ');
    if (field.disabled) return;
    await openDialog();
    await modals.dismiss(PICTURE);
  },
});

describe('signing', () => {
  afterEach(unmountAll);

  // Listens for reports before the click, so that none is missed. The returned actions press the
  // dialog's own buttons, and the reports array keeps filling after this has returned.
  const open = async (value: string | null = null) => {
    await drawController();
    const field = await mount<ZuxFormSignaturePad>(
      html`
        <zux-form-signature-pad .value=${value}></zux-form-signature-pad>
      `,
      'mobile',
    );
    const reports: unknown[] = [];
    field.addEventListener('inputChanged', (event) => reports.push((event as CustomEvent).detail));
    await userEvent.click(field.shadowRoot!.querySelector('button')!);
    const dialog = (await openDialog()).shadowRoot!;
    const press = (selector: string) => userEvent.click(dialog.querySelector(selector)!);
    return {
      reports,
      dialog,
      done: () => press('.done'),
      close: () => press('header zux-icon-button'),
      erase: () => press('footer zux-button'),
    };
  };

  it('stores what is drawn, also after a tap beside the sheet', async () => {
    const { reports, dialog, done } = await open();
    const sheet = dialog.querySelector('canvas')!;
    await userEvent.dragAndDrop(sheet, sheet, { sourcePosition: { x: 40, y: 80 }, targetPosition: { x: 200, y: 120 } });
    // Asks the modal to close, as a tap beside it does. The dialog has to survive this once
    // something is drawn, or the press on its button below would find nothing.
    await document.querySelector<ZuxIonModal>('zux-ion-modal')!.closeModal();
    await done();
    // Demands exactly one report. At least 500 characters must follow the prefix, which a tiny
    // picture such as the one above does not reach.
    await vi.waitFor(() => expect(reports).toEqual([expect.stringMatching(/^data:image\/png;base64,.{500}/)]));
  });

  it('leaves the signature alone that is only looked at, also when it does not load', async () => {
    // The top-level domain .invalid is reserved and never resolves, so the picture is sure to
    // fail. The address must come back unchanged instead of an export of the empty sheet.
    const { reports, done } = await open('https://nowhere.invalid/signature.png');
    await done();
    await vi.waitFor(() => expect(reports).toEqual(['https://nowhere.invalid/signature.png']));
  });

  it('changes nothing when it is closed, and removes the signature after a deletion', async () => {
    const first = await open(PICTURE);
    await first.erase();
    await first.close();
    // Waits until the first modal is gone. Otherwise the reports would be compared too early, and
    // the second opening could find the old dialog.
    await vi.waitFor(() => expect(document.querySelector('zux-ion-modal')).toBe(null));
    expect(first.reports).toEqual([]);
    const second = await open(PICTURE);
    await second.erase();
    await second.done();
    await vi.waitFor(() => expect(second.reports).toEqual([null]));
  });

  it('keeps the strokes on a sheet that has been turned', () => {
    const stroke = {
      points: [
        { x: 10, y: 400 },
        { x: 350, y: 500 },
      ],
    } as Parameters<typeof fitStrokes>[0][number];
    // The stroke reaches down to y = 500 on a sheet 250 high, so it is moved. It would fit at full
    // size, so the scale stays 1. The middle of its box, (180, 450), goes to (350, 125): x = 10
    // becomes 10 - 180 + 350 = 180, and y = 400 becomes 400 - 450 + 125 = 75.
    const [{ points }] = fitStrokes([stroke], 700, 250);
    expect(points).toEqual([expect.objectContaining({ x: 180, y: 75 }), expect.objectContaining({ x: 520, y: 175 })]);
  });
});
