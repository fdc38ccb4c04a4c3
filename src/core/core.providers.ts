/** What the whole client needs from Angular, in one place for `main.ts`. The services provide themselves. */
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { type EnvironmentProviders, type Provider, makeEnvironmentProviders } from '@angular/core';
import { httpRequestInterceptor } from './http-request.interceptor';

export const provideCore = (providers: (Provider | EnvironmentProviders)[] = []): EnvironmentProviders =>
  makeEnvironmentProviders([provideHttpClient(withInterceptors([httpRequestInterceptor])), ...providers]);
