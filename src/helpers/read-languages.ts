/** What is written for one language reaches everybody who reads it. */
import { currentLanguageCode } from './texts';

/** American and Canadian English have menus of their own, and are English. */
const spokenIn = (code: string): string => (['us', 'ca'].includes(code) ? 'en' : code);

/** The languages of posts and polls that somebody gets. */
export const readLanguages = (code: string): [string, ...string[]] => ['all', ...new Set([code, spokenIn(code)])];

/** Whether the user reads what was written in that language: he is offered no translation of it. */
export const canRead = (language?: string | null): boolean => spokenIn(String(language)) === spokenIn(currentLanguageCode());
