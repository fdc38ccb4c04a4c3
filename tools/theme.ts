/**
 * Writes the document's theme from the table of tokens: `.generated/theme.css` is the global sheet (tokens, themes,
 * colour classes, page rules), `.generated/start-theme.css` the block that themes the start page before it has loaded.
 */
import { basename } from 'node:path';
import { colorClassesText } from '../src/design-system/foundation/theme/color-classes';
import { pageRules } from '../src/design-system/foundation/theme/page-rules';
import { appColorTokens, bigFontTokens, darkTokens, lightTokens, pairTokens } from '../src/design-system/foundation/theme/tokens';
import { findFiles, writeIfChanged } from './files.mjs';

const block = (selector: string, tokens: Record<string, string>): string =>
  `${selector}{${Object.entries(tokens)
    .map(([name, value]) => `--${name}:${value}`)
    .join(';')}}`;

const sides = ['top', 'right', 'bottom', 'left'];
/** The platform's insets where the web view knows them; the newer form wins. */
const safeAreas = ['constant', 'env'].map((form) => {
  const insets = Object.fromEntries(sides.map((side) => [`safe-area-inset-${side}`, `${form}(safe-area-inset-${side})`]));
  return `@supports (top:${form}(safe-area-inset-top)){${block(':root', insets)}}`;
});

const tokens = [
  block(':root', { ...lightTokens, ...pairTokens('light'), ...appColorTokens }),
  ...safeAreas,
  block(':root.dark-theme,div.theme.dark-theme', darkTokens),
].join('\n');

/** An element whose code has not loaded yet would show its bare content. */
const tags = findFiles('src', /\/zux-[\w-]+\.ts$/).map((path) => basename(path, '.ts'));
const unloaded = `:is(${tags.join()}):not(:defined){visibility:hidden}`;

writeIfChanged(
  '.generated/theme.css',
  [tokens, block(':root.big-fonts', bigFontTokens), colorClassesText, pageRules, unloaded].join('\n'),
);
writeIfChanged('.generated/start-theme.css', tokens);
