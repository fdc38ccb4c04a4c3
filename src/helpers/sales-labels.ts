/** The analysis of sales names stores by a label: the company's number for the store, a hyphen, and the name. */

/** Some companies have numbers with four digits, filled up with zeros. */
const DIGITS = 4;

/** The company's number for the store: the part before the first hyphen. */
export function storeLabelToClientId(label: string, isPadded = false): string {
  const id = String(label).split('-')[0].trim();
  return isPadded ? id.padStart(DIGITS, '0') : id;
}

/** The first hyphen with spaces around it ends the number; names may have hyphens without spaces. */
export const storeNameOf = (label = ''): string => /^[^-]*? - (.+)$/.exec(label)?.[1] ?? label;
