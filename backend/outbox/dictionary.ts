/** The client's own texts, for what the server writes to people in their language. */
import type { Database } from '../backend';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export type Dictionary = Record<string, string>;

const known = new Map<string, Dictionary>();

/** Empty for a language without texts. */
export function dictionaryOf(language: string, clientDir: string): Dictionary {
  const name = /^\w+$/.test(language) ? `${language}.json` : '';
  const path = [join(clientDir, 'assets/i18n', name), join('src/assets/i18n', name)].find((file) => name && existsSync(file));
  if (!path) return {};
  const dictionary = known.get(path) ?? (JSON.parse(readFileSync(path, 'utf8')) as Dictionary);
  known.set(path, dictionary);
  return dictionary;
}

interface Sources {
  database: Database;
  clientDir: string;
  tenantId: string;
}

/** Puts the tenant's own texts or the client's in the place of "%KEY%", then the parameters in that of "%{name}". */
export function translateText(text: string, language: string, params: Record<string, unknown>, sources: Sources): string {
  const { database, clientDir, tenantId } = sources;
  const find = (key: string): unknown => {
    const [own] = database.collection('translations').find({ key }, tenantId);
    return own?.[language] ?? own?.['value'] ?? dictionaryOf(language, clientDir)[key] ?? dictionaryOf('en', clientDir)[key];
  };
  return text
    .replace(/%([\w.]+)%/g, (token, key: string) =>
      oneOrMany(String(find(key) ?? (key === key.toUpperCase() ? key : token)), params),
    )
    .replace(/%\{(\w+)\}/g, (token, name: string) => String(params[name] ?? token));
}

/** Texts with a number have two variants, parted by four bars. */
function oneOrMany(text: string, params: Record<string, unknown>): string {
  const variants = text.split('||||');
  return (params['smart_count'] === 1 ? variants[0]! : variants.at(-1)!).trim();
}
