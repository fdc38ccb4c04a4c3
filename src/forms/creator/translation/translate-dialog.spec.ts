import { html } from 'lit';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { TranslationEntry } from '@models/form-definition/translations';
import './zux-form-creator-translate-dialog';
import type { ChangedTranslation } from './zux-form-creator-translate-dialog';

afterEach(unmountAll);

it('keeps the original that somebody copied, not what was typed before', async () => {
  const record: TranslationEntry = { key: 'OK_1', value: 'OK', en: 'OK', fr: 'OK' };
  const fields = [{ name: 'f', title: 'Fine?', translations: [record] }];
  const keep = ({ detail }: Event & { detail?: ChangedTranslation }) => void Object.assign(record, detail?.texts);
  const dialog = await mount(html`
    <zux-form-creator-translate-dialog
      baseLanguage="en"
      .translatedLanguages=${['fr']}
      .fields=${fields}
      @translationUpdated=${keep}
    ></zux-form-creator-translate-dialog>
    <zux-ion-modal-controller></zux-ion-modal-controller>
  `);
  const inner = dialog.shadowRoot!;
  const typed = new CustomEvent('inputChanged', { detail: "D'accord", bubbles: true });
  inner.querySelectorAll('zux-form-text-area')[1]!.dispatchEvent(typed);
  await settled(dialog);
  inner.querySelector<HTMLElement>('[aria-label^="Copy"], [aria-label^="COPYBASETEXT"]')!.click();
  await (dialog as HTMLElement & { beforeDismiss(): Promise<void> }).beforeDismiss();
  expect(record['fr']).toBe('OK');
});
