/** Measures parts of the client's own code in Chromium, without the rest of the client. */
import { readFileSync } from 'node:fs';
import { type BuildOptions, build } from 'esbuild';
import { type Page, chromium } from 'playwright';
import { findChrome } from '../chrome.mjs';

/** The works that a `*.page.ts` exports. Each does something in the page and is timed, unless it answers a figure of its own. */
export type Works = Record<string, (argument?: number) => unknown>;

export const bundleOptions = {
  bundle: true,
  tsconfig: 'tsconfig.json',
  conditions: ['production'],
  logLevel: 'error',
} satisfies BuildOptions;
/** The address from which the code loads workers. */
const define = { 'import.meta.url': '"http://localhost/"' };

export interface WorkPage {
  tab: Page;
  /** Runs one of the works; answers its milliseconds, or the figure that it answers itself. */
  timed(work: string, argument?: number): () => Promise<number>;
  close(): Promise<void>;
}

/** How many times slower than this machine the phones are that the limits are set for. */
const PHONE = 4;

/** Slows the page's processor down to that of a simple phone. */
export async function slowDown(tab: Page, rate = PHONE): Promise<void> {
  const devtools = await tab.context().newCDPSession(tab);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate });
}

/** Gives the page the network that a phone has in a town. */
export async function useMobileNetwork(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  const speed = 50_000_000 / 8;
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 20,
    uploadThroughput: speed,
    downloadThroughput: speed,
  });
  // Without the browser's cache, as a second request for the same file would take no time.
  await devtools.send('Network.enable');
  await devtools.send('Network.setCacheDisabled', { cacheDisabled: true });
}

/** Opens `<name>.page.ts` of this folder. With `isSlow`, the processor is as slow as a simple phone's. */
export async function openPage(name: string, isSlow = false): Promise<WorkPage> {
  const contents = `
    import { works } from './${name}.page';
    window.timed = async (work, argument) => {
      const start = performance.now();
      const figure = await works[work](argument);
      return typeof figure === 'number' ? figure : performance.now() - start;
    };`;
  const { outputFiles } = await build({
    ...bundleOptions,
    define,
    stdin: { contents, resolveDir: import.meta.dirname, loader: 'ts' },
    write: false,
  });
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const tab = await browser.newPage({ viewport: { width: 390, height: 844 } });
  // The page has an address on localhost, because some services of the browser, such as encryption, work for secure origins only.
  await tab.route('http://localhost/', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  await tab.goto('http://localhost/');
  await tab.addStyleTag({ content: readFileSync('.generated/theme.css', 'utf8') });
  await tab.addScriptTag({ content: outputFiles[0]?.text });
  if (isSlow) await slowDown(tab);
  return {
    tab,
    timed: (work, argument) => () => tab.evaluate<number>(`timed('${work}', ${argument})`),
    close: () => browser.close(),
  };
}
