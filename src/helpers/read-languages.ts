/** What is written for one language reaches everybody who reads it. */
import { currentLanguageCode } from './texts';

/** The languages of posts and polls that somebody gets: American and Canadian English have menus of their own, and read English. */
export const readLanguages = (code: string): [string, ...string[]] => [
  'all',
  code,
  ...(['us', 'ca'].includes(code) ? ['en'] : []),
];

/** Whether the user reads what was written in that language: he is offered no translation of it. */
export const canRead = (language?: string | null): boolean => readLanguages(currentLanguageCode()).includes(String(language));
