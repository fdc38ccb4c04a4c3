/*
 * Checks the sorting of markers into groups and layers on plain data, and the finished map in a
 * real page. The tests of the map go through open(), which mounts zux-map in a frame, records its
 * events in order and waits for the first mapLoaded. From there they act on the element or on the
 * renderer inside it, and compare the events and the state. They need a browser with WebGL, except
 * for the last one, which takes it away.
 */
import { html } from 'lit';
import { settings } from '@core/platform/settings';
import { mount, unmountAll } from '@design-system/testing/mount';
import { type MapEntry, type MapMarker, groupsOf, layersOf, placedMarkers } from './map-entry';
import './zux-map';
import type { ZuxMapComponent } from './zux-map';
import type { ZuxMapGlComponent } from './zux-map-gl';

/**
 * A new object for each call, because a map writes selected onto the markers it is given.
 */
const lyon = (): MapMarker => ({ _id: 'lyon', title: 'Lyon', longitude: 4.8, latitude: 45.7, status: 'available' });
const paris = (): MapMarker => ({ _id: 'paris', title: 'Paris', longitude: 2.3, latitude: 48.8, status: 'a_b' });

describe('markers', () => {
  it('lie on a layer for each value, and a hidden group stays hidden', () => {
    const entry: MapEntry = { groupBy: 'status' };
    const placed = placedMarkers([lyon(), paris(), { ...lyon(), latitude: undefined as never }, { ...lyon(), longitude: NaN }]);
    // The last argument stands for the groups as they were before. It hides a_b and doesn't
    // mention available, which therefore comes out visible.
    const groups = groupsOf(entry, placed, [{ value: 'a_b', title: '', count: 3, visible: false }]);
    expect(groups.map(({ value, visible }) => [value, visible])).toEqual([
      ['available', true],
      ['a_b', false],
    ]);
    // Compares the name and the first marker of each layer, so further markers on a layer would
    // not show up here.
    expect(layersOf(entry, placed, groups).map(({ name, markers: [first] }) => [name, first._id])).toEqual([
      ['available', 'lyon'],
      ['a_b', 'paris'],
    ]);
  });
});

describe('a map', () => {
  // Some tests change things that outlive them, such as a method on the prototype of the canvas,
  // so both steps run even after a failed test.
  afterEach(() => {
    unmountAll();
    vi.restoreAllMocks();
  });

  // The listeners sit on the frame before the map is added, so that the first mapLoaded can't be
  // missed.
  async function open(properties: Partial<ZuxMapComponent>) {
    const events: [string, unknown][] = [];
    const note = (event: Event): unknown => events.push([event.type, (event as CustomEvent).detail]);
    const frame = await mount(html`
      <div
        style="width:600px;height:400px"
        @mapLoaded=${note}
        @selected=${note}
        @mapPositionUpdated=${note}
        @fetchData=${note}
      ></div>
    `);
    // The properties must be there before the element enters the page, as populateMapEntry copies
    // them into the entry just once.
    const element = Object.assign(document.createElement('zux-map') as ZuxMapComponent, properties);
    frame.append(element);
    // The count is the total since open() began: loaded(2) waits for the second mapLoaded, not for
    // two more.
    const loaded = (count = 1) =>
      vi.waitUntil(() => events.filter(([name]) => name === 'mapLoaded').length === count, { timeout: 30_000 });
    await loaded();
    // Searched anew at each call, since the renderer can be replaced. The type names the vector
    // map even when zux-map-js is found.
    const renderer = (): ZuxMapGlComponent => element.renderRoot.querySelector('zux-map-gl, zux-map-js') as ZuxMapGlComponent;
    return { frame, element, events, loaded, renderer };
  }

  it('in a page that was left comes back where it was', async () => {
    const { frame, element, loaded, renderer } = await open({ markers: [lyon(), paris()], fitToMarkers: false });
    await element.flyTo(10, 50);
    element.remove();
    // The element still exists outside the page, but its renderer has no map to ask.
    expect(await element.getCenter()).toBeUndefined();
    frame.append(element);
    await loaded(2);
    expect(await element.getCenter()).toMatchObject({ lng: expect.closeTo(10), lat: expect.closeTo(50) });
    // A single canvas shows that the one from before the removal is gone.
    expect(renderer().renderRoot.querySelectorAll('canvas')).toHaveLength(1);
  });

  it('draws itself anew when the graphics card is taken away', async () => {
    const { renderer, loaded } = await open({ markers: [lyon(), paris()] });
    const canvas = renderer().renderRoot.querySelector('canvas');
    // This WebGL extension makes the browser take the context away, as happens when a device runs
    // short of graphics memory.
    canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')?.loseContext();
    await loaded(2);
    expect(renderer().renderRoot.querySelector('canvas')).not.toBe(canvas);
  });

  it('comes closer with each tap on a cluster, and loads nothing for that', async () => {
    const position = { longitude: 3.5, latitude: 47, zoom: 8 };
    const { element, events } = await open({ markers: [lyon(), paris()], fitToMarkers: false, fetchDataMove: true, position });
    await element.showMarkers([lyon(), paris()]);
    const moved = await vi.waitUntil(() => events.find(([name]) => name === 'mapPositionUpdated'));
    // One step closer, from 8 to 9.
    expect(moved[1]).toMatchObject({ zoom: expect.closeTo(9) });
    // fetchDataMove is on, so a move by the user would ask for data; this move came from the code.
    expect(events.map(([name]) => name)).not.toContain('fetchData');
  });

  it('shows its own atlas while the service of maps cannot be reached', async () => {
    settings.addresses['mapStyle'] = '/no-such-style.json';
    // There is no expect here: without a mapLoaded within 30 seconds, open() rejects and the test
    // fails.
    await open({ markers: [lyon(), paris()] });
    delete settings.addresses['mapStyle'];
  });

  // Must be the last test, as the client checks only once whether there is a graphics card.
  it('without a graphics card has clusters, and marks the one that is picked', async () => {
    // Taken before the spy is set, as the replacement would otherwise call itself.
    const { getContext } = HTMLCanvasElement.prototype;
    // A function and not an arrow, because this must be the canvas on which the call was made.
    // Leaflet's side can still draw in 2d, while a request for webgl2 gets null.
    const flatOnly = function (this: HTMLCanvasElement, type: string): unknown {
      return type === '2d' ? (getContext as (kind: string) => unknown).call(this, type) : null;
    };
    vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(flatOnly as typeof getContext);
    const [first, second] = [lyon(), paris()];
    const { renderer, events } = await open({ markers: [first, second, { ...lyon(), latitude: undefined as never }] });
    const pin = await vi.waitUntil(() => renderer().renderRoot.querySelector<HTMLElement>('[aria-label=Paris]'));
    pin.click();
    expect(events.find(([name]) => name === 'selected')).toEqual(['selected', [second]]);
    // The marks are read from the very objects passed in. The marker that wasn't picked has false,
    // not undefined.
    expect([first.selected, second.selected]).toEqual([false, true]);
  });
});
