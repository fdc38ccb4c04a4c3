const ICONS: Partial<Record<string, string>> = {
  feeds: 'feed',
  feedscomments: 'feed',
  mission: 'mission',
  missions: 'mission',
  missiondescriptions: 'mission',
  campaigns: 'campaign',
  question: 'question',
  questions: 'question',
  wiki: 'wiki',
  wikis: 'wiki',
  channel: 'chat',
  channels: 'chat',
  chats: 'chat',
  battles: 'battle',
  courses: 'courses',
  plans: 'courses',
  lessons: 'courses',
  courseeditor: 'courses',
  calendarevents: 'calendar',
  memo: 'task',
  memos: 'task',
  photos: 'photo',
  kanban: 'dashboards',
  waitlist: 'virtual-queuing',
  broadcast: 'broadcast',
};

/** The icon of a notification that names none, chosen by the type of the record that it is about. */
export function notificationIcon(entityType = ''): string {
  const type = entityType.toLowerCase();
  return (Object.hasOwn(ICONS, type) && ICONS[type]) || 'activity';
}
