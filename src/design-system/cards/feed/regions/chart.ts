/** The result of a poll: a bar for each answer, the reader's own one outlined. No library of charts has to load for it. */
import { html, nothing } from 'lit';
import type { ChartOptions, ChartPoint } from '../../../charts/chart-options';
import { readSession } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import type { Region } from '../region';

/** The height for each answer, in pixels. */
const BAR = 70;

/**
 * Draws nothing without a chartDefinition. Otherwise it lists the points of the series in their
 * given order and, once there are votes, a button with their total. The height of the list follows
 * chartBarTotal and not the points found, so a value of 3 makes it 210 px tall.
 */
export const chart: Region = (card) => {
  const { chartDefinition, chartConfig, chartTotal = 0, chartBarTotal = 0, user } = card.entry;
  if (!chartDefinition) return nothing;
  const { title } = chartDefinition as { title?: string };
  const points = ((chartConfig as ChartOptions | null)?.series ?? []).flatMap(({ data }) => data as ChartPoint[]);
  // Only in a dialog can this be true, so the bars of a list are not clickable even for the
  // author. The button with the total does not depend on it.
  const isAuthor = card.modalMode && (user as { _id?: string } | null)?._id === readSession<{ userId?: string }>()?.userId;
  // Stops the click first, because the article around the regions would otherwise emit
  // outerClicked for it too.
  const vote = (event: Event): void => {
    event.stopPropagation();
    card.emit('pollVoteClicked', true);
  };
  return html`
    <div class="feed-chart">
      ${
        title
          ? html`
              <h3 dir="auto">${title}</h3>
            `
          : nothing
      }
      <ul
        class="bars ${isAuthor ? 'allow-click' : ''}"
        style="height:${BAR * chartBarTotal}px"
        @click=${isAuthor ? vote : nothing}
      >
        ${points.map((point) => renderBar(point, chartTotal))}
      </ul>
      ${
        chartTotal > 0
          ? html`
              <button type="button" class="chart-total" @click=${vote}>
                ${translateKey('VOTES', { smart_count: chartTotal })}
              </button>
            `
          : nothing
      }
    </div>
  `;
};

function renderBar({ name, y, ...point }: ChartPoint, total: number) {
  // Each share is rounded by itself, so the sum can miss 100: three answers with 1 vote each out
  // of 3 show 33 % each. A total of 0 gives 0 instead of a division by zero, and a missing y
  // counts as 0.
  const percent = total ? Math.round((100 * (y ?? 0)) / total) : 0;
  return html`
    <li class=${point['borderColor'] ? 'own' : ''}>
      <span class="answer" dir="auto">${name}</span>
      <b>${percent} %</b>
      <span class="bar"><i style="width:${percent}%"></i></span>
    </li>
  `;
}
