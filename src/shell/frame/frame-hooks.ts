/** What features do at certain moments of a session. They name it in their `<feature>.feature.ts`; every member is optional. */
import type { UserRights } from '@core/session/user-rights';
import type { ProgressEmitter } from '@core/data/broker-options';
import type { UtilsService } from '../utils/utils.service';

export interface FrameHooks {
  /** Runs before any page reads records, for example to register the tenant's datasets. */
  prepare?(utils: UtilsService): Promise<unknown>;
  /** Runs once there is a network: joins the channels for live changes. */
  connect?(utils: UtilsService): unknown;
  /** Runs at the start and again with each renewed session, when nothing else is to do: brings onto the device what is new. */
  renew?(utils: UtilsService): unknown;
  /** Runs at the logout. */
  disconnect?(utils: UtilsService): unknown;
  /** Opens the work that was unfinished when the client was closed. Answers true when there was some. */
  reopen?(utils: UtilsService): Promise<boolean>;
  /** Shows a message once the pages are there. Answers true when it did; the walkthrough then waits for another start. */
  greet?(utils: UtilsService): Promise<boolean>;
  unsentWork?: UnsentWork;
}

/** Work done offline that a feature keeps itself. It is sent after all other records, which are small. */
export interface UnsentWork {
  /** Work with lower numbers is sent first. Work with many photos comes last, so that nothing waits for it. */
  position: number;
  /** The key of the text that is shown while this work is being sent. */
  message: string;
  isForUser(rights: UserRights): boolean;
  /** Work that the backend has refused waits for the user. It counts only with `withRefused`. */
  count(utils: UtilsService, withRefused: boolean): Promise<number>;
  send(utils: UtilsService, progress: ProgressEmitter): Promise<unknown>;
}
