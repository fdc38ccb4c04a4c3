/** The addresses of the analyses that the outside service for figures has for every company. Anybody may put them on a dashboard. */
export const OUTSIDE_VIEW_PATHS = {
  campaigns: 'Missionreport/missions',
  requests: 'Request/RequestDashboard',
  todos: 'Tasksv2/ActionPlanDashboard',
  tasks: 'Tasksv2/TaskDashboard',
  polls: 'EEPolls/PollsAnalysis',
  engagement: 'employee_engagement/EmployeeEngagement',
} as const;
