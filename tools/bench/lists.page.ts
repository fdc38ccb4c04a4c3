/*
 * Shows 10,000 invented stores in a virtual list and offers the works that are timed on it. Each
 * work goes through `draw`, which renders the shared `stores` into the shared `root` and waits for
 * a frame; flinging then moves the scroll element that it answers. Sorting replaces `stores`, so
 * later works see the order it left.
 */
import '@design-system/foundation/components/zux-ion-scroll';
import '@design-system/widgets/lists/zux-ion-item';
import '@design-system/widgets/lists/zux-virtual-scroll';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-tag';
import { html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

interface Store {
  _id: string;
  name: string;
  address: string;
  state?: string;
}

/** The pixels that the list moves in each frame. That makes 3,600 a second, as when somebody flings a list with the thumb. */
const FLING = 60;
const FRAMES = 90;

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
root.style.cssText = 'display:block;position:relative;height:100vh';

let stores = Array.from({ length: 10_000 }, (_, index): Store => {
  // One to three copies of the address make rows of different lengths.
  const address = `${index} rue de la République, 69002 Lyon`.repeat(1 + (index % 3));
  // 7919 and 10,000 have no common factor, so each name occurs once, in a mixed order: 0, 7919,
  // 5838.
  return { _id: `store${index}`, name: `Store ${(index * 7919) % 10_000}`, address, state: index % 4 ? undefined : 'Late' };
});

const row = ({ _id, name, address, state }: Store) => html`
  <zux-ion-item>
    <zux-avatar slot="start" .user=${{ _id, firstName: name }}></zux-avatar>
    <b>${name}</b>
    <div>${address}</div>
    ${
      state &&
      html`
        <zux-tag slot="end" color="danger">${state}</zux-tag>
      `
    }
  </zux-ion-item>
`;

async function draw(): Promise<HTMLElement> {
  render(
    html`
      <zux-ion-scroll><zux-virtual-scroll .items=${stores} .renderItem=${row}></zux-virtual-scroll></zux-ion-scroll>
    `,
    root,
  );
  await nextFrame();
  return root.querySelector('zux-ion-scroll') as HTMLElement;
}

/** Scrolls the list fast; `seen` is called in each frame. Answers the average milliseconds for a frame. */
async function fling(seen?: () => void): Promise<number> {
  const scroll = await draw();
  const start = performance.now();
  for (let frame = 0; frame < FRAMES; frame++) {
    scroll.scrollTop += FLING;
    await new Promise(requestAnimationFrame);
    seen?.();
  }
  return (performance.now() - start) / FRAMES;
}

export const works: Works = {
  async first() {
    // Empties the root, so that `draw` builds the list anew instead of updating it.
    render(null, root);
    await draw();
  },
  sort() {
    // Each call turns the order round: "Store 0" in front leads to a falling order, "Store 9999"
    // to a rising one. A new array also lets lit notice the change.
    stores = stores.toSorted((a, b) =>
      stores[0].name < 'Store 5' ? b.name.localeCompare(a.name) : a.name.localeCompare(b.name),
    );
    return draw();
  },
  frame: () => fling(),
  async rows() {
    let most = 0;
    await fling(() => (most = Math.max(most, root.querySelectorAll('zux-virtual-item').length)));
    return most;
  },
};
