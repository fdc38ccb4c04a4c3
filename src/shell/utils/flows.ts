/**
 * Flows are the screens and small tasks that features offer to each other: methods of classes that load with the first
 * call. A feature names them in its table and tells their types, so that `UtilsService` offers them to everybody:
 *
 *     const flows = flowsOf(() => import('./mission.flows').then((m) => m.MissionFlows), 'showMissionDetail');
 *     export const missionsFeature: Feature = { flows };
 *     declare module '@shell/utils/flows' {
 *       interface Flows extends FlowsIn<typeof flows> {}
 *     }
 */
import type { Type } from '@angular/core';

type Flow = (...args: never[]) => unknown;
type FlowNames<Class> = { [Name in keyof Class]: Class[Name] extends Flow ? Name : never }[keyof Class] & string;

/** For each flow, the function that loads its class. */
export type FlowLoaders = Record<string, () => Promise<Type<object>>>;

/** The flows of a table as callers see them: each of them answers a promise. */
export type FlowsIn<Loaders> = {
  [Name in keyof Loaders]: Loaders[Name] extends () => Promise<Type<infer Class>>
    ? Name extends keyof Class
      ? Class[Name] extends (...args: infer Args) => infer Answer
        ? (...args: Args) => Promise<Awaited<Answer>>
        : never
      : never
    : never;
};

/** All flows of the client. Each feature adds its own to this type. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Flows {}

export function flowsOf<Class extends object, Name extends FlowNames<Class>>(
  load: () => Promise<Type<Class>>,
  ...names: Name[]
): Record<Name, () => Promise<Type<Class>>> {
  return Object.fromEntries(names.map((name) => [name, load])) as Record<Name, () => Promise<Type<Class>>>;
}
