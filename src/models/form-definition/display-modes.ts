/** How the ways to show the records of a dataset are called and drawn where authors choose among them. */
export const DISPLAY_MODES = {
  'card-list': { title: 'ZUVEXALIST', icon: 'list-view' },
  'card-feed': { title: 'ZUVEXAFEED', icon: 'feed' },
  'card-grid': { title: 'ZUVEXAGRID', icon: 'table' },
  'card-map': { title: 'ZUVEXAMAP', icon: 'map' },
  kanban: { title: 'KANBAN', icon: 'dashboards' },
  calendar: { title: 'CALENDAR', icon: 'calendar' },
};
