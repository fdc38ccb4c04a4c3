/**
 * The routes to the outside service that learns what the phone's camera is to recognise. The service calls a set of products
 * a "target collection", a product a "target", and its long-running work a "generation".
 */
import type { Route } from './routes';

export interface TargetGeneration {
  /** "COMPLETED" or "FAILED" once the generation has ended. */
  status?: string;
  /** A list when pictures were added to a collection. */
  payload?: TargetPayload | TargetPayload[];
}

export interface TargetPayload {
  /** `percentage` runs from 0 to 1. */
  progress?: { percentage?: number };
  error?: { message?: string };
  result?: unknown;
  target?: { id: string; rating?: number };
  /** The address of the file that is made of a collection: `url` for pictures, `wtoUri` for objects. */
  url?: string;
  wtoUri?: string;
}

/** The address below which the backend passes on the calls listed in `CALLS`, and no others. */
export const AR_TARGETS = 'external/cloudrecognition/';

const CALLS = [
  ...['POST targetCollection', 'POST objectTargetCollection'],
  ...['PUT targetCollection/:tcId', 'PUT objectTargetCollection/:tcId'],
  ...['DELETE targetCollection/:tcId', 'DELETE objectTargetCollection/:tcId'],
  ...['POST targetCollection/:tcId/targets', 'POST objectTargetCollection/:tcId/target'],
  ...['PUT objectTargetCollection/:tcId/target/:targetId', 'GET objectTargetCollection/:tcId/target'],
  ...['DELETE targetCollection/:tcId/target/:targetId', 'DELETE objectTargetCollection/:tcId/target/:targetId'],
  ...['POST targetCollection/:tcId/generation/wtc', 'POST objectTargetCollection/:tcId/generation/wto'],
  ...['GET targetCollection/:tcId/generation/targets/:generationId'],
  ...['GET objectTargetCollection/:tcId/generation/targets/:generationId'],
] as const;
export type ArTargetCall = (typeof CALLS)[number];

export const arTargetRoutes = CALLS.map((name) => {
  const [method, path] = name.split(' ') as [Route['method'], string];
  return { name, route: { method, path: AR_TARGETS + path, access: 'session' } satisfies Route as Route<unknown, unknown> };
});
