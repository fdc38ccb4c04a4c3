/**
 * Remote procedures: the client sends POST "api/businesslogic/<name>" with `{params}`, and the backend answers `{data}`.
 * Each feature describes its own procedures in a file beside this one and adds them to `Procedures`.
 */
import type { AccountProcedures } from './account.procedures';
import type { ActivityProcedures } from './activity.procedures';
import type { CallProcedures } from './call.procedures';
import type { CampaignProcedures } from './campaign.procedures';
import type { CoreProcedures } from './core.procedures';
import type { ExportProcedures } from './export.procedures';
import type { HomeProcedures } from './home.procedures';
import type { LearningProcedures } from './learning.procedures';
import type { LiveProcedures } from './live.procedures';
import type { MissionProcedures } from './mission.procedures';
import type { NewsProcedures } from './news.procedures';
import type { PaymentProcedures } from './payment.procedures';
import type { PhotoProcedures } from './photo.procedures';
import type { RealtimeProcedures } from './realtime';
import type { SalesProcedures } from './sales.procedures';
import type { UsageProcedures } from './usage.procedures';
import type { ViewProcedures } from './views.procedures';

export type Procedures = AccountProcedures &
  ActivityProcedures &
  CallProcedures &
  CampaignProcedures &
  CoreProcedures &
  ExportProcedures &
  HomeProcedures &
  LearningProcedures &
  LiveProcedures &
  MissionProcedures &
  NewsProcedures &
  PaymentProcedures &
  PhotoProcedures &
  RealtimeProcedures &
  SalesProcedures &
  UsageProcedures &
  ViewProcedures;

/** In what a procedure differs from the others. */
export interface ProcedureRules {
  /** The body holds the parameters directly, without `params`. */
  bareBody?: true;
  /** The answer is the value itself, without `data` around it. */
  bareAnswer?: true;
  /** Bearers of public links may call it too. */
  external?: true;
}

export const PROCEDURE_RULES: Partial<Record<ProcedureName, ProcedureRules>> = {
  aggregateQuery: { external: true },
  aggregateQueries: { bareBody: true, external: true },
  getTexts: { external: true },
  /** What the caller may read is decided for each channel. */
  realtimeHistory: { external: true },
  /** Customers without an account join the call with which a store rings them. */
  callEnter: { external: true },
  textSearch: { bareBody: true, bareAnswer: true },
  /** Finishes a mission for people with a link to fill it in. */
  missionFinish: { external: true },
  getMissionsUIFields: { bareBody: true, bareAnswer: true, external: true },
  translate: { bareBody: true, bareAnswer: true },
  extractAndTransformScormRuntimeInteractions: { bareBody: true, bareAnswer: true },
  getCampaignScore: { bareBody: true, bareAnswer: true },
  sendNotification: { bareBody: true, bareAnswer: true },
  sendMissionReminders: { bareBody: true, bareAnswer: true },
  masspay: { bareBody: true, bareAnswer: true },
  verifyPaypalEmail: { bareBody: true, bareAnswer: true },
  stripeCharge: { bareBody: true, bareAnswer: true },
};

export type ProcedureName = keyof Procedures;
export type ParamsOf<Name extends ProcedureName> = Procedures[Name] extends { params: infer P } ? P : never;
export type DataOf<Name extends ProcedureName> = Procedures[Name] extends { data: infer D } ? D : never;
