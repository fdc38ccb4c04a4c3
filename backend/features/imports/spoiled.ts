/** What programs for sheets make of codes when they open and save a plain text file: they take them for numbers. */

/** A code without the plus and the zeros in front. */
export const withoutZeros = (code: string): string => code.replace(/^\+?0*(?=\d+$)/, '');

/** "3,76012E+12": nobody can tell which code that was. */
export const isRounded = (text: string): boolean => /^\d([.,]\d+)?E\+\d\d+$/.test(text);

/** Whether such a program writes this cell for the stored text. */
export function isMadeOf(cell: string, stored: string): boolean {
  if (!/^\+?\d+$/.test(stored)) return false;
  if (!isRounded(cell)) return cell === withoutZeros(stored);
  const digits = cell.replace(/E.*|\D/g, '').length;
  return Number(cell.replace(',', '.')) === Number(Number(stored).toPrecision(digits));
}
