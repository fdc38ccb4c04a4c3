import { designSystemPipes } from './format';
import { translateStoredText } from './text';
import { translateKey } from './texts';

/** How many products an order holds, and what they cost; of a single product its name. */
export function basketText(basket: unknown): string {
  if (typeof basket !== 'object' || basket === null) return String(basket ?? '');
  const { total: _total, price, title, ...products } = basket as Record<string, unknown>;
  if (typeof title === 'string') return translateStoredText(title);
  const count = Object.values(products).reduce<number>((sum, each) => sum + (typeof each === 'number' ? each : 0), 0);
  const text = `${count} ${translateKey(count > 1 ? 'PRODUCTS' : 'PRODUCT')}`;
  return price ? `${text} - ${designSystemPipes.currency.transform(price as number)}` : text;
}
