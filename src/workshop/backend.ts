/** Requests to the local backend from pages of the workshop. A sign-in holds for all pages in the same browser tab. */
import { html, nothing } from 'lit';
import { type LoginAnswer, type SessionAnswer, routes } from '@contract/routes';

const TOKEN = 'workshop.token';

export type Session = SessionAnswer['data'];

export const currentToken = (): string => sessionStorage.getItem(TOKEN) ?? '';

export async function call<Answer>(method: string, path: string, body?: unknown): Promise<Answer> {
  const token = currentToken();
  const answer = await fetch(`/${path}`, {
    method,
    headers: {
      ...(token && { Authorization: `Bearer ${token}` }),
      ...(body !== undefined && { 'Content-Type': 'application/json' }),
    },
    body: body === undefined ? null : JSON.stringify(body),
  });
  const content = await answer.json().catch(() => null);
  if (!answer.ok) throw new Error(content?.error?.message ?? `The backend answers ${answer.status}. Is it running?`);
  return content;
}

/** The session of the signed-in user, or null. */
export async function loadSession(): Promise<Session | null> {
  if (!currentToken()) return null;
  try {
    return (await call<SessionAnswer>('GET', routes.session.path)).data;
  } catch {
    sessionStorage.removeItem(TOKEN);
    return null;
  }
}

/** A form that asks for an account. `done` gets the new session, or the reason why there is none. */
export function signInForm(title: string, problem: string, done: (session: Session | null, problem: string) => unknown) {
  const signIn = async (event: SubmitEvent): Promise<void> => {
    event.preventDefault();
    const { username, password } = Object.fromEntries(new FormData(event.target as HTMLFormElement));
    try {
      const { token } = await call<LoginAnswer>('POST', routes.login.path, { username, password });
      sessionStorage.setItem(TOKEN, token);
      done(await loadSession(), '');
    } catch (error) {
      done(null, String((error as Error).message));
    }
  };
  return html`
    <form class="sign-in" @submit=${signIn}>
      <h1>${title}</h1>
      <p>Sign in to the local backend with one of the accounts that it names when it starts.</p>
      <label>
        User name
        <input name="username" required value="admin@marigold.example" />
      </label>
      <label>
        Password
        <input name="password" type="password" required value="marigold-demo" />
      </label>
      ${
        problem
          ? html`
              <p role="alert">${problem}</p>
            `
          : nothing
      }
      <button>Sign in</button>
    </form>
  `;
}
