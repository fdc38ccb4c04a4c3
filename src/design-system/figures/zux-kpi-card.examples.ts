/*
 * Shows a card with counters and one whose only counter is zero and so falls to the empty state.
 * The zero photos of the first are left out.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-kpi-card';

export default examples('zux-kpi-card', {
  'Work of a seller': () => html`
    <zux-kpi-card
      cardTitle="MISSIONS"
      .kpiData=${{ numberOfFinishedMissions: 48, totalMissionsDuration: 125, numberOfUserPhotos: 0 }}
    ></zux-kpi-card>
  `,
  'Nothing yet': () => html`
    <zux-kpi-card cardTitle="MISSIONS" emptyState="mission" .kpiData=${{ numberOfFinishedMissions: 0 }}></zux-kpi-card>
  `,
});
