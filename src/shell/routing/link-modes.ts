/** Types of records that links can name. */
export const COURSE_MODES = ['course', 'plan'];
export const LINK_MODES = [
  ...COURSE_MODES,
  ...['mission', 'location', 'wiki', 'question', 'chat', 'feed', 'campaign', 'missiondescription', 'liveshopping'],
];
