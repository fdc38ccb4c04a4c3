/*
 * Collects the keys of the `recordOpeners` tables from the text of the features, and fails for
 * each notified type, link mode or tile collection that no table names.
 */
import { NOTIFIED_TYPES } from '@contract/notifications';
import { readFileSync, readdirSync } from 'node:fs';
import { LINK_MODES } from '../src/shell/routing/link-modes';
import { actionCollections, tileCollections } from '../src/models/shared/tile-form';

const features = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.feature.ts'));
/** The kinds of records that some feature can open. */
const opened = features.flatMap((file) => {
  // A table stands on one line or ends at a brace indented by two spaces. A feature without one
  // adds no names.
  const [, table = ''] = /recordOpeners: (\{.*\}|\{[^]*?\n {2}\}),/.exec(readFileSync(`src/${file}`, 'utf8')) ?? [];
  return [...table.matchAll(/(\w+): /g)].map(([, name]) => name);
});

it.each(NOTIFIED_TYPES)('A notification about one of "%s" opens it', (type) => {
  expect(opened).toContain(type.toLowerCase());
});

it.each(LINK_MODES)('A link to a "%s" opens it', (mode) => {
  // Modes must match a key exactly; the types are lowercased first.
  expect(opened).toContain(mode);
});

it.each([...tileCollections, ...actionCollections])('A tile of an app opens one of "%s"', (type) => {
  expect(opened).toContain(type.toLowerCase());
});
