/**
 * Remote procedures: POST "api/businesslogic/<name>" with `{params}`, answered by `{data}`.
 * Each feature describes its own in a file beside this one and joins it to `Procedures`.
 */
import type { AccountProcedures } from './account.procedures';
import type { CoreProcedures } from './core.procedures';

export type Procedures = AccountProcedures & CoreProcedures;
export type ProcedureName = keyof Procedures;
export type ParamsOf<Name extends ProcedureName> = Procedures[Name] extends { params: infer P } ? P : never;
export type DataOf<Name extends ProcedureName> = Procedures[Name] extends { data: infer D } ? D : never;
