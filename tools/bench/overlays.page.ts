/*
 * Opens and closes overlays on a page with a thousand sections behind them. The alert and the drag
 * answer figures of their own, which leave out the closing and, for the drag, the opening too; the
 * modals answer none, so their whole run is timed. Each work closes its overlay before it ends,
 * because the search for a presented overlay takes the first element with the tag.
 */
import '@design-system/foundation/components/zux-app';
import { disableAnimations } from '@helpers/timelines';
import { presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import type { ZuxAlert } from '@design-system/widgets/overlays/zux-alert';
import '@design-system/widgets/overlays/zux-alert';
import type { ZuxModal } from '@design-system/widgets/overlays/zux-modal';
import '@design-system/widgets/overlays/zux-modal';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const app = document.createElement('zux-app');
app.className = 'mobile';
// The page behind the overlays has many elements, as a real one.
app.innerHTML = `<main>${'<section><h3>Store</h3><p>Lyon <b>today</b></p></section>'.repeat(1000)}</main>
  <zux-ion-modal-controller></zux-ion-modal-controller><zux-ion-alert-controller></zux-ion-alert-controller>`;
document.body.append(app);

async function presented<T extends Element & { presented: boolean }>(tag: string): Promise<T> {
  // There is no time limit: if the overlay is never presented, this asks again at every frame
  // forever.
  for (;;) {
    const overlay = document.querySelector<T>(tag);
    if (overlay?.presented) return overlay;
    await nextFrame();
  }
}

async function withModal(half: boolean, work: (modal: ZuxIonModal) => number | void): Promise<number | void> {
  disableAnimations(true);
  const content = document.createElement('zux-modal') as ZuxModal;
  content.scrollEnabled = true;
  content.innerHTML = '<p>From outside, the whole window, no reflections.</p>'.repeat(200);
  const closed = presentModal(content, { half }, '', 'slideYEnterAnimation', 'slideYLeaveAnimation', true);
  const modal = await presented<ZuxIonModal>('zux-ion-modal');
  // The work has to be synchronous, as its answer is not awaited before the modal is dismissed.
  const figure = work(modal);
  await modal.dismiss();
  await closed;
  disableAnimations(false);
  return figure;
}

export const works: Works = {
  async alert() {
    const start = performance.now();
    const answer = showConfirm('Leave without saving?');
    const alert = await presented<ZuxAlert>('zux-alert');
    // Being presented is not yet being drawn, so one more frame belongs to the time.
    await nextFrame();
    const time = performance.now() - start;
    await alert.dismiss();
    await answer;
    return time;
  },
  drag: () =>
    withModal(true, (modal) => {
      const start = performance.now();
      for (let step = 0; step < 60; step++) {
        modal.onPanned(new CustomEvent('panned', { detail: { y: -step * 5, isFinal: false } }));
        // Reading the box forces the layout at every step. Otherwise the browser could put off the
        // layout of all 60 steps until after the loop, outside the measured time.
        modal.dialogElement?.getBoundingClientRect();
      }
      return (performance.now() - start) / 60;
    }),
  async modals(count = 0) {
    // Even indexes open a full modal and odd ones a half sheet, so 200 modals are 100 of each.
    for (let index = 0; index < count; index++) await withModal(index % 2 > 0, () => undefined);
  },
};
