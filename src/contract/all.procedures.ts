/** The tables of all procedures. Only the backend loads them: it checks by them what it is called with. */
import { accountProcedures } from './account.procedures';
import { activityProcedures } from './activity.procedures';
import { callProcedures } from './call.procedures';
import { campaignProcedures } from './campaign.procedures';
import { coreProcedures } from './core.procedures';
import { exportProcedures } from './export.procedures';
import { homeProcedures } from './home.procedures';
import { learningProcedures } from './learning.procedures';
import { liveProcedures } from './live.procedures';
import { missionProcedures } from './mission.procedures';
import { newsProcedures } from './news.procedures';
import { paymentProcedures } from './payment.procedures';
import { photoProcedures } from './photo.procedures';
import { realtimeProcedures } from './realtime.procedures';
import { salesProcedures } from './sales.procedures';
import { usageProcedures } from './usage.procedures';
import { viewProcedures } from './views.procedures';

/**
 * Merges the features' tables into one flat object, so a procedure is found by its bare name:
 * `callEnter` of `callProcedures` becomes `PROCEDURES.callEnter`, with nothing left to tell its
 * feature. Names must therefore be unique across all the tables. If two tables share a name, the
 * one spread later replaces the earlier entry, and TypeScript reports no error. A new table takes
 * part only once it is spread here.
 */
export const PROCEDURES = {
  ...accountProcedures,
  ...activityProcedures,
  ...callProcedures,
  ...campaignProcedures,
  ...coreProcedures,
  ...exportProcedures,
  ...homeProcedures,
  ...learningProcedures,
  ...liveProcedures,
  ...missionProcedures,
  ...newsProcedures,
  ...paymentProcedures,
  ...photoProcedures,
  ...realtimeProcedures,
  ...salesProcedures,
  ...usageProcedures,
  ...viewProcedures,
};
