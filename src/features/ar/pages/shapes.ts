/** The user outlines areas of a shelf, and sees which share of them all the first one has. */
import '@design-system/foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import { html, nothing } from 'lit';
import { Shape } from './marks';
import type { Scene } from './scene/scene';
import { type Colour, Sketch } from './sketch';
import { close, isAlone, startPage } from './start';

const COLOURS: readonly Colour[] = [
  ['red', '#A70000'],
  ['blue', '#060BC5'],
  ['green', '#008B00'],
  ['yellow', '#DABE00'],
];

/** The cross in the middle: red until tracking can start, then green, and blue while the plane is tracked. */
function drawCrosshair({ state, canStart }: Scene): string {
  const colour = state !== 'initializing' ? 'blue' : canStart ? 'green' : 'red';
  return `<path d="M-.06 0h.12M0-.06v.12" stroke="${colour}" stroke-width=".006"/>`;
}

let task = 'DRAWOWNAREA';

const page = startPage(() => {
  const { state, canStart } = page.scene;
  const isStarted = state !== 'initializing';
  return html`
    <header>
      ${
        isStarted
          ? html`
              <zux-button color="anthracite" @click=${stop}>${translateKey('ARSTOP')}</zux-button>
            `
          : html`
              <zux-button color="anthracite" ?disabled=${!canStart} @click=${start}>${translateKey('START')}</zux-button>
            `
      }
      ${
        isAlone
          ? nothing
          : html`
              <zux-button color="anthracite" @click=${close}>${translateKey('CLOSEAR')}</zux-button>
            `
      }
    </header>
    ${isStarted ? renderDrawer() : nothing}
  `;
});
const sketch = new Sketch(page.scene, { colours: COLOURS, opacity: 0.7, aim: drawCrosshair }, page.redraw);
page.scene.onChange(page.redraw);
page.scene.onTap((point) => {
  sketch.add(point, () => new Shape(sketch.marks.length));
  page.redraw();
});

function renderDrawer() {
  const isDone = sketch.isLastDone;
  const isLost = page.scene.state === 'lost';
  const text = isLost ? 'SHELFOUTOFSIGHT' : sketch.marks.length ? '' : 'TRACKINGSTARTED';
  return html`
    <section class="drawer">
      <div class="row" role="status">
        <h1>${translateKey(isDone ? 'SHAREOFAREAS' : task)}</h1>
        ${
          isDone
            ? html`
                <strong class="figure">${Math.round(100 * computeAreaRatio())} %</strong>
              `
            : html`
                <span>${text && translateKey(text)}</span>
              `
        }
      </div>
      <div class="row">
        ${
          isDone
            ? html`
                <zux-button color="app-color" @click=${next}>${translateKey('NEXT')}</zux-button>
              `
            : nothing
        }
        <zux-button @click=${reset}>${translateKey('ARRESET')}</zux-button>
      </div>
    </section>
  `;
}

/** The share of the first area. The small number avoids a division by zero when no area has any size. */
function computeAreaRatio(): number {
  const areas = sketch.marks.map((area) => area.getSize());
  return (areas[0] ?? 0) / areas.reduce((sum, area) => sum + area, 0.00001);
}

function start(): void {
  task = sketch.marks.length ? 'DRAWNEXTAREA' : 'DRAWOWNAREA';
  page.scene.start();
}

/** Stops tracking. The last area is removed, whether it is complete or not; the others stay. */
function stop(): void {
  page.scene.stop();
  reset();
}

function next(): void {
  sketch.freezeLast();
  task = 'DRAWNEXTAREA';
  page.redraw();
}

function reset(): void {
  sketch.removeLast();
  sketch.freezeLast();
  task = sketch.marks.length ? 'DRAWNEXTAREA' : 'DRAWAREA';
  page.redraw();
}
