import { mount, unmountAll } from '@design-system/testing/mount';
import { html } from 'lit';
import './zux-login';
import type { ZuxLogin } from './zux-login';

describe('zux-login', () => {
  const logins: unknown[] = [];
  const start = async (options: Partial<ZuxLogin> = {}): Promise<ZuxLogin> => {
    logins.length = 0;
    const login = await mount<ZuxLogin>(
      html`
        <zux-login @doLogin=${(event: CustomEvent) => logins.push(event.detail)}></zux-login>
      `,
      'web',
    );
    Object.assign(login, options);
    await login.updateComplete;
    return login;
  };
  /** Fills in the form without an event, as password managers do. */
  const fillIn = async (login: ZuxLogin, name: string, value: string): Promise<void> => {
    await login.updateComplete;
    login.renderRoot.querySelector<HTMLInputElement>(`[name=${name}]`)!.value = value;
  };
  const submit = (login: ZuxLogin): void => login.renderRoot.querySelector('form')!.requestSubmit();
  const press = (login: ZuxLogin, type: string): boolean =>
    login.renderRoot.querySelector('.powered-by')!.dispatchEvent(new MouseEvent(type));

  afterEach(() => {
    vi.useRealTimers();
    unmountAll();
  });

  it('tells who wants to log in, and nothing while something is missing', async () => {
    const login = await start();
    await fillIn(login, 'username', ' ann ');
    submit(login);
    expect(logins).toEqual([]);
    await login.updateComplete;
    expect(login.renderRoot.querySelector('.missing input')).toHaveProperty('name', 'password');
    await fillIn(login, 'password', ' secret ');
    submit(login);
    expect(logins).toEqual([{ username: 'ann', password: ' secret ', hiddenSsoLogin: false }]);
    expect(await login.getPassword()).toBe(' secret ');
  });

  it('asks for the sign-on of the company where that is the only way', async () => {
    const login = await start({ ssoOnly: true });
    expect(login.renderRoot.querySelector('input')).toBeNull();
    submit(login);
    expect(logins).toEqual([null]);
  });

  it('gives the hidden form to a long press that stays in its place', async () => {
    const login = await start({ ssoOnly: true });
    vi.useFakeTimers();
    press(login, 'mousedown');
    press(login, 'mouseleave');
    vi.advanceTimersByTime(3100);
    await login.updateComplete;
    expect(login.renderRoot.querySelector('input')).toBeNull();

    press(login, 'mousedown');
    vi.advanceTimersByTime(3100);
    vi.useRealTimers();
    await login.updateComplete;
    await fillIn(login, 'username', 'ann');
    await fillIn(login, 'password', 'secret');
    submit(login);
    expect(logins).toEqual([{ username: 'ann', password: 'secret', hiddenSsoLogin: true }]);
  });

  it('shows nothing while somebody is signed in by a token', async () => {
    const login = await start({ ssoOnly: true, hasToken: true });
    expect(login.renderRoot.textContent?.trim()).toBe('');
  });
});
