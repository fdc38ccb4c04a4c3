/*
 * Measures how long a map and a video take to show something in the browser, each through the
 * application's own element and through the plain library or `video` tag as a yardstick. Each
 * entry of `works` hands a builder to `timeIn`, which gives it a new box inside the shared `app`
 * and removes the box afterwards. Both maps show the same 5,000 points, which are made once when
 * the module loads, so their times can be compared.
 */
import '@design-system/foundation/components/zux-app';
import { Map as BareMap, setWorkerUrl } from 'maplibre-gl';
import { loadAtlas } from '@media/maps/atlas';
import { readMapFile } from '@media/maps/map-files';
import type { MapMarker } from '@media/maps/map-entry';
import { pinField } from '@media/maps/pin';
import { atlasLayers, atlasSources, emptyStyle, markerLayers } from '@media/maps/vector-style';
import '@media/maps/zux-map-gl';
import '@media/players/zux-videoplayer-core';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));
const FILM = 'http://localhost/film.webm';

/**
 * A fixed formula instead of random numbers gives every run the same points. Longitudes stay from
 * -4 to below 8 and latitudes from 43 to below 50; marker 1 lies at 3.19 and 47.29.
 */
const markers: MapMarker[] = Array.from({ length: 5000 }, (_, at) => ({
  _id: `s${at}`,
  title: `Store ${at}`,
  longitude: -4 + ((at * 7919) % 1200) / 100,
  latitude: 43 + ((at * 104729) % 700) / 100,
}));
const data: GeoJSON.FeatureCollection = {
  type: 'FeatureCollection',
  features: markers.map(({ longitude, latitude }) => ({
    type: 'Feature',
    properties: { color: '#7577ff' },
    geometry: { type: 'Point', coordinates: [longitude, latitude] },
  })),
};

/** Milliseconds that `make` takes to show something in an empty box. */
async function timeIn(make: (box: HTMLElement) => Promise<unknown>): Promise<number> {
  const box = app.appendChild(document.createElement('main'));
  box.style.height = '600px';
  const start = performance.now();
  await make(box);
  const took = performance.now() - start;
  box.remove();
  // A removed video would go on loading and slow down the next measurement.
  const video = box.querySelector('video');
  // Removing `src` alone does not stop a video; only `load()` makes the element let go of what it
  // was loading.
  video?.removeAttribute('src');
  video?.load();
  return took;
}

const CENTER = { longitude: 2.3, latitude: 46.5, zoom: 5 };

export const works: Works = {
  map: () =>
    timeIn(async (box) => {
      const element = Object.assign(document.createElement('zux-map-gl'), {
        mapEntry: { useCluster: true, position: CENTER, fitToMarkers: false },
        markers,
      });
      // Listening starts before the element is attached, so that an early event cannot be missed.
      const loaded = new Promise((resolve) => element.addEventListener('mapLoaded', resolve, { once: true }));
      box.append(element);
      await loaded;
      await (element as unknown as { map: BareMap }).map.once('idle');
    }),

  /** The yardstick: the map library alone, with the same markers. */
  bareMap: () =>
    timeIn(async (box) => {
      setWorkerUrl(URL.createObjectURL(new Blob([await readMapFile<string>('worker')], { type: 'text/javascript' })));
      const map = new BareMap({
        container: box,
        style: emptyStyle(),
        center: [CENTER.longitude, CENTER.latitude],
        zoom: CENTER.zoom,
        attributionControl: false,
      });
      // Sources and layers can only be added once the style has loaded, and a layer needs its
      // source to be there first.
      await map.once('load');
      map.addImage('marker', pinField(2), { sdf: true, pixelRatio: 2 });
      for (const [id, source] of Object.entries(atlasSources(await loadAtlas()))) map.addSource(id, source);
      for (const layer of atlasLayers()) map.addLayer(layer);
      map.addSource('data_markers', { type: 'geojson', data, maxzoom: 22, cluster: true, clusterMaxZoom: 20 });
      for (const layer of markerLayers({ name: 'markers', markers: [], color: '#7577ff' }, true, true)) map.addLayer(layer);
      await map.once('idle');
      // Releases the WebGL context, of which a browser keeps only a limited number.
      map.remove();
    }),

  film: () =>
    timeIn(async (box) => {
      const player = Object.assign(document.createElement('zux-videoplayer-core'), {
        videoPlayerCoreParameters: { source: FILM, controls: true },
      });
      const seen = new Promise((resolve) => box.addEventListener('playerStateChanges', resolve, { once: true }));
      box.append(player);
      await seen;
      // The real `video` sits two shadow roots deep. If one of the steps finds nothing,
      // `firstPicture` gets `undefined` and throws.
      await firstPicture(player.shadowRoot?.querySelector('zux-videoplayer-videojs')?.shadowRoot?.querySelector('video'));
    }),

  plainFilm: () =>
    timeIn(async (box) => {
      const video = Object.assign(document.createElement('video'), { src: FILM, controls: true, preload: 'auto' });
      box.append(video);
      await firstPicture(video);
    }),
};

async function firstPicture(video: HTMLVideoElement | null | undefined): Promise<void> {
  if (!video) throw new Error('There is no video');
  // With a picture already there, `loadeddata` has fired and waiting for it would never end.
  if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) return;
  await new Promise((resolve) => video.addEventListener('loadeddata', resolve, { once: true }));
}
