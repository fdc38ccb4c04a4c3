/** What features do at the turning points of a session, as rows of their `<feature>.feature.ts`. Each of them may be missing. */
import type { UserRights } from '@core/session/user-rights';
import type { ProgressEmitter } from '@core/data/broker-options';
import type { UtilsService } from '../utils/utils.service';

export interface FrameHooks {
  /** Before any page reads its records, for example to make the tenant's own models known. */
  prepare?(utils: UtilsService): Promise<unknown>;
  /** Once online: joins what tells news at once. */
  connect?(utils: UtilsService): unknown;
  /** At the logout. */
  disconnect?(utils: UtilsService): unknown;
  /** Opens again what the user was busy with when the client stopped. True when there was something. */
  reopen?(utils: UtilsService): Promise<boolean>;
  /** A word to the user when the pages stand. True when it was said; the walkthrough then waits for another start. */
  greet?(utils: UtilsService): Promise<boolean>;
  unsentWork?: UnsentWork;
}

/** What a feature itself keeps of the work done offline. It is sent before the records. */
export interface UnsentWork {
  /** Lower numbers go first. */
  position: number;
  /** The key of what the user reads meanwhile. */
  message: string;
  isForUser(rights: UserRights): boolean;
  count(utils: UtilsService): Promise<number>;
  send(utils: UtilsService, progress: ProgressEmitter): Promise<unknown>;
}
