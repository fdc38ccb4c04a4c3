import { HttpEventType, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { ConfigService } from './services/config.service';
import { LogService } from './services/log.service';
import { NetworkService } from './services/network.service';

/**
 * Lets the client notice whether the backend answers. Requests that are sent without a network are logged, for developers;
 * they still go out.
 */
export const httpRequestInterceptor: HttpInterceptorFn = (request, next) => {
  const { url, method } = request;
  if (!url || url.startsWith('./')) return next(request);
  const network = inject(NetworkService);
  if (network.isOffline()) inject(LogService).error('A call without network:', method, url.split('?')[0]);
  if (!inject(ConfigService).isOwnAddress(url)) return next(request);
  return network.follow(next(request), ({ type }) => type !== HttpEventType.Sent);
};
