import { translateKey } from '@helpers/texts';

/** "3 likes"; nothing for none. The text for several is that of the key with an "S" behind it. */
export const formatCount = (count?: number | null, key = 'ZUVEXALIKE'): string =>
  count && count > 0 ? `${count} ${translateKey(count > 1 ? `${key}S` : key)}` : '';
