import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { LogService } from './services/log.service';
import { NetworkService } from './services/network.service';

/** Logs requests that are sent without a network, for developers; the requests still go out. */
export const httpRequestInterceptor: HttpInterceptorFn = (request, next) => {
  if (request.url && !request.url.startsWith('./') && inject(NetworkService).isOffline()) {
    inject(LogService).error('A call without network:', request.method, request.url.split('?')[0]);
  }
  return next(request);
};
