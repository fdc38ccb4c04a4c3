/** Offers the translation of what somebody wrote in another language. */
import { sendHostRequest } from '@helpers/host-bridge';
import { canRead } from '@helpers/read-languages';

/** Longer texts are never offered. */
const MAX_TRANSLATION_LENGTH = 5000;

interface Written {
  enableTranslation?: boolean | null;
  userLanguage?: string | null;
}

export const isTranslatable = ({ enableTranslation, userLanguage }: Written, text: string): boolean =>
  Boolean(enableTranslation && text) && text.length < MAX_TRANSLATION_LENGTH && !canRead(userLanguage);

export const askForTranslation = (text: string, userLanguage: string | null | undefined): Promise<string | undefined> =>
  sendHostRequest<string>({ type: 'translate-text', params: { text, userLanguage } });
