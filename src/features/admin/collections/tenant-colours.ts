/** The default colours, for the form in which a company chooses its own. */
import { PALETTE } from '@design-system/foundation/theme/tokens';

type Company = Record<string, unknown>;

const field = (name: string): string => `${name.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase())}Color`;
const DEFAULTS = Object.entries(PALETTE).map(([name, colour]) => [
  name === 'text-color' ? 'textColorColor' : field(name),
  colour,
]);

/** A copy of the company with the default in the place of each colour that is missing. */
export function setDefaultTenantColors<T extends object>(company: T): T {
  const open = DEFAULTS.filter(([name]) => !(company as Company)[name]);
  return { ...company, ...Object.fromEntries(open) };
}

/** A copy of the company without colours that are the default anyway. */
export function clearDefaultTenantColors<T extends object>(company: T): T {
  const unchanged = DEFAULTS.filter(([name, colour]) => (company as Company)[name] === colour);
  return { ...company, ...Object.fromEntries(unchanged.map(([name]) => [name, null])) };
}
