/*
 * Tests how the dialog stores typed and copied texts, above all when one replaces the other or
 * storing takes time. `open` shows the dialog with one question for each record, and its `keep`
 * callback plays the part of the form that stores the changes. A test decides there whether a
 * change goes into the record at once, later or not at all. It then compares the record with what
 * the fields show.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { TranslationEntry } from '@models/form-definition/translations';
import './zux-form-creator-translate-dialog';
import type { ChangedTranslation, ZuxFormCreatorTranslateDialogComponent } from './zux-form-creator-translate-dialog';

afterEach(unmountAll);

function open(records: TranslationEntry[], keep: (change: ChangedTranslation) => unknown) {
  // One question for each record, so `index` in the dialog selects the record with the same
  // position.
  const fields = records.map((record, index) => ({ name: `f${index}`, title: 'Fine?', translations: [record] }));
  return mount<ZuxFormCreatorTranslateDialogComponent>(html`
    <zux-form-creator-translate-dialog
      baseLanguage="en"
      .translatedLanguages=${['fr']}
      .fields=${fields}
      @translationUpdated=${({ detail }: CustomEvent<ChangedTranslation>) => keep(detail)}
    ></zux-form-creator-translate-dialog>
    <zux-ion-modal-controller></zux-ion-modal-controller>
  `);
}

/**
 * The second text area of the first pair holds the translation; the first one holds the original.
 * It is looked up anew each time, because the dialog replaces its fields after a copy.
 */
const boxOf = (dialog: Element) => dialog.shadowRoot!.querySelectorAll('zux-form-text-area')[1]!;

it('keeps the original that somebody copied, not what was typed before', async () => {
  const record: TranslationEntry = { key: 'OK_1', value: 'OK', en: 'OK', fr: 'OK' };
  const dialog = await open([record], ({ texts }) => Object.assign(record, texts));
  boxOf(dialog).dispatchEvent(new CustomEvent('inputChanged', { detail: "D'accord", bubbles: true }));
  await settled(dialog);
  dialog.shadowRoot!.querySelector<HTMLElement>('[aria-label^="Copy"], [aria-label^="COPYBASETEXT"]')!.click();
  // `isDirty` has to come first: it waits until the queued copy is stored, and only then is the
  // record read.
  expect([await dialog.isDirty(), record['fr']]).toEqual([false, 'OK']);
});

it('copies the original as it was just changed, and shows it', async () => {
  const record: TranslationEntry = { key: 'OK_1', value: 'OK', en: 'OK', fr: 'OK' };
  // The dialog reads the original from `value` but reports it under its language code, so a
  // changed `en` goes into both.
  const dialog = await open([record], ({ texts }) => Object.assign(record, texts, texts['en'] && { value: texts['en'] }));
  const copy = () => userEvent.click(dialog.shadowRoot!.querySelector('[aria-label^="Copy"], [aria-label^="COPYBASETEXT"]')!);
  const write = async (at: number, text: string) => {
    await dialog.shadowRoot!.querySelectorAll('zux-form-text-area')[at]!.setFocus();
    await userEvent.keyboard(`{Control>}a{/Control}${text}`);
  };
  const shown = () => dialog.shadowRoot!.querySelectorAll('zux-form-text-area')[1]!.inputElement;
  await write(1, 'Bien');
  await copy();
  await vi.waitFor(() => expect(shown()).toHaveProperty('value', 'OK'));
  await write(0, 'Fine');
  // Copying at once, within the pause after typing, shows that "Fine" is stored before the copy
  // reads the original.
  await copy();
  await vi.waitFor(() => expect(shown()).toHaveProperty('value', 'Fine'));
  expect(record).toMatchObject({ value: 'Fine', fr: 'Fine' });
});

it('keeps what is typed while it is being stored, and what was refused, each in its own question', async () => {
  const records: TranslationEntry[] = ['a', 'b'].map((key) => ({ key, value: 'Yes', en: 'Yes', fr: 'Yes' }));
  const sent: unknown[] = [];
  let isRefused = false;
  let answer = (): void => undefined;
  const dialog = await open(records, (change) => {
    sent.push(change.texts['fr']);
    // The record changes only after `answer` is called. With `isRefused` the promise still
    // resolves but the record stays as it was, which the dialog takes as a refusal.
    change.saving = new Promise<void>((resolve) => (answer = resolve)).then(
      () => void (isRefused || Object.assign(change.updatedTranslation, change.texts)),
    );
  });
  await boxOf(dialog).setFocus();
  await userEvent.keyboard('{Control>}a{/Control}Ou');
  void dialog.isDirty();
  await vi.waitFor(() => expect(sent).toEqual(['Ou']));
  await userEvent.keyboard('i');
  answer();
  await settled(dialog);
  expect(boxOf(dialog).inputElement).toHaveProperty('value', 'Oui');
  isRefused = true;
  // Not awaited here, because it cannot finish before `answer` is called below.
  const left = dialog.isDirty();
  await vi.waitFor(() => expect(sent).toEqual(['Ou', 'Oui']));
  answer();
  expect(await left).toBe(true);
  dialog.index = 1;
  await settled(dialog);
  expect(boxOf(dialog).value).toBe('Yes');
  dialog.index = 0;
  await settled(dialog);
  expect(boxOf(dialog).value).toBe('Oui');
});
