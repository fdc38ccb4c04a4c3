/** Recognises the products of a set in the camera's picture, by a photo of them or by their shape. */
import '@design-system/foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import { html, nothing } from 'lit';
import type { ArModelRecord } from '../protocol';
import type { Figure } from './scene/scene';
import { close, isAlone, send, showError, startPage } from './start';

/** The size of the box around a product, for both ways of recognising it, in units of the target. */
const CUBES = {
  image: { width: 1.04, height: 1.04, depth: 0.3, y: 0 },
  object: { width: 3.1, height: 3.1, depth: 0.9, y: 1.5 },
};
/**
 * Read once when the module loads. A page name other than `experience_object_reco`, or none, gives
 * image mode.
 */
const mode = document.documentElement.dataset['page'] === 'experience_object_reco' ? 'object' : 'image';
/**
 * A figure is centred on its point, so the object box, 3.1 high around y 1.5, reaches from -0.05
 * to 3.05, while the image box reaches from -0.52 to 0.52.
 */
const cube = CUBES[mode];
const GREEN = '#2b8455';
const MOST = 20;

/**
 * Has to be filled before the scene looks for targets, because `onFound` finds the record of a
 * target here by its `_id`.
 */
let models: readonly ArModelRecord[] = [];
/** The recognised products that are in view, the latest last. */
let inView: ArModelRecord[] = [];

/**
 * The template reads `inView` when it is drawn, so a change shows only after `page.redraw()`,
 * which `setInView` calls.
 */
const page = startPage(
  () => {
    // With nothing in view this is undefined, and no card is drawn. After A and then B are found
    // the card shows B; when B is lost it falls back to A.
    const model = inView.at(-1);
    return html`
      <header>
        ${
          isAlone
            ? nothing
            : html`
                <zux-button color="anthracite" @click=${close}>${translateKey('CLOSE')}</zux-button>
              `
        }
      </header>
      ${
        model &&
        html`
          <section class="drawer" aria-live="polite">
            <div class="row">
              <h1>${model.product?.title}</h1>
              <strong>${priceOf(model)}</strong>
            </div>
            ${
              isAlone
                ? nothing
                : html`
                    <div class="row">
                      <zux-button color="app-color" @click=${() => send({ name: 'button', action: 'showProductInfo', model })}>
                        ${translateKey('PRODUCTINFO')}
                      </zux-button>
                    </div>
                  `
            }
          </section>
        `
      }
    `;
  },
  { 'World.loadTargets': loadTargets },
);

/**
 * An empty collection name changes nothing: the earlier records and targets stay. A collection
 * that fails to load is reported to the user, and the returned promise still resolves.
 */
async function loadTargets(collection: string, records: readonly ArModelRecord[]): Promise<void> {
  if (!collection) return;
  models = records;
  const options = {
    most: MOST,
    // A target without a record, or whose record has no product, gets neither a box nor a card.
    onFound: (name: string) => {
      const model = models.find(({ _id }) => _id === name);
      if (model?.product) setInView([...inView, model]);
    },
    onLost: (name: string) => setInView(inView.filter(({ _id }) => _id !== name)),
  };
  await page.scene.targets(collection, options).catch(() => showError(translateKey('TARGETSUNREADABLE')));
}

/**
 * The only place where `inView` changes after loading, so boxes and card stay in step. `show`
 * expects the complete list and removes boxes that are missing from it. The figures are new
 * objects each time, but with the same key and equal fields, so boxes already drawn are kept.
 */
function setInView(found: ArModelRecord[]): void {
  inView = found;
  const cubes = found.map(({ _id }): Figure => ({ key: _id, target: _id, kind: 'box', x: 0, colour: GREEN, ...cube }));
  page.scene.show(cubes);
  page.redraw();
}

/**
 * A missing, zero or non-numeric price counts as no price, even if `shownPrice` is set. Otherwise
 * `shownPrice` goes first: 6.9 without it becomes "6.9".
 */
const priceOf = ({ product, shownPrice }: ArModelRecord): string =>
  Number(product?.price) ? (shownPrice ?? String(product?.price)) : translateKey('NOPRICE');

// Stands last because `loadTargets` uses `page`, which must be initialised by then. The keys
// become the `_id`s that target names are compared with, and the bottle's price of 0 shows the
// text for no price.
if (isAlone) {
  const samples = { bag: ['Lungo, ground, 250 g', 6.9], jar: ['Olives, 340 g', 3.4], bottle: ['Raspberry syrup', 0] } as const;
  const records = Object.entries(samples).map(([_id, [title, price]]) => ({ _id, product: { title, price } }));
  void loadTargets(`../samples/${mode}.json`, records);
}
