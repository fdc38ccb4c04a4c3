/**
 * Writes the theme's style sheets from the tokens: `.generated/theme.css` applies to the whole document (tokens, themes,
 * colour classes, rules for pages); `.generated/start-theme.css` gives the start page its theme before that has loaded.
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
/**
 * The parts of the screen that the device covers. Browsers know them by an old name, a new one, or both; the new one comes
 * last and wins.
 */
const safeAreas = ['constant', 'env'].map((form) => {
  const insets = Object.fromEntries(sides.map((side) => [`safe-area-inset-${side}`, `${form}(safe-area-inset-${side})`]));
  return `@supports (top:${form}(safe-area-inset-top)){${block(':root', insets)}}`;
});

const tokens = [
  block(':root', { ...lightTokens, ...pairTokens('light'), ...appColorTokens }),
  ...safeAreas,
  block(':root.dark-theme,div.theme.dark-theme', darkTokens),
].join('\n');

/** Hides elements whose code has not loaded yet, as they would show their bare content. */
const tags = findFiles('src', /\/zux-[\w-]+\.ts$/).map((path) => basename(path, '.ts'));
const unloaded = `:is(${tags.join()}):not(:defined){visibility:hidden}`;

writeIfChanged(
  '.generated/theme.css',
  [tokens, block(':root.big-fonts', bigFontTokens), colorClassesText, pageRules, unloaded].join('\n'),
);
writeIfChanged('.generated/start-theme.css', tokens);
