import { Injector, inject } from '@angular/core';
import type { LoginPrompts } from './login-prompts';

/** Loads the code for questions of the login when it is needed, as most logins ask none. */
export function lazyPrompts(): () => Promise<LoginPrompts> {
  const injector = inject(Injector);
  return async () => injector.get((await import('./login-prompts')).LoginPrompts);
}
