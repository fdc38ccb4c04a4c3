/** The words of the mails that the backend writes by itself. */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../backend';
import { wordsFor } from './dictionary';
import en from './texts.en.json';
import fr from './texts.fr.json';

const TEXTS: Record<string, typeof en> = { en, fr };

/** Says them in somebody's language, and in English where there are none in it. */
export function mailWords(backend: Backend, { _tenantRef, language: own }: EntityBase) {
  const language = typeof own === 'string' ? own : 'en';
  const words = wordsFor(backend, String(_tenantRef), language);
  const say = (key: keyof typeof en, params?: Record<string, unknown>): string => words((TEXTS[language] ?? en)[key], params);
  return { language, say };
}
