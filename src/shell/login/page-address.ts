/** Parameters for the login in the address of the page. They may stand before the "#" or after it. */

/**
 * Parameters that are removed from the address once they have been read. Otherwise people who get the address would be
 * signed in by its token.
 */
const USED_UP = ['token', 'accessToken', 'error'];
/** Parameters that are not passed on to the page after the login. */
export const LOGIN_PARAMETERS = [...USED_UP, 'returnUrl'];

/** The parameters before the "#". They are read at the start, as the first navigation removes them. */
const opened = parametersOf(location.search);
if (location.hash.startsWith('#/login')) readLoginAddress();

export function addressParameter(name: string): string | undefined {
  return opened.get(name) || parametersOf(location.hash).get(name) || undefined;
}

/** Removes these parameters from the address, and a token from the path. */
export function forgetUsedParameters(): void {
  const path = location.hash.split('?')[0].replace(/^(#\/login)\/.*/, '$1');
  history.replaceState(history.state, '', location.pathname + remaining(opened) + path + remaining(parametersOf(location.hash)));
}

/**
 * Notes the address before the page leaves for the company's sign-on. The page that embeds the client continues with it
 * afterwards.
 */
export function keepAddress(): void {
  sessionStorage.setItem('login.left', location.pathname + location.search + location.hash);
}

/** Reads the parameters and removes them before another entry joins the history, as they would stay in the first one. */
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
