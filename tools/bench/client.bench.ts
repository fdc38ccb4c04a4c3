/** What the client's own code takes in the browser: the encrypted local database, and a change of the language. */
import { build } from 'esbuild';
import { chromium } from 'playwright';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

/** Runs in the page, where `timed` does one of the works and answers the milliseconds that it took. */
const PAGE = `
  import { decryptValue, encryptValue } from '@core/platform/encrypted-value';
  import { keyValueStore } from '@core/platform/key-value-store';
  import { setTranslations, translateKey } from '@design-system/foundation/helpers/texts';
  import { ZuxElement } from '@design-system/foundation/zux-element';
  import { html } from 'lit';

  const records = Array.from({ length: 5000 }, (_, index) => ({
    _id: String(index).padStart(24, '0'),
    title: 'Mission ' + index,
    description: 'Check the shelf. '.repeat(14),
    location: { title: 'Shop ' + index, city: 'Lyon', tags: ['north', 'large'] },
  }));

  class BenchText extends ZuxElement {
    render() {
      return html\`<span>\${translateKey('TITLE')}</span><p>\${translateKey('DETAIL', { name: this.title })}</p>\`;
    }
  }
  customElements.define('bench-text', BenchText);
  let round = 0;

  const works = {
    writeEncrypted: async () => keyValueStore.set('encrypted', await encryptValue(records)),
    writePlain: () => keyValueStore.set('plain', records),
    readEncrypted: async () => decryptValue(await keyValueStore.get('encrypted')),
    readPlain: () => keyValueStore.get('plain'),
    draw: () => document.body.replaceChildren(...Array.from({ length: 1000 }, () => document.createElement('bench-text'))),
    translate: () => {
      const text = 'Text ' + round++;
      setTranslations({ TITLE: text, DETAIL: text + ' %{name}' });
    },
  };
  window.timed = async (name) => {
    const start = performance.now();
    await works[name]();
    if (name === 'draw' || name === 'translate') await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  };
`;

export default async function (compare: Compare): Promise<void> {
  const stdin = { contents: PAGE, resolveDir: '.', loader: 'ts' as const };
  const { outputFiles } = await build({ stdin, bundle: true, write: false, tsconfig: 'tsconfig.json' });
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const tab = await browser.newPage();
  // The browser's cipher works on pages of a secure origin only.
  await tab.route('http://localhost/', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  await tab.goto('http://localhost/');
  await tab.addScriptTag({ content: outputFiles[0].text });

  const timed = (work: string) => () => tab.evaluate<number>(`timed('${work}')`);
  await compare('2 MB written encrypted, against plain', timed('writeEncrypted'), timed('writePlain'), { atMost: 5 });
  await compare('2 MB read encrypted, against plain', timed('readEncrypted'), timed('readPlain'), { atMost: 5 });
  await compare('1,000 elements in another language, against drawing them', timed('translate'), timed('draw'), { atMost: 1 });
  await compare('2 MB written encrypted, of 50 ms', timed('writeEncrypted'), () => 50);
  await compare('2 MB read encrypted, of 50 ms', timed('readEncrypted'), () => 50);
  await compare('1,000 elements in another language, of 100 ms', timed('translate'), () => 100);
  await browser.close();
}
