/** Measures how much of a shelf each category takes. The user underlines or outlines its products, one category after the other. */
import { inTime } from '@core/platform/in-time';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { translateKey } from '@helpers/texts';
import { html, nothing } from 'lit';
import type { ShareOfShelfCategory } from '../protocol';
import { Segment, Shape } from './marks';
import type { Scene } from './scene/scene';
import { type Colour, Sketch } from './sketch';
import { close, isAlone, send, showError, startPage } from './start';

/**
 * A category takes its colours by its position in the list, and the positions wrap around: with
 * nine entries, index 9 is 9 % 9 = 0 and is red again. The sketch and the dot in the drawer both
 * use this remainder, so a mark and its heading match. The first text goes into SVG and CSS as it
 * is and must be a valid colour name there.
 */
const COLOURS: readonly Colour[] = [
  ['red', '#A70000'],
  ['blue', '#060BC5'],
  ['purple', '#8184FD'],
  ['yellow', '#FFDD08'],
  ['lightblue', '#5AA6EC'],
  ['lightgreen', '#07F38D'],
  ['orange', '#EB8026'],
  ['pink', '#F26C80'],
  ['green', '#008B00'],
];
/** The ruler that the user holds along the shelf before the measuring. */
const drawRuler = ({ state }: Scene): string =>
  state === 'initializing'
    ? `<path d="M-.36-.02h.72v.04h-.72z" fill="#FFDD08" fill-opacity=".9"/>
       <path d="M-.3-.02v.02M-.2-.02v.02M-.1-.02v.02M0-.02v.03M.1-.02v.02M.2-.02v.02M.3-.02v.02" stroke="#1a1a2e" stroke-width=".004"/>`
    : '';
/** In milliseconds: the longest time to wait for the list of categories. */
const PATIENCE = 15_000;
/** Categories for trying the page without the client. */
const TEST_CATEGORIES: ShareOfShelfCategory[] = ['testCat1', 'testCat2', 'testCat3'].map((name) => ({ name, size: 0 }));

/**
 * Runs from the intro through calibration to the choice of a category, then alternates between
 * choosing and drawing. Taps add points only while drawing.
 */
let step: 'intro' | 'calibrate' | 'choose_category' | 'draw_category' = 'intro';
/**
 * Marks refer to a category by its position here, as `currentCategoryIndex` does, so reordering
 * the list would assign existing marks to other categories.
 */
let categories: ShareOfShelfCategory[] = [];
let isSegmentsMode = true;
let currentCategoryIndex = 0;
/**
 * Undefined until the module has loaded; until then a loader fills the place of the list.
 */
let chooser: typeof import('./chooser') | undefined;
/**
 * True from the opening of the list until it is closed or fails. It hides the drawer, shows the
 * host of the list and keeps a second list from opening.
 */
let isChoosing = false;
/** True when every category was measured once. */
let isComplete = false;
let isSent = false;

/**
 * `startPage` puts off the first drawing to a microtask, so `renderControls` may use `page` and
 * `sketch`, which do not exist yet during this call.
 */
const page = startPage(renderControls, { 'World.loadCategoriesAndMode': loadCategoriesAndMode });
document.title = translateKey('SHAREOFSHELFTITLE');
const sketch = new Sketch(page.scene, { colours: COLOURS, opacity: 0.85, aim: drawRuler }, page.redraw);
page.scene.onChange(page.redraw);
page.scene.onTap((point) => {
  if (step !== 'draw_category') return;
  // The function runs only when a tap begins a new mark, so the kind of mark and its category are
  // fixed at its first point.
  sketch.add(point, () => new (isSegmentsMode ? Segment : Shape)(currentCategoryIndex));
  page.redraw();
});
if (isAlone) loadCategoriesAndMode([], true);

/** Takes the categories from the client. They may arrive after the list has opened. */
function loadCategoriesAndMode(given: readonly ShareOfShelfCategory[] | undefined, inSegments: boolean): void {
  // The entries are copied, so `done` can be set without touching the given objects. A missing or
  // empty list is replaced by the test categories.
  categories = (given?.length ? given : TEST_CATEGORIES).map((category) => ({ ...category, done: false }));
  isSegmentsMode = inSegments;
  chooser?.offer(categories.map(({ name }) => name));
  page.redraw();
}

function renderControls() {
  return html`
    <header>
      ${
        isAlone
          ? html`
              <span></span>
            `
          : html`
              <zux-button color="anthracite" aria-label=${translateKey('CLOSE')} @click=${close}>
                <zux-icon name="close"></zux-icon>
              </zux-button>
            `
      }
      ${
        isComplete && !isAlone
          ? html`
              <zux-button color="app-color" @click=${sendResult}>${translateKey('FINISH')}</zux-button>
            `
          : html`
              <span></span>
            `
      }
    </header>
    ${step === 'intro' ? renderIntro() : step === 'calibrate' ? renderCalibration() : isChoosing ? nothing : renderDrawer()}
    <div class="chooser" ?hidden=${!isChoosing}>
      ${
        chooser
          ? nothing
          : html`
              <zux-loader class="absolute" size="large"></zux-loader>
            `
      }
    </div>
  `;
}

function renderIntro() {
  return html`
    <section class="popup">
      <svg viewBox="0 0 64 40" aria-hidden="true">
        <path d="M6 4h10v18H6zM20 8h10v14H20zM34 4h10v18H34zM48 8h10v14H48z" />
        <path class="ruler" d="M2 26h60v10H2zM10 26v4M18 26v6M26 26v4M34 26v6M42 26v4M50 26v6" />
      </svg>
      <h1>${translateKey('ALIGNSHELF')}</h1>
      <p>${translateKey('ALIGNRULER')}</p>
      <zux-button class="full-width" color="app-color" size="large" @click=${beginCalibration}>
        ${translateKey('ARGOTIT')}
      </zux-button>
    </section>
  `;
}

function renderCalibration() {
  return html`
    <section class="band" role="status">
      <p>${translateKey(page.scene.canStart ? 'ALIGNRULER' : 'SHELFOUTOFSIGHT')}</p>
      <zux-button
        shape="circular"
        size="large"
        custom-color="#fff"
        aria-label=${translateKey('ALIGNSHELF')}
        ?disabled=${!page.scene.canStart}
        @click=${calibrate}
      ></zux-button>
    </section>
  `;
}

function renderDrawer() {
  const category = step === 'draw_category' ? categories[currentCategoryIndex] : undefined;
  // Without a category, after the list was closed with no choice, only the button that opens it
  // again appears. While drawing, both buttons wait until the last mark is complete.
  const canGoOn = !category || sketch.isLastDone;
  return html`
    <section class="drawer">
      ${
        category &&
        html`
          <div class="row" role="status">
            <span class="dot" style="background:${COLOURS[currentCategoryIndex % COLOURS.length]?.[0]}"></span>
            <h1>${category.name}</h1>
          </div>
          <p>${translateKey('UNDERLINEPRODUCTS', { category: category.name })}</p>
        `
      }
      ${
        canGoOn
          ? html`
              <div class="row">
                ${
                  category
                    ? html`
                        <zux-button @click=${nextShape}>${translateKey('NEWAREA')}</zux-button>
                      `
                    : nothing
                }
                <zux-button color="app-color" @click=${nextCategory}>${translateKey('NEXTCATEGORY')}</zux-button>
              </div>
            `
          : nothing
      }
    </section>
  `;
}

function goTo(next: typeof step): void {
  step = next;
  page.redraw();
}

/** Loads the list of categories while the user holds the ruler. When that fails, it is tried again when the list opens. */
function beginCalibration(): void {
  loadChooser().catch(() => undefined);
  goTo('calibrate');
}

async function loadChooser(): Promise<typeof import('./chooser')> {
  // A failed or late import assigns nothing, so the next call tries again. After a success the
  // same module is returned at once.
  chooser ??= await inTime(import('./chooser'), PATIENCE);
  return chooser;
}

function calibrate(): void {
  // When the scene does not start, the page stays at the calibration and the button can be pressed
  // again.
  if (page.scene.start()) void chooseCategory();
}

function nextShape(): void {
  // The sketch refuses points while its last mark is complete but not frozen. Freezing it lets the
  // next tap begin another mark of the same category.
  sketch.freezeLast();
  page.redraw();
}

function nextCategory(): void {
  sketch.freezeLast();
  void chooseCategory();
}

/** Lets the user choose a category. When he closes the list, a button opens it again. */
async function chooseCategory(): Promise<void> {
  if (isChoosing) return;
  isChoosing = true;
  // Checked as the list opens, not when a category is chosen: with three categories, the finish
  // button appears once the user goes on from the third. An empty list must be excluded, because
  // `every` is true for it.
  isComplete ||= categories.length > 0 && categories.every(({ done }) => done);
  goTo('choose_category');
  // After an error `chosen` is undefined, just as when nothing was chosen, so both cases end in
  // the same way below.
  const chosen = await openChooser().catch(() => showError(translateKey('CATEGORIESMISSING')));
  isChoosing = false;
  // Index 0 is a valid choice, hence `??`; -1 finds no entry.
  const category = categories[chosen ?? -1];
  if (!category) return page.redraw();
  currentCategoryIndex = chosen as number;
  category.done = true;
  goTo('draw_category');
}

async function openChooser(): Promise<number | undefined> {
  const { choose } = await loadChooser();
  // Takes the loader out of the host before the list is put there. The names are read only after
  // loading, so categories that arrived meanwhile are included.
  page.redraw();
  const host = document.querySelector<HTMLElement>('.chooser') ?? document.body;
  return choose(
    host,
    translateKey('NEXTCATEGORY'),
    categories.map(({ name }) => name),
  );
}

/** Sends the result to the client, which then closes the page. */
function sendResult(): void {
  if (isSent) return;
  isSent = true;
  const measured = categories.map((category, index) => {
    const own = sketch.marks.filter((mark) => mark.category === index);
    // The sum starts from the size that came with the category: 2 with marks of 0.5 and 0.25 gives
    // 2.75, and a category without marks keeps its size.
    return { ...category, size: own.reduce((sum, mark) => sum + mark.getSize(), category.size) };
  });
  send({ name: 'button', action: 'sendCategoriesResult', categories: measured });
}
