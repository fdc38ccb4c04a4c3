/** What overlays take: an alert until it is seen, a sheet that is dragged, and what 200 modals leave behind. */
import { readFileSync } from 'node:fs';
import { build } from 'esbuild';
import { chromium } from 'playwright';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const PAGE = `
  import '@design-system/foundation/components/zux-app';
  import { disableAnimations } from '@design-system/foundation/helpers/timelines';
  import { dismissTopModal, presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
  import '@design-system/foundation/overlays/zux-ion-alert-controller';
  import '@design-system/foundation/overlays/zux-ion-modal';
  import '@design-system/foundation/overlays/zux-ion-modal-controller';
  import '@design-system/widgets/overlays/zux-alert';
  import '@design-system/widgets/overlays/zux-modal';

  const app = document.createElement('zux-app');
  app.className = 'mobile';
  // A page of some size lies behind.
  app.innerHTML = '<main>' + '<section><h3>Store</h3><p>Lyon <b>today</b></p></section>'.repeat(1000) + '</main>' +
    '<zux-ion-modal-controller></zux-ion-modal-controller><zux-ion-alert-controller></zux-ion-alert-controller>';
  document.body.append(app);

  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const find = async (tag) => {
    for (;;) {
      const overlay = document.querySelector(tag);
      if (overlay?.presented) return overlay;
      await nextFrame();
    }
  };
  const openModal = async (half) => {
    const content = document.createElement('zux-modal');
    content.scrollEnabled = true;
    content.innerHTML = '<p>From outside, the whole window, no reflections.</p>'.repeat(200);
    const closed = presentModal(content, { half }, '', 'slideYEnterAnimation', 'slideYLeaveAnimation', true);
    return { modal: await find('zux-ion-modal'), closed };
  };

  const works = {
    async alert() {
      const start = performance.now();
      const answer = showConfirm('Leave without saving?');
      const alert = await find('zux-alert');
      await nextFrame();
      const time = performance.now() - start;
      await alert.dismiss();
      await answer;
      return time;
    },
    async drag() {
      disableAnimations(true);
      const { modal, closed } = await openModal(true);
      const start = performance.now();
      for (let step = 0; step < 60; step++) {
        modal.onPanned({ detail: { y: -step * 5, isFinal: false } });
        modal.dialogElement.getBoundingClientRect();
      }
      const time = (performance.now() - start) / 60;
      await modal.dismiss();
      await closed;
      disableAnimations(false);
      return time;
    },
    async modals(count) {
      disableAnimations(true);
      for (let index = 0; index < count; index++) {
        const { modal, closed } = await openModal(index % 2 > 0);
        await modal.dismiss();
        await closed;
      }
      disableAnimations(false);
    },
  };
  window.timed = (name, argument) => works[name](argument);
`;

export default async function (compare: Compare): Promise<void> {
  const stdin = { contents: PAGE, resolveDir: '.', loader: 'ts' as const };
  const options = { bundle: true, write: false, conditions: ['production'], tsconfig: 'tsconfig.json' } as const;
  const { outputFiles } = await build({ stdin, ...options });
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const tab = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await tab.route('http://localhost/', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  await tab.goto('http://localhost/');
  await tab.addStyleTag({ content: readFileSync('.generated/theme.css', 'utf8') });
  await tab.addScriptTag({ content: outputFiles[0]?.text });
  const timed = (work: string, argument?: number) => tab.evaluate<number>(`timed('${work}', ${argument})`);

  await compare(
    'An alert from the call to the screen, of 100 ms',
    () => timed('alert'),
    () => 100,
    { atMost: 1 },
  );
  await compare(
    'One step of a half sheet that is dragged, of a frame of 16 ms',
    () => timed('drag'),
    () => 16,
    { atMost: 1 },
  );

  const session = await tab.context().newCDPSession(tab);
  await session.send('Performance.enable');
  const read = async (): Promise<Record<string, number>> => {
    await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  };
  // Until the browser has compiled and kept what it will.
  await timed('modals', 400);
  const before = await read();
  await timed('modals', 200);
  const after = await read();
  for (const [name, metric] of [
    ['elements', 'Nodes'],
    ['listeners', 'JSEventListeners'],
    ['memory', 'JSHeapUsedSize'],
  ]) {
    await compare(
      `After 200 modals: ${name}, against before`,
      () => after[metric],
      () => before[metric],
      { atMost: 1.02, rounds: 1 },
    );
  }
  await browser.close();
}
