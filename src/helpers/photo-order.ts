/** The latest photos first. Those of one answer are of the same moment, and stand in the order in which somebody has put them. */
export const latestPhotos = (date = '_ect') => [
  { colId: date, sort: 'desc' },
  { colId: 'name', sort: 'asc' },
  { colId: 'multiIndex', sort: 'asc' },
];
