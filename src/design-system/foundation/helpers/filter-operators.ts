/** What filters of numbers and texts may ask for; those of dates stand in `date-filters.ts`. */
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
