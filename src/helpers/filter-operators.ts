/** The operators for filters of numbers and texts; those for dates are in `date-filters.ts`. */
export enum NumberFilterOperator {
  equal = 'equal',
  greaterThan = 'greaterThan',
  lessThan = 'lessThan',
  between = 'between',
}

export enum TextFilterOperator {
  is = 'is',
  isNot = 'isNot',
  contains = 'contains',
  doesNotContain = 'doesNotContain',
}
