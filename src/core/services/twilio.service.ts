/*
 * Asks the backend for a video token with a new request per subscription, as nothing is kept here,
 * and unwraps the answer so that callers get the bare string.
 */
import { Injectable, inject } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { type Observable, map } from 'rxjs';
import { ConfigService } from './config.service';

/** Gets the token with which the user may join video calls. */
@Injectable({ providedIn: 'root' })
export class TwilioService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  getToken(): Observable<string> {
    const url = `${this.config.apiUrl}Twilio/getToken`;
    return this.rq.get<{ TwilioVideoToken: string }>({ url }).pipe(map(({ TwilioVideoToken }) => TwilioVideoToken));
  }
}
