/**
 * Merges the `texts.<language>.json` of all folders into one dictionary for each language in `src/assets/i18n/`. Texts that
 * a language lacks are taken from English, so that the client loads one dictionary only. The login has a small dictionary of
 * its own, `<language>-start.json`, whose size does not grow with the rest of the client. Fails when a key has two texts,
 * when the code uses a key without an English text, and when a language lacks a text.
 */
import { readFileSync } from 'node:fs';
import { findFiles, writeIfChanged } from './files.mjs';
import { findTextKeys } from './text-keys.mjs';

/** The folders of the login and of the first page for customers. */
const START =
  /^src\/(core\/(platform|session|ui)|design-system\/foundation|design-system\/queue|features\/queue\/customer|shell\/(login|root|routing|utils|viewer))\//;

const problems = [];
const languages = { en: {} };

for (const path of findFiles('src', /\/texts\.\w+\.json$/)) {
  const language = path.match(/texts\.(\w+)\.json$/)[1];
  const texts = (languages[language] ??= {});
  for (const [key, text] of Object.entries(JSON.parse(readFileSync(path, 'utf8')))) {
    if (key in texts && texts[key].text !== text) {
      problems.push(`${key} has two texts: "${texts[key].text}" in ${texts[key].path} and "${text}" in ${path}`);
    }
    texts[key] ??= { text, path };
  }
}

/** French has a space before some signs, where no line may break, and curved apostrophes. */
const withoutBreaks = {
  fr: (text) => text.replace(/ (?=[?!;:»]|%(?!\{))|(?<=\d) (?=\d{3}\b)|(?<=«) /g, '\u00a0').replaceAll("'", '’'),
};
const english = languages.en;
const code = new Map(
  findFiles('src', /(?<!\.spec|\.examples|\.d)\.(ts|html)$/).map((path) => [path, readFileSync(path, 'utf8')]),
);
const namedAtStart = new Set(
  [...code].flatMap(([path, text]) => (START.test(path) ? (text.match(/(?<=['"`])\w+(?=['"`])/g) ?? []) : [])),
);
const isOfStart = ([key]) => START.test(english[key].path) || namedAtStart.has(key);
for (const [language, texts] of Object.entries(languages)) {
  for (const key in texts) if (!(key in english)) problems.push(`${key} stands in ${texts[key].path} but not in English`);
  for (const key in english) {
    if (!(key in texts)) problems.push(`${key} stands in ${english[key].path} but not in "${language}"`);
  }
  const setRight = withoutBreaks[language] ?? ((text) => text);
  const merged = Object.keys(english).map((key) => [key, setRight((texts[key] ?? english[key]).text)]);
  writeIfChanged(`src/assets/i18n/${language}.json`, JSON.stringify(Object.fromEntries(merged)));
  writeIfChanged(`src/assets/i18n/${language}-start.json`, JSON.stringify(Object.fromEntries(merged.filter(isOfStart))));
}
writeIfChanged('src/assets/i18n/language-list.json', JSON.stringify(Object.keys(languages)));
writeIfChanged('src/assets/i18n/key.json', JSON.stringify(Object.keys(english).sort()));

const missing = new Map();
for (const [path, text] of code) {
  for (const key of findTextKeys(path, text)) if (!(key in english) && !missing.has(key)) missing.set(key, path);
}
for (const [key, path] of missing) problems.push(`${key} is used in ${path} but has no English text`);

if (problems.length) {
  console.error(problems.join('\n'));
  process.exit(1);
}
