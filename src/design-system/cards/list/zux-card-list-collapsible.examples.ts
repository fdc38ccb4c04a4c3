/*
 * Sample entries for the collapsible row, shown over a map and as a plain row. The examples spread
 * the same store and map flags into new entries, so each differs only in what it is meant to show.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { CardEntry } from '../card-entry';
import './zux-card-list-collapsible';

/**
 * One falling, one rising and one unchanged figure; the rising one has more decimals than a card
 * would want to show.
 */
const kpiData = [
  { category: 'healthscore', value: 87, variation: -2 },
  { category: 'sales', value: 92, variation: 1.256, extraSymbol: ' %' },
  { category: 'visits', value: 1250, variation: 0 },
];
const store: CardEntry = {
  heading: 'Lyon Part-Dieu',
  place: '17 Rue du Docteur Bouchut, 69003 Lyon',
  icon: 'store',
  avatarFrame: 'square',
  distance: '0.8 km',
  tagElements: [{ innerHTML: 'Flagship', color: 'stable' }],
};
const card = (entry: CardEntry, isCollapsed = false) => html`
  <zux-card-list-collapsible .entry=${entry} .isCollapsed=${isCollapsed}></zux-card-list-collapsible>
`;
const onMap = { isMap: true, isCollapsible: true };

/**
 * "Folded" has a line with "Visit", which the row leaves out in that state. "Five figures" repeats
 * the first two of three, 3 + 2, to test a crowded row.
 */
export default examples('zux-card-list-collapsible', {
  'Over a map': () => card({ ...store, ...onMap, kpiData }),
  Folded: () => card({ ...store, ...onMap, kpiData, subheadings: ['Visit on 12 June'] }, true),
  'A VIP without figures': () => card({ ...store, ...onMap, vip: true }),
  'A plain row': () => card({ heading: 'Grenoble Centre, beside the market hall and the old station', kpiData }),
  'Five figures': () => card({ ...store, ...onMap, kpiData: [...kpiData, ...kpiData.slice(0, 2)] }),
});
