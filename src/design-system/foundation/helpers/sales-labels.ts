/** An analysis of sales names stores by a label: the company's own number, a hyphen, and the name. */

/** For companies whose numbers have four digits. */
const DIGITS = 4;

/** The number before the first hyphen, by which the company knows the store. */
export function storeLabelToClientId(label: string, isPadded = false): string {
  const id = String(label).split('-')[0].trim();
  return isPadded ? id.padStart(DIGITS, '0') : id;
}

/** Names may have hyphens, too: those have no spaces around them. */
export const storeNameOf = (label = ''): string => /^[^-]*? - (.+)$/.exec(label)?.[1] ?? label;
