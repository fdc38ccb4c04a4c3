/** How long recognising a photo of a shelf takes, compared with the bare run of the model. */
import type { Page } from 'playwright';
import sharp from 'sharp';
import { shelf } from '../../backend/seed/drawings/scenes';
import { formOf, openMission } from '../../e2e/missions';
import type { Compare } from './compare';
import { signedIn } from './signed-in';

interface Run {
  photo: number;
  model: number;
}

/** Runs in the page before the client: notes how long its worker takes for a photo, and how much of that is the model. */
const TIMED = `
  window.runs = [];
  window.Worker = class extends Worker {
    constructor(...given) {
      super(...given);
      this.addEventListener('message', ({ data }) => {
        const delays = data.result?.delays;
        if (!delays) return;
        // The worker reports seconds.
        const model = Object.entries(delays).filter(([name]) => name.includes('_inference')).reduce((sum, [, time]) => sum + time, 0);
        window.runs.push({ photo: performance.now() - this.asked, model: model * 1000 });
      });
    }
    postMessage(...given) {
      this.asked = performance.now();
      super.postMessage(...given);
    }
  };`;

export default async function (compare: Compare): Promise<void> {
  const seller = await signedIn('seller@marigold.example');
  const page = await seller.open('menu/home', (tab) => tab.addInitScript({ content: TIMED }));
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto(`${new URL(page.url()).origin}/?device=phone#/menu/missions`);
  await openMission(page, 'Shelf share: coffee');
  const buffer = await sharp(Buffer.from(shelf('', 'coffee')))
    .jpeg()
    .toBuffer();
  await formOf(page)
    .getByRole('button', { name: /Add photo/ })
    .click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Take a photo').click();
  await (await chooser).setFiles({ name: 'coffee.jpg', mimeType: 'image/jpeg', buffer });

  // The first run loads the library and the model.
  await recognise(page);
  let last = await recognise(page);
  const photo = async () => (last = await recognise(page)).photo;
  // The model runs on all processor cores, but reading and cutting the photo on a single one: so the ratio grows with the
  // number of cores.
  await compare('A photo of a shelf after the first one, against the bare run of its model', photo, () => last.model, {
    atMost: 2,
    rounds: 5,
  });
  await seller.close();
}

async function recognise(page: Page): Promise<Run> {
  const count = await page.evaluate('runs.length');
  await formOf(page).getByRole('button', { name: 'Recognise the photos' }).click();
  const known = await page.waitForFunction(`runs.length > ${String(count)} && runs.at(-1)`);
  return known.jsonValue() as Promise<Run>;
}
