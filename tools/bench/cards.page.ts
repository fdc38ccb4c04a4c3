/*
 * Times the drawing of up to 200 made-up missions, once as `zux-entity` rows and once as plain
 * markup with similar content. Both works cut the same records to `count` and hand their templates
 * to `draw`, which clears the shared list before it starts the clock. They use one list, so one
 * call has to end before the next begins.
 */
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-app';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import { type TemplateResult, html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const missions = Array.from({ length: 200 }, (_, index) => ({
  _id: `m${index}`,
  title: `Summer window display ${index}`,
  status: ['booked', 'scheduled', 'finished'][index % 3],
  validated: true,
  validFrom: '2026-03-04T08:00:00Z',
  finishedDate: '2026-03-05T08:00:00Z',
  location: { title: 'Lyon Part-Dieu', address: '69003 Lyon' },
  description: { processIcon: 'image', color: '#7577ff' },
}));
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));
Object.assign(app, { getSession: () => ({ userId: 'me' }) });
const list = app.appendChild(document.createElement('main'));
void loadAllIcons();

/** Milliseconds until the rows are drawn on an empty page. */
async function draw(rows: TemplateResult[]): Promise<number> {
  // Without this, lit would find the same templates in the list and merely update the rows of the
  // previous call. The emptying gets its own frame, outside the measured time.
  render(nothing, list);
  await nextFrame();
  const start = performance.now();
  render(rows, list);
  // `render` returns before the browser has shown anything, so the clock runs on until the next
  // frame.
  await nextFrame();
  return performance.now() - start;
}

/**
 * Each plain row uses this three times, so 200 rows hold 600 drawings.
 */
const svg = html`
  <svg width="16" height="16" viewBox="0 0 32 32"><path d="M6 6h20v20H6z"></path></svg>
`;

export const works: Works = {
  rows: (count = 200) =>
    draw(
      missions.slice(0, count).map(
        (item) => html`
          <zux-entity displayType="card-list" entityType="missions" .item=${item}></zux-entity>
        `,
      ),
    ),
  plain: (count = 200) =>
    draw(
      missions.slice(0, count).map(
        ({ title, location, status, description }) => html`
          <div style="display:flex;gap:12px">
            <span style="width:48px;height:48px;background:${description.color}">${svg}</span>
            <div>
              <b>${title}</b>
              <div>
                ${svg} ${location.title} - ${location.address} ${svg} 04/03/2026 09:00
                <span style="background:#eee">${status}</span>
              </div>
            </div>
          </div>
        `,
      ),
    ),
};
