/*
 * Posts the parameters to `businesslogic/<name>` and hands back the unwrapped answer. A table of
 * rules, looked up by name, decides whether the body and the answer travel bare or in an envelope.
 */
import { Injectable, inject } from '@angular/core';
import { type DataOf, PROCEDURE_RULES, type ParamsOf, type ProcedureName } from '@contract/procedures';
import { type Observable, map } from 'rxjs';
import { type NotFound, RequestService, succeeded } from './request.service';

/** Calls what the backend does by name: `procedures.call('missionBook', { id })`. It fails also when something was not found. */
@Injectable({ providedIn: 'root' })
export class ProceduresService {
  private readonly rq = inject(RequestService);

  call<Name extends ProcedureName>(name: Name, params: ParamsOf<Name>): Observable<DataOf<Name>> {
    // A procedure without a rule uses both envelopes: `{ params }` goes out, `{ data }` comes
    // back.
    const { bareBody, bareAnswer } = PROCEDURE_RULES[name] ?? {};
    return this.rq
      .post<{ data: DataOf<Name> } | NotFound>({
        url: `businesslogic/${name}`,
        partialUrl: true,
        body: bareBody ? params : { params },
      })
      .pipe(
        map((answer) => {
          // Runs before `data` is read, since the answer may be a `NotFound` instead.
          const found = succeeded<{ data: DataOf<Name> }>(answer);
          return bareAnswer ? (found as DataOf<Name>) : found.data;
        }),
      );
  }
}
