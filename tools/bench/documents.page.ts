import '@design-system/cards/media/zux-card-media';
import '@design-system/foundation/components/zux-app';
import '@media/documents/zux-form-document-dialog';
import '@media/documents/zux-pdf';
import { nextFrame } from './next-frame';
import type { Works } from './page';

declare global {
  interface Window {
    /** The address below which the test serves the documents. */
    filesAt: string;
  }
}

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));

/** Opens a document in the viewer, and answers the milliseconds until its first page is drawn. */
async function read(name: string): Promise<number> {
  const record = { _downloadURL: `${window.filesAt}${name}.pdf`, _filename: `${name}.pdf` };
  const viewer = Object.assign(document.createElement('zux-form-document-dialog'), { document: record });
  Object.assign(viewer.style, { display: 'flex', height: '700px' });
  const start = performance.now();
  app.append(viewer);
  while (!viewer.shadowRoot?.querySelector('zux-pdf')?.shadowRoot?.querySelector('canvas')) await nextFrame();
  const took = performance.now() - start;
  viewer.remove();
  return took;
}

let tiles: HTMLElement | undefined;

/** Draws 200 photos in two columns. */
async function drawTiles(): Promise<HTMLElement> {
  const area = app.appendChild(document.createElement('main'));
  area.style.cssText = 'display:grid;grid-template-columns:1fr 1fr;gap:8px;height:800px;overflow:auto';
  for (let number = 0; number < 200; number++) {
    const src = `http://localhost/cloudinary/t/upload/photo-${number}.jpg`;
    const card = Object.assign(document.createElement('zux-card-media'), { src, headline: `Photo ${number}`, tags: ['shelf'] });
    area.append(card);
  }
  await nextFrame();
  return area;
}

/** The pictures that have loaded because they came into view, with the elements that show them. */
function seenPictures(): { place: HTMLElement; address: string }[] {
  const places = Array.from(tiles?.children ?? [], (card) => card.shadowRoot?.querySelector<HTMLElement>('zux-img'));
  return places.flatMap((place) => (place?.style.backgroundImage ? { place, address: place.style.backgroundImage } : []));
}

const sum = (figures: number[]): number => figures.reduce((total, figure) => total + figure, 0);

export const works: Works = {
  short: () => read('short'),
  long: () => read('long'),
  async openTimes(times = 1) {
    for (let time = 0; time < times; time++) await read('long');
  },
  /** Milliseconds for a frame while the photos are scrolled. */
  async scroll() {
    tiles ??= await drawTiles();
    const frames = 60;
    const start = performance.now();
    for (let frame = 0; frame < frames; frame++) {
      tiles.scrollTop += 60;
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    tiles.scrollTop = 0;
    return (performance.now() - start) / frames;
  },
  /** The pixels of width that the pictures were requested with, all added up. */
  widthAsked: () => sum(seenPictures().map(({ address }) => Number(/w_(\d+)/.exec(address)?.[1] ?? Infinity))),
  widthShown: () => sum(seenPictures().map(({ place }) => place.clientWidth * devicePixelRatio)),
};
