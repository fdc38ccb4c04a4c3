/*
 * Mounts the root element with `fetch` replaced, so that no text file is really loaded, and checks
 * what becomes of the texts on success and on failure. Texts are shared by the whole module, so
 * the second test sets its own first and expects them unchanged.
 */
import { mount, unmountAll } from '@design-system/testing/mount';
import { html } from 'lit';
import { setTranslations, translateKey } from '@helpers/texts';
import type { ZuxApp } from './zux-app';
import './zux-app';

describe('zux-app', () => {
  const fetchFile = globalThis.fetch;
  afterEach(() => {
    globalThis.fetch = fetchFile;
    unmountAll();
  });
  const answer = (respond: (url: string) => Response) => {
    globalThis.fetch = (url) => Promise.resolve(respond(String(url)));
  };

  it('shows its content once the texts of its language are there', async () => {
    // The answer holds its own address as the text, so the translation shows which file was asked
    // for.
    answer((url) => Response.json({ HELLO: url }));
    await mount(html`
      <zux-app language="fr"></zux-app>
    `);
    expect(translateKey('HELLO')).toBe('./assets/i18n/fr.json');
  });

  it('keeps the earlier texts when those of a language are missing, and shows its content all the same', async () => {
    setTranslations({ HELLO: 'Hello' });
    answer(() => new Response('', { status: 404 }));
    const reported: unknown[] = [];
    const listen = (event: ErrorEvent) => {
      event.preventDefault();
      reported.push(event.message);
    };
    addEventListener('error', listen);
    const app = await mount<ZuxApp>(html`
      <zux-app language="xx"></zux-app>
    `);
    removeEventListener('error', listen);
    expect(app.classList.contains('hydrated')).toBe(true);
    expect([translateKey('HELLO'), reported]).toEqual(['Hello', ['Uncaught Error: HTTP error 404']]);
    // Called directly, the method passes the failure on to its caller.
    await expect(app.onLanguageChange()).rejects.toThrow('HTTP error 404');
  });
});
