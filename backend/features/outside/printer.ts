/** Prints in browsers of the backend. */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { OwnBrowsers } from '../../work/own-browsers';

const MARGIN = '10mm';
export const PAPER = {
  format: 'A4',
  printBackground: true,
  margin: { top: MARGIN, bottom: MARGIN, left: MARGIN, right: MARGIN },
};

/** The longest time that the printing of drawings may take. */
const PATIENCE_MS = 20_000;
export const printers = new OwnBrowsers(2);

/** The client's font, as part of the page. Charts have measured their texts with it, and others are wider. */
const FONTS = [400, 700, 900].map((weight) => {
  const file = createRequire(import.meta.url).resolve(`@fontsource/lato/files/lato-latin-${weight}-normal.woff2`);
  const address = `data:font/woff2;base64,${readFileSync(file, 'base64')}`;
  return `@font-face { font-family: Lato; font-weight: ${weight}; src: url(${address}) }`;
});

/** Prints a page that needs neither scripts nor files. */
export const printMarkup = (markup: string): Promise<Buffer> =>
  printers.run(PATIENCE_MS, async (browser) => {
    const context = await browser.newContext({ javaScriptEnabled: false, offline: true });
    try {
      const page = await context.newPage();
      await page.setContent(`<!doctype html><style>${FONTS.join('')}</style>${markup}`);
      return await page.pdf({ ...PAPER, landscape: true });
    } finally {
      await context.close();
    }
  });
