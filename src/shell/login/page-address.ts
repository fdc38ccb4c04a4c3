/** What the address of the page hands to the login. Parameters may stand before the "#" or behind it. */

/** Parameters that are used up once the login has read them. A token that stays would log in whoever gets the address. */
const USED_UP = ['token', 'accessToken', 'error'];
/** What the login does not hand on to the page that it opens. */
export const LOGIN_PARAMETERS = [...USED_UP, 'returnUrl'];

/** What stands before the "#" when the client starts; the router drops it with its first navigation. */
const opened = parametersOf(location.search);
if (location.hash.startsWith('#/login')) readLoginAddress();

export function addressParameter(name: string): string | undefined {
  return opened.get(name) || parametersOf(location.hash).get(name) || undefined;
}

/** Takes what is used up out of the address, and a token out of the route. */
export function forgetUsedParameters(): void {
  const path = location.hash.split('?')[0].replace(/^(#\/login)\/.*/, '$1');
  history.replaceState(history.state, '', location.pathname + remaining(opened) + path + remaining(parametersOf(location.hash)));
}

/** For when the page leaves and comes back to the bare login: the host page then goes on at the address that is kept. */
export function keepAddress(): void {
  sessionStorage.setItem('login.left', location.pathname + location.search + location.hash);
}

/** Before the page has a second entry in the history: what is used up must not stay in the first. */
function readLoginAddress(): void {
  const parameters = parametersOf(location.hash);
  const [, token] = /^#\/login\/([^?]+)/.exec(location.hash) ?? [];
  if (token) parameters.set('accessToken', token);
  for (const [name, value] of parameters) if (USED_UP.includes(name)) opened.set(name, value);
  history.replaceState(history.state, '', `${location.pathname}${location.search}#/login${remaining(parameters)}`);
}

function remaining(parameters: URLSearchParams): string {
  for (const name of USED_UP) parameters.delete(name);
  return parameters.size ? `?${parameters}` : '';
}

function parametersOf(text: string): URLSearchParams {
  return new URLSearchParams(text.split('?').slice(1).join('?'));
}
