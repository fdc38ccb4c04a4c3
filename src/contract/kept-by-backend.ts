/** Collections whose records only the backend creates: the client has no button to add one. */
export const KEPT_BY_BACKEND: readonly string[] = [
  ...[
    'activity',
    'algorithmResults',
    'battledescriptions',
    'courses',
    'emailEvents',
    'emailSuppressionList',
    'internalIssues',
    'lessondatas',
  ],
  ...[
    'lessons',
    'notifications',
    'operation',
    'plans_recommendations',
    'productbatchdailydata',
    'publicAPITokens',
    'salesaihistory',
    'salesairecommandation',
  ],
  ...['salesairecommandationstopsku', 'salesairecommandationstopstore', 'samlResponse', 'userPasswordChange', 'violet'],
  ...['waitlistZuvexaCustomers', 'waitlistZuvexaVisits'],
];
