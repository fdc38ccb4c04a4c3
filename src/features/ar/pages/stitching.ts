/** Leads the user along a shelf, picture by picture. What connected pictures cover turns green, a picture without a neighbour stays red. */
import '@design-system/foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import { html, nothing } from 'lit';
import { Coverage } from './coverage';
import type { PlanePoint } from './scene/scene';
import { isAlone, send, startPage } from './start';

/** In milliseconds: how long the colours disappear after a picture, and how long to wait for each of its corners. */
const [BLINK, PATIENCE] = [300, 1000];

let coverage = new Coverage();
/** The picture that is being taken. It is given up when another one is begun. */
let picture: symbol | undefined;
let isMissed = false;
let wasReset = false;

const page = startPage(() => {
  const isFixed = page.scene.state !== 'initializing';
  const canTake = !picture && (isFixed ? page.scene.state === 'tracking' : page.scene.canStart);
  return html`
    <header>
      ${
        isFixed || !wasReset
          ? html`
              <zux-button color="anthracite" @click=${reset}>${translateKey('ARRESET')}</zux-button>
            `
          : html`
              <span></span>
            `
      }
      ${isAlone ? nothing : renderClose('CLOSEAR', 'anthracite')}
    </header>
    <section class="drawer">
      <div class="row" role="status">${renderTask(isFixed)}</div>
      <div class="row">
        <zux-button color="app-color" ?disabled=${!canTake} @click=${takePicture}>
          <svg slot="start" viewBox="0 0 32 32" aria-hidden="true">
            <path d="M4 10h6l3-4h6l3 4h6v16H4zM16 13a4.5 4.5 0 1 0 0 9 4.5 4.5 0 0 0 0-9z" />
          </svg>
          ${translateKey('PHOTO')}
        </zux-button>
        ${isFixed && !isAlone ? renderClose('FINISH', 'light') : nothing}
      </div>
    </section>
  `;
});
page.scene.onChange(page.redraw);

function renderTask(isFixed: boolean) {
  const isLost = isFixed ? page.scene.state === 'lost' : !page.scene.canStart;
  if (isLost || isMissed) {
    return html`
      <h1>${translateKey(isLost ? 'SHELFOUTOFSIGHT' : 'TAKEPICTUREAGAIN')}</h1>
    `;
  }
  return isFixed
    ? html`
        <h1>${translateKey('OVERLAPPICTURE')}</h1>
      `
    : html`
        <h1>${translateKey('TAKEFIRSTPICTURE')}</h1>
        <span>${translateKey('PARALLELTOSHELF')}</span>
      `;
}

const renderClose = (text: string, color: string) => html`
  <zux-button color=${color} @click=${() => send({ action: 'closeWikitudePlugin' })}>${translateKey(text)}</zux-button>
`;

async function takePicture(): Promise<void> {
  const { scene } = page;
  const isFirst = scene.state === 'initializing';
  if (picture || scene.state === 'lost' || (isFirst && !scene.start())) return;
  const own = (picture = Symbol());
  page.redraw();
  if (isFirst) await pause(BLINK);
  if (picture !== own) return;
  const corners = await findCorners();
  // The user has begun again meanwhile.
  if (picture !== own) return;
  isMissed = !corners;
  if (corners) coverage.add(corners);
  scene.show([]);
  page.redraw();
  await pause(BLINK);
  if (picture !== own) return;
  picture = undefined;
  scene.show(coverage.figures);
  page.redraw();
}

/**
 * The points of the shelf at the corners of the screen, beginning with the lower left one; nothing when one of them is beside the shelf.
 */
async function findCorners(): Promise<PlanePoint[] | undefined> {
  const { innerWidth: right, innerHeight: bottom } = window;
  const places = [
    [0, bottom],
    [right, bottom],
    [right, 0],
    [0, 0],
  ] as const;
  const late = pause(PATIENCE).then(() => undefined);
  const points = await Promise.all(places.map(([x, y]) => Promise.race([page.scene.tapAt(x, y), late])));
  return points.every((point) => point !== undefined) ? points : undefined;
}

function reset(): void {
  picture = undefined;
  coverage = new Coverage();
  isMissed = false;
  wasReset = true;
  send({ action: 'resetData' });
  page.scene.show([]);
  page.scene.stop();
  page.redraw();
}

const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));
