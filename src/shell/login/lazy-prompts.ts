import { Injector, inject } from '@angular/core';
import type { LoginPrompts } from './login-prompts';

/** Few logins ask anything. */
export function lazyPrompts(): () => Promise<LoginPrompts> {
  const injector = inject(Injector);
  return async () => injector.get((await import('./login-prompts')).LoginPrompts);
}
