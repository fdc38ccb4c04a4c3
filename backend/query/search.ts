/** What a search compares of a stored text: the same as on devices. The searched text itself becomes `plainText`. */
import { plainText } from '@helpers/plain-text';
import { lookThrough } from './budget';

export const searchable = (text: string): string => plainText(lookThrough(text));
