/** The outside service for selling: its catalogue, the baskets of calls, and orders. */
import { Injectable, inject } from '@angular/core';
import type { commerceRoutes } from '@contract/commerce';
import type { AnswerOf, BodyOf } from '@contract/routes';
import { RequestService, succeeded } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom, timeout } from 'rxjs';

/** Milliseconds after which a request without an answer fails, so that it can be sent again. */
const PATIENCE_MS = 15_000;

type Routes = typeof commerceRoutes;

@Injectable({ providedIn: 'root' })
export class VioletService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);

  async call<Name extends keyof Routes>(name: Name, body: BodyOf<Routes[Name]>): Promise<AnswerOf<Routes[Name]>> {
    const token = this.session.isExternal ? { token: this.session.token, isTempToken: true } : {};
    const url = `${this.config.externalUrl}api/violet/${name}`;
    const answer = this.rq.post<AnswerOf<Routes[Name]>>({ url, body, ...token });
    return succeeded(await firstValueFrom(answer.pipe(timeout(PATIENCE_MS))));
  }
}

interface Failure {
  status?: number;
  statusText?: { message?: string } | string;
  error?: { error?: { message?: string } };
}

/** The reason of a refusal; undefined when the service did not answer or had a failure, so that another try may succeed. */
export function refusalOf(failure: unknown): string | undefined {
  const { status, statusText, error } = (failure ?? {}) as Failure;
  if (!status || status >= 500) return undefined;
  return (typeof statusText === 'object' && statusText.message) || error?.error?.message || 'UNKNOWN_ERROR';
}
