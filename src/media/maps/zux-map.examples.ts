/*
 * Shows the maps with invented places, one example for each way of use. The helpers build fresh
 * marker objects, a frame gives them room, and the templates hand them to zux-map or straight to
 * zux-map-js. The places from many() come from remainders instead of chance, so pictures can be
 * compared between runs: store 1 lies at longitude -4 + 719 / 100 = 3.19 and latitude 43 + 429 /
 * 100 = 47.29.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { MapMarker } from './map-entry';
import './zux-map';
import './zux-map-js';

/**
 * The title doubles as the _id, so titles within one map must differ. Whatever is in more wins
 * over the values before it.
 */
const place = (title: string, longitude: number, latitude: number, more: Partial<MapMarker> = {}): MapMarker => ({
  _id: title,
  title,
  longitude,
  latitude,
  address: `1 Market Square, ${title}`,
  ...more,
});
/**
 * A function, so that a marker changed in one example, for instance by being selected, stays
 * unchanged in the next.
 */
const stores = (): MapMarker[] => [
  place('Lyon', 4.835, 45.758, { status: 'validated' }),
  place('Paris', 2.352, 48.857, { status: 'available' }),
  place('Lille', 3.06, 50.63, { status: 'rejected' }),
  place('Bordeaux', -0.579, 44.838, { status: 'available' }),
  place('Marseille', 5.37, 43.296, { status: 'booked' }),
  place('Strasbourg', 7.75, 48.573, { status: 'validated' }),
];
/** Always creates the same places. */
const many = (count: number): MapMarker[] =>
  Array.from({ length: count }, (_, at) =>
    place(`Store ${at}`, -4 + ((at * 7919) % 1200) / 100, 43 + ((at * 104729) % 700) / 100, {
      status: ['available', 'booked', 'validated'][at % 3],
    }),
  );
/**
 * The map takes its height from its parent, so the frame needs a fixed one.
 */
const frame = (map: unknown) => html`
  <div style="position:relative;height:26rem">${map}</div>
`;

/**
 * The examples for zux-map-js pass a mapEntry, as that element is given its settings in one object
 * and not as single attributes.
 */
export default examples('zux-map', {
  'Stores by state': () =>
    frame(html`
      <zux-map .markers=${stores()}></zux-map>
    `),
  '500 stores in clusters': () =>
    frame(html`
      <zux-map .markers=${many(500)} useCluster></zux-map>
    `),
  'Groups with a legend': () =>
    frame(html`
      <zux-map .markers=${many(300)} useCluster groupBy="status" showLegend></zux-map>
    `),
  'One place, with the way there': () =>
    frame(html`
      <zux-map .markers=${[place('Lyon', 4.835, 45.758, { selected: true })]} isModal showGetDirectionsButton></zux-map>
    `),
  'Without the graphics card': () =>
    frame(html`
      <zux-map-js .markers=${many(200)} .mapEntry=${{ useCluster: true, showControls: true }}></zux-map-js>
    `),
  'The way to a place': () =>
    frame(html`
      <zux-map-js .markers=${stores().slice(0, 1)} .mapEntry=${{ showDirections: true }}></zux-map-js>
    `),
  'In China': () =>
    frame(html`
      <zux-map .markers=${stores()} isChinese .position=${{ latitude: 46, longitude: 3, zoom: 5 }}></zux-map>
    `),
});
