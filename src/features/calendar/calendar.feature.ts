/*
 * Describes the calendar to the shell: its flows, how to open a calendar event, and two pages.
 * Flow classes and page components sit behind import functions, so loading this module does not
 * load them.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./event.flows').then((m) => m.EventFlows),
    'onShowEventUpsert', 'publishEvent', 'showEvent', 'showEventAttendingList', 'remindGuests',
  ),
  ...flowsOf(() => import('./reminder.flows').then((m) => m.ReminderFlows), 'showReminderNotification'),
  ...flowsOf(() => import('./visit.flows').then((m) => m.VisitFlows), 'showVisitUpsert', 'showMissionPlan'),
};

/** The user's calendar: the events and missions of a day, and planning. */
export const calendarFeature: Feature = {
  flows,
  recordOpeners: {
    calendarevents: {
      open: (utils, event: { _id: string }) => utils.showEvent(event),
      // Only the id is known here, so showEvent gets an object without the event's other fields.
      openById: (utils, _id) => utils.showEvent({ _id }),
    },
  },
  pages: [
    { path: 'calendar', loadComponent: () => import('./calendar.page').then((m) => m.CalendarPageComponent) },
    { path: 'scheduler', loadComponent: () => import('./scheduler.page').then((m) => m.SchedulerPageComponent) },
  ],
};

/**
 * Merges the flows listed above into the shell's Flows type, with no effect at run time.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
