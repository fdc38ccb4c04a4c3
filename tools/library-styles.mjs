/**
 * Writes the style sheets of libraries as modules, `.generated/library-styles/<name>.ts`, because a style sheet of the
 * document does not apply within shadow roots.
 */
import { readFileSync } from 'node:fs';
import { writeIfChanged } from './files.mjs';

const SHEETS = {
  eventCalendar: ['@event-calendar/core/dist/index.css'],
  gridstack: ['gridstack/dist/gridstack.min.css'],
  leaflet: ['leaflet/dist/leaflet.css'],
  maplibre: ['maplibre-gl/dist/maplibre-gl.css'],
  videojs: ['video.js/dist/video-js.css'],
};

for (const [name, files] of Object.entries(SHEETS)) {
  const sheet = files.map((file) => readFileSync(`node_modules/${file}`, 'utf8')).join('\n');
  // Removes the sheet's pictures: their addresses would be wrong here, and the client draws its own.
  const text = sheet.replace(/\/\*[^]*?\*\//g, '').replace(/url\((?!["']?data:)[^)]*\)/g, 'none');
  writeIfChanged(`.generated/library-styles/${name}.ts`, `export const ${name}Styles = ${JSON.stringify(text)};\n`);
}
