import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { LogService } from './services/log.service';
import { NetworkService } from './services/network.service';

/** Tells developers of calls that leave while there is no network; they go out all the same. */
export const httpRequestInterceptor: HttpInterceptorFn = (request, next) => {
  if (request.url && !request.url.startsWith('./') && inject(NetworkService).isOffline()) {
    inject(LogService).error('A call without network:', request.method, request.url.split('?')[0]);
  }
  return next(request);
};
