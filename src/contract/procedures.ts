/**
 * Remote procedures: the client sends POST "api/businesslogic/<name>" with `{params}`, and the backend answers `{data}`.
 * Each subject describes its own in a `*.procedures.ts` beside this file, and `all.procedures.ts` brings them together. The
 * client takes only types from there: what the backend checks need not be loaded.
 */
import type { PROCEDURES } from './all.procedures';

export type Procedures = typeof PROCEDURES;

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
type TypesOf<Name extends ProcedureName> = NonNullable<Procedures[Name]['types']>;
export type ParamsOf<Name extends ProcedureName> = TypesOf<Name>['params'];
export type DataOf<Name extends ProcedureName> = TypesOf<Name>['data'];
