/** Codes of products, as labels carry them and scanners read them. */

/** All ways in which a code is written: one of 12 digits is the same with a 0 in front, which some scanners and sheets leave out. */
export const sameCodes = (code: string): string[] => {
  if (/^\d{12}$/.test(code)) return [code, `0${code}`];
  return /^0\d{12}$/.test(code) ? [code, code.slice(1)] : [code];
};
