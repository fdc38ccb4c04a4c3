/**
 * Shows the present content of an editor on another device. A record holds the content, and a channel tells that it has
 * changed. The other device finds both by the id in a QR code.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { newObjectId } from '@helpers/ids';
import { EMPTY, type Observable, catchError, concatMap, firstValueFrom, map, merge, startWith, take } from 'rxjs';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from './config.service';
import { LogService } from './log.service';
import { RealtimeService } from './realtime.service';

const COLLECTION = 'mirrordata';
const BETWEEN_WRITES = 1000;

interface MirrorRecord<State> extends EntityBase {
  channel?: string;
  value?: State;
}

export interface Mirror<State> {
  /** The address in the QR code. */
  readonly address: string;
  publish(state: State): void;
  end(): Promise<void>;
}

@Injectable({ providedIn: 'root' })
export class LiveMirror {
  private readonly broker = inject(BrokerService);
  private readonly realtime = inject(RealtimeService);
  private readonly log = inject(LogService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  /** `mode` is the kind of the editor, such as "formcreator". */
  start<State extends object>(mode: string, _tenantRef?: string): Mirror<State> {
    const _id = newObjectId();
    const channel = `${mode}_${_id}`;
    let newest: State | undefined;
    let writing: Promise<void> | undefined;
    let sending: Promise<unknown> | undefined;
    let hasEnded = false;
    let headers = this.rq.buildFetchHeaders();
    const write = async (): Promise<void> => {
      while (newest && !hasEnded) {
        const value = newest;
        newest = undefined;
        headers = this.rq.buildFetchHeaders();
        try {
          sending = firstValueFrom(this.broker.createOrReplace(COLLECTION, { _id, channel, value, _tenantRef }));
          await sending;
          this.realtime.publish(channel, true);
        } catch (error) {
          // The next change is written anyway.
          this.log.error('The other device does not see the last change.', error);
        }
        await new Promise((resolve) => setTimeout(resolve, BETWEEN_WRITES));
      }
      writing = undefined;
    };
    // Closing the page closes the editor, so its record is deleted. It uses the token of the start, as the user may have
    // signed out in another tab.
    const onHide = (): void => {
      const url = `${this.config.apiUrl}${COLLECTION}/${_id}`;
      this.rq.fetch(url, { method: 'DELETE', keepalive: true, noHeader: true, headers }).catch(() => undefined);
    };
    addEventListener('pagehide', onHide);
    return {
      address: `${location.origin}${location.pathname}?mode=${mode}&id=${_id}`,
      publish: (state) => {
        newest = state;
        writing ??= write();
      },
      end: async () => {
        hasEnded = true;
        removeEventListener('pagehide', onHide);
        await sending?.catch(() => undefined);
        await firstValueFrom(this.broker.delete(COLLECTION, _id));
      },
    };
  }

  /** The present state, and each later one; undefined when the editor was closed. */
  watch<State>(mode: string, id: string): Observable<State | undefined> {
    const channel = `${mode}_${id}`;
    // What was told while the device had no connection, for example because it was locked, never arrives.
    return merge(this.realtime.listen(channel), this.realtime.missed$).pipe(
      startWith(undefined),
      concatMap((_, index) =>
        this.broker.getById<MirrorRecord<State>>(COLLECTION, id, ['*']).pipe(
          take(1),
          catchError((error: unknown) => {
            if (!index) throw error;
            // The next change is read anyway.
            this.log.error('The last change of the other device is not seen here.', error);
            return EMPTY;
          }),
        ),
      ),
      // A code does not say which kind of editor has made the record, and not everybody may write records of each kind: so
      // another kind is ignored.
      map((record) => (record?.channel === channel ? record.value : undefined)),
    );
  }
}
