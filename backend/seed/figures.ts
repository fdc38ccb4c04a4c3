/** What the company measures in each store: the sales of each day, and two more figures each week. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { brandOf } from './brands';
import { Dice } from './dice';
import { organisationOf, type Store } from './organisation';
import { daysFrom } from './times';

const DAYS = 400;
/** Sales have a figure for each of the last `DAILY` days, the others one a week within the last `WEEKLY`. Older figures are rarer. */
const [DAILY, WEEKLY] = [35, 63];
/** Only the first stores report figures, even when a larger demo has more. */
const REPORTING = 60;

interface Figure {
  category: string;
  title: string;
  icon: string;
  /** Missing for amounts, which have the sign of the company's currency. */
  extraSymbol?: string;
  /** The range in which the figures of the stores lie. */
  from: number;
  until: number;
  isDaily?: boolean;
}

/** Sales are given in per cent of the plan. */
export const FIGURES: Figure[] = [
  { category: 'sales', title: 'SALES', icon: 'chart', extraSymbol: '%', from: 88, until: 116, isDaily: true },
  { category: 'conversion', title: 'CONVERSIONRATE', icon: 'group', extraSymbol: '%', from: 18, until: 34 },
  { category: 'basket', title: 'AVERAGEBASKET', icon: 'shopping-basket', from: 19, until: 42 },
];

/** Two stores lose ground: both their sales and their audits say so. */
export const isWeak = ({ number }: Pick<Store, 'number'>): boolean => number === 4 || number === 17;

/** The figures of a store for yesterday, and their change within a week, in per cent. */
function figuresOf(store: Store) {
  const dice = new Dice(`${store._id}/figures`);
  const latest = FIGURES.map(({ category, from, until }) => {
    const [value, variation] = [Math.round(dice.between(from, until)), Math.round(dice.between(-4, 12))];
    const shown = isWeak(store) ? { value: Math.round(0.9 * from), variation: -9 } : { value, variation };
    return [category, shown] as const;
  });
  return Object.fromEntries(latest);
}

/**
 * By how much sales differ from Sunday to Saturday, and from January to December: people buy at the end of the week, and before Christmas.
 */
const WEEK = [-9, -5, -3, 0, 2, 6, 9];
const YEAR = [-6, -5, -2, 0, 2, 1, -2, -7, 0, 2, 5, 12];

function historyOf({ id, today }: SeedContext, store: Store, readers: EntityBase['_acl']): EntityBase[] {
  const latest = figuresOf(store);
  return FIGURES.flatMap(({ category, title, from, until, isDaily }) => {
    const { value, variation } = latest[category]!;
    const dice = new Dice(`${store._id}/${category}`);
    const swing = (until - from) / 28;
    const moments = Array.from({ length: DAYS }, (_, at) => at + 1).filter((days) =>
      days <= DAILY && isDaily ? true : days % (isDaily || days <= WEEKLY ? 7 : 28) === 1,
    );
    return moments.map((days) => {
      const isOfDay = isDaily && days <= DAILY;
      const date = daysFrom(today, -days, 0);
      const season = YEAR[date.getMonth()]! - YEAR[today.getMonth()]! + (isOfDay ? WEEK[date.getDay()]! : 0);
      const trend = (variation * days) / DAYS;
      const known = { 1: value, 8: value / (1 + variation / 100) }[days];
      return {
        _id: id(category, store.number, days),
        title,
        category,
        locationRef: store._id,
        reporting_date: date,
        value_frequency: isOfDay ? 'daily' : 'weekly',
        value: Math.round(10 * (known ?? value + swing * (season - trend + dice.between(-2, 2)))) / 10,
        _acl: readers,
        _ect: date,
      };
    });
  });
}

export const seed: Seed = (context) => {
  const { stores, officeGroupId, companyGroupId } = organisationOf(context);
  const readers = { groups: { r: [companyGroupId], w: [] }, creator: null };
  return {
    hierarchy: stores.map((store) => ({
      _id: context.id('hierarchy', store.number),
      locationRef: store._id,
      _acl: readers,
      level1: brandOf(context.tenant.edition).country,
      level2: store.region,
      level3: store.town,
    })),
    salesdata: stores
      .slice(0, REPORTING)
      .flatMap((store) => historyOf(context, store, { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: null })),
  };
};
