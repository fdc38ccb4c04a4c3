/** Prints in browsers of the backend. */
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

/** Prints a page that needs neither scripts nor files. */
export const printMarkup = (markup: string): Promise<Buffer> =>
  printers.run(PATIENCE_MS, async (browser) => {
    const context = await browser.newContext({ javaScriptEnabled: false, offline: true });
    try {
      const page = await context.newPage();
      await page.setContent(markup);
      return await page.pdf({ ...PAPER, landscape: true });
    } finally {
      await context.close();
    }
  });
