/** What is written for one language reaches everybody who reads it. */
import { ENGLISH_ELSEWHERE } from './text-languages';
import { currentLanguageCode } from './texts';

const spokenIn = (code: string): string => (ENGLISH_ELSEWHERE.includes(code) ? 'en' : code);

/** The languages of posts and polls that somebody gets. */
export const readLanguages = (code: string): [string, ...string[]] => ['all', ...new Set([code, spokenIn(code)])];

/** Whether the user reads what was written in that language: he is offered no translation of it. */
export const canRead = (language?: string | null): boolean => spokenIn(String(language)) === spokenIn(currentLanguageCode());
