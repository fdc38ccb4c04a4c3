/** The only way to search: in lists, tags, people and goods, on the device and on the backend. */

/** For comparisons where accents count: in lower case, and with straight apostrophes, as phones type "O’Brien". */
export const searchedText = (text: string): string => text.toLowerCase().replaceAll('’', "'");

/** Letters that aren't made of another one and an accent, with what people type for them. */
const TYPED: Record<string, string> = { ł: 'l', đ: 'd', ø: 'o', ı: 'i', ß: 'ss', æ: 'ae', œ: 'oe', ς: 'σ' };

/** The same without accents, for searches: many people type none. */
export const plainText = (text: string): string =>
  searchedText(text.normalize('NFD').replace(/\p{M}/gu, '')).replace(/[łđøıßæœς]/g, (letter) => TYPED[letter]);
