/** What the stores have sold day by day, and the rules that an analysis of it recommends. */
import { SALES_CLASSES, type SalesClass, type SalesRule } from '@contract/sales';
import type { Seed, SeedContext } from '../backend';
import { Dice } from './dice';
import { productsOf } from './products';
import { organisationOf, type Store } from './organisation';
import { daysFrom } from './times';

const DAYS = 91;
const MONTH = 30;
const [STORES, PRODUCTS, RULES, PUBLISHED] = [60, 45, 380, 20];
/** How many products form a group: customers who buy one of them also buy the others. */
const TOGETHER = 5;
/** How much is sold on each day, from Sunday to Saturday. */
const WEEK = [0.5, 0.8, 0.9, 1, 1.1, 1.3, 1.4];
/** Sales of each class, compared with the stores where the product sells best. */
const SHARES = [0.02, 0.2, 0.55, 1];
/** How much the customers of a store like a group of products, from nothing (0) to much (3). */
const TASTES = [3, 3, 3, 2, 2, 1, 0];

interface Product {
  title: string;
  price: number;
  /** The pieces a day where the product sells best. */
  most: number;
  group: number;
  /** By how many classes it sells worse than the others of its group. */
  behind: number;
}

interface Sales {
  level: number;
  /** The store sells less of the product than similar stores. */
  isShort: boolean;
  quantities: number[];
}

/** The store as the analysis names it, with the company's own number first. */
const labelOf = ({ edition }: SeedContext['tenant'], { number, title }: Store): string =>
  `${edition === 'tolvarin' ? 'MS' : 'QL'}${101 + number} - ${title}`;

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  const stores = organisationOf(context).stores.slice(0, STORES);
  const products = soldOf(context);
  const likes = stores.map(({ _id }) => {
    const dice = new Dice(`${_id}/likes`);
    return Array.from({ length: PRODUCTS / TOGETHER }, () => dice.pick(TASTES));
  });
  const sales = products.map((product) =>
    stores.map((store, at) => salesOf(product, likes[at]![product.group]!, new Dice(`${store._id}/${product.title}`), today)),
  );
  const rules = rulesOf(
    products,
    stores.map((store) => labelOf(tenant, store)),
    likes,
    sales,
  );
  return {
    salesaihistory: products.map(({ title, price }, at) => ({
      _id: id('sold', at),
      sku: title,
      price,
      firstDay: daysFrom(today, -DAYS, 0),
      stores: stores.map((store, place) => ({ label: labelOf(tenant, store), quantities: sales[at]![place]!.quantities })),
    })),
    salesairecommandation: rules.map((rule) => ({ _id: id('sales rule', rule.id), ...rule })),
  };
};

/** Some of all the tenant's products, spread over all kinds. */
function soldOf({ tenant }: SeedContext): Product[] {
  const all = productsOf(tenant);
  return Array.from({ length: PRODUCTS }, (_, at) => {
    const [title, , , price] = all[Math.floor((at * all.length) / PRODUCTS)]!.good;
    const dice = new Dice(`${title}/sold`);
    // The more a product costs, the fewer are sold.
    const most = Math.min(4, dice.between(14, 48) / price);
    return { title, price, most, group: Math.floor(at / TOGETHER), behind: at % 3 === 1 ? 1 : 0 };
  });
}

function salesOf({ most, behind }: Product, taste: number, dice: Dice, today: Date): Sales {
  const usual = Math.max(0, taste - behind);
  const isShort = dice.roll() < 0.32 && usual >= 2;
  const level = isShort ? (dice.roll() < 0.5 ? 0 : 1) : usual;
  const pace = most * SHARES[level]! * dice.between(0.8, 1.2);
  const quantities = Array.from({ length: DAYS }, (_, day) => {
    const wanted = pace * WEEK[daysFrom(today, day - DAYS).getDay()]! * dice.between(0.5, 1.5);
    return Math.floor(wanted) + (dice.roll() < wanted % 1 ? 1 : 0);
  });
  return { level, isShort, quantities };
}

const total = (quantities: readonly number[]): number => quantities.reduce((sum, quantity) => sum + quantity, 0);
const average = (values: readonly number[]): number => (values.length ? total(values) / values.length : 0);
const classOf = (level: number): SalesClass => SALES_CLASSES[level]!;
const histogramOf = (levels: readonly number[]): Partial<Record<SalesClass, number>> =>
  Object.fromEntries(SALES_CLASSES.map((name, level) => [name, levels.filter((each) => each === level).length]));

function rulesOf(products: Product[], labels: string[], likes: number[][], sales: Sales[][]): SalesRule[] {
  const found = products.flatMap(({ title, price, group, behind }, at) =>
    labels.flatMap((label, store): Omit<SalesRule, 'id' | 'active' | 'published'>[] => {
      const own = sales[at]![store]!;
      if (!own.isShort) return [];
      const taste = likes[store]![group]!;
      const alike = labels.flatMap((_, other) => (likes[other]![group] === taste ? other : []));
      const pattern = alike.filter((other) => !sales[at]![other]!.isShort);
      const others = products.flatMap((product, other) =>
        product.group === group && other !== at && !sales[other]![store]!.isShort ? other : [],
      );
      if (pattern.length < 4 || !others.length) return [];
      const usual = average(pattern.map((other) => total(sales[at]![other]!.quantities)));
      const quantity = Math.round(((usual - total(own.quantities)) * MONTH) / DAYS);
      return [
        {
          underperforming_store: label,
          underperforming_sku: title,
          underperforming_quantity: classOf(own.level),
          score_global: Math.round(quantity * price * (pattern.length / alike.length)) / 100,
          number_of_stores_in_pattern: pattern.length,
          number_of_underperforming_stores: alike.length - pattern.length,
          potential_revenue_increase: Math.round(quantity * price),
          potential_quantity_increase: quantity,
          stores_in_pattern_without_underperforming_stores: pattern.map((other) => labels[other]!),
          underperforming_sku_histogram_global: histogramOf(sales[at]!.map(({ level }) => level)),
          underperforming_sku_histogram_in_cluster: histogramOf(alike.map((other) => sales[at]![other]!.level)),
          underperforming_stores_sales_quantities: [at, ...others].map((other) => ({
            sku: products[other]!.title,
            quantity: total(sales[other]![store]!.quantities),
          })),
          pattern_without_underperforming_stores_sales_quantities: [...others.slice(0, 2), at].map((other) => ({
            sku: products[other]!.title,
            quantity: classOf(Math.max(0, taste - (other === at ? behind : products[other]!.behind))),
          })),
        },
      ];
    }),
  );
  return found
    .sort((one, other) => other.potential_revenue_increase - one.potential_revenue_increase)
    .slice(0, RULES)
    .map((rule, at) => ({ id: at + 1, active: at % 3 !== 2, published: at % 18 === 3 && at < 18 * PUBLISHED, ...rule }));
}
