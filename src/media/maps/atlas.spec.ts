/*
 * Checks with a single ring across 180° that cutAtDateLine returns two polygons, compared only by
 * the smallest and largest longitude of each outer ring.
 */
import { cutAtDateLine } from './atlas';

it('A country that goes on behind 180° has a part on each side of the map', () => {
  const ring = [[170, 60], [-170, 60], [-170, 70], [170, 70], [170, 60]]; // prettier-ignore
  const cut = cutAtDateLine({ type: 'Polygon', coordinates: [ring] }) as GeoJSON.MultiPolygon;
  const bounds = cut.coordinates.map(([part]) => [Math.min(...part.map(([x]) => x)), Math.max(...part.map(([x]) => x))]);
  expect(bounds).toEqual([[170, 180], [-180, -170]]); // prettier-ignore
});
