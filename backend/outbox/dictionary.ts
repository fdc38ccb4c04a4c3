/** Turns keys into the texts that people read: records hold a key in the place of each translated text. */
import { words } from '@helpers/words';
import type { Backend, Caller, Database } from '../backend';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export type Dictionary = Record<string, string>;

const known = new Map<string, object>();

/** A file that was generated from the client's sources; empty where there is none. */
export function generatedFile<Content extends object>(name: string, clientDir: string): Partial<Content> {
  const path = [join(clientDir, 'assets', name), join('src/assets', name)].find((file) => existsSync(file));
  if (!path) return {};
  const content = known.get(path) ?? (JSON.parse(readFileSync(path, 'utf8')) as object);
  known.set(path, content);
  return content;
}

/** The client's own texts in a language; empty for a language without any. */
export const dictionaryOf = (language: string, clientDir: string): Dictionary =>
  /^\w+$/.test(language) ? (generatedFile<Dictionary>(`i18n/${language}.json`, clientDir) as Dictionary) : {};

/** Whether the client says this text by itself, as a key or in words, with nothing in it that its user has written. */
export function isOfClient(text: string, language: string, clientDir: string): boolean {
  const [, key = ''] = /^%(\w+)%$/.exec(text) ?? [];
  const dictionaries = [dictionaryOf('en', clientDir), dictionaryOf(language, clientDir)];
  const isSaid = (said: string): boolean => said.includes(text) && said.split('||||').some((variant) => variant.trim() === text);
  return key
    ? dictionaries.some((texts) => Object.hasOwn(texts, key) && !texts[key]!.includes('%{'))
    : !text.includes('%{') && dictionaries.some((texts) => Object.values(texts).some(isSaid));
}

/** A key within a text, such as "%KEY%", and a key that stands alone, such as "WINDOWS_S2_K3". */
const TOKEN = /%([\p{L}\p{N}_]+)%/gu;
const BARE = /^(?=.*_)[\p{Lu}\p{N}_]+$/u;

/** The most letters that the words of keys add to one text: a short one can name a long one thousands of times. */
const MOST_ADDED = 100_000;

/** Replaces each match by its word. Those that would make the text too long stay as they are. */
function putIn(text: string, pattern: RegExp, wordOf: (token: string, key: string) => string): string {
  let left = MOST_ADDED;
  return text.replace(pattern, (token, key: string) => {
    const word = wordOf(token, key);
    return (left -= word.length) < 0 ? token : word;
  });
}

/** Puts the tenant's words in the places of the keys in a text, and leaves any other text as it is. Made anew for each use. */
export type Say = (text: string) => string;

/** Finds the tenant's text of a key: in one language, else as it was written. */
function ownTexts(database: Database, tenantId: string | undefined, language = ''): (key: string) => string | undefined {
  const texts = database.collection('translations');
  // Long lists name the same few keys again and again.
  const found = new Map<string, string | undefined>();
  return (key) => {
    if (!found.has(key)) {
      const [own] = texts.find({ key }, tenantId);
      const text = own?.[language] || own?.['value'];
      found.set(key, typeof text === 'string' ? text : undefined);
    }
    return found.get(key);
  };
}

export function sayIn(database: Database, tenantId: string | undefined, language?: string): Say {
  const find = ownTexts(database, tenantId, language);
  return (text) => {
    if (text.includes('%')) return putIn(text, TOKEN, (token, key) => find(key) ?? token);
    return text.includes('_') && BARE.test(text) ? (find(text) ?? text) : text;
  };
}

export const languageOf = (database: Database, userId: string): string =>
  String(database.collection('user').get(userId)?.['language'] ?? 'en');

export const sayTo = (database: Database, { tenantId, userId }: Caller): Say =>
  sayIn(database, tenantId, languageOf(database, userId));

/**
 * What the backend itself says to people of a company, in one language: texts with keys of the company's own words or of the client's, and
 * with parameters in the places of "%{name}".
 */
export function wordsFor({ database, settings }: Pick<Backend, 'database' | 'settings'>, tenantId: string, language: string) {
  const ownText = ownTexts(database, tenantId, language);
  const find = (key: string): string | undefined =>
    ownText(key) ?? dictionaryOf(language, settings.clientDir)[key] ?? dictionaryOf('en', settings.clientDir)[key];
  const say = sayIn(database, tenantId, language);
  // A post without words is told of as "%ZUVEXAFEED%".
  const sayParam = (text: string): string => find(/^%([A-Z\d_]+)%$/.exec(text)?.[1] ?? '') ?? say(text);
  return (text: string, params: Record<string, unknown> = {}): string => {
    const said = putIn(text, /%([\w.]+)%/g, (token, key) =>
      oneOrMany(find(key) ?? (key === key.toUpperCase() ? key : token), params),
    );
    return putIn(said, /%\{(\w+)\}/g, (token, name) => words(sayParam(String(params[name] ?? token))));
  };
}

/** The variant for the number `smart_count`: four bars part the text for one from the text for several. */
function oneOrMany(text: string, params: Record<string, unknown>): string {
  const variants = text.split('||||');
  return (params['smart_count'] === 1 ? variants[0]! : variants.at(-1)!).trim();
}
