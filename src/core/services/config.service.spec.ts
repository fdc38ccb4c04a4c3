/*
 * Checks what follows from the choice of a server: the servers on offer, the derived addresses and
 * the end of a session. Each test starts from the production server and goes back to it, because
 * the choice is also written to local storage, which outlasts the service.
 */
import { TestBed } from '@angular/core/testing';
import { settings } from '@core/platform/settings';
import { SessionService } from '@core/session/session.service';
import { ConfigService } from './config.service';

const { SANDBOX_URL, PROD_URL, TESTPEN_URL, DEMO_URL } = settings.servers;
/**
 * The order matters, as `toEqual` compares lists position by position.
 */
const LISTED = ['custom', 'prod', 'sandbox', 'demo', 'dev', 'e2e'];

describe('ConfigService', () => {
  let config: ConfigService;
  // Asks anew at each call, so it shows the offer after the latest `setServer`.
  const offered = (): string[] => config.getCurrentConfig().items.map(({ _id }) => _id);

  beforeEach(() => {
    config = TestBed.inject(ConfigService);
    config.setServer(PROD_URL);
  });
  afterEach(() => config.setServer(PROD_URL));

  it('offers the servers that fit the place and the choice, the free address first', () => {
    // Specs run on "localhost", where the developers' servers are offered as well.
    expect(offered()).toEqual([...LISTED, 'localhost', 'testpen']);
    expect(config.getCurrentConfig().initialSelection.title).toBe('Production');
    // Once the sandbox is chosen, only it and the free address remain on offer.
    config.setServer(SANDBOX_URL);
    expect([offered(), config.isSandbox]).toEqual([['custom', 'sandbox'], true]);
    config.setServer(TESTPEN_URL);
    expect([offered(), config.isTestpen]).toEqual([['custom', 'testpen'], true]);
    config.setServer(DEMO_URL);
    expect([config.isDemo, config.isProduction, config.serverId]).toEqual([true, false, 'zuvexa-loopback-demo']);
  });

  it('derives its addresses from a typed server', () => {
    // The blanks around the typed text are dropped and a slash is added at the end, so that "api/"
    // or "upload" can follow directly.
    config.setServer(' https://shop.example/base ');
    expect(config.getCurrentConfig().initialSelection).toMatchObject({ _id: 'custom', url: 'https://shop.example/base/' });
    expect([config.apiUrl, config.uploadUrl, config.waitlistUrl, config.scormUrl]).toEqual([
      'https://shop.example/base/api/',
      'https://shop.example/base/upload',
      'https://shop.example/base/waitlist/',
      'https://shop.example/base/scorm',
    ]);
    // The stored value is JSON, hence the quotation marks inside the string.
    expect([config.serverId, localStorage.getItem('SERVER')]).toEqual(['custom', '"https://shop.example/base/"']);
    expect(() => config.setServer('javascript:alert(1)')).toThrow();
  });

  it('ends the session with the server that it belongs to', () => {
    const session = TestBed.inject(SessionService);
    session.updateToken('token', { _id: 'ann' }, 'ann');
    // Choosing the current server again keeps the session; only the change to another one empties
    // the token and the user.
    config.setServer(PROD_URL);
    expect(session.token).toBe('token');
    config.setServer(DEMO_URL);
    expect([session.token, session.user]).toEqual(['', null]);
  });

  it('gives callers lists of their own', () => {
    // The push reaches just the list handed out here: the next read still has 5 entries.
    config.allServers.push(config.allServers[0]);
    expect(config.allServers).toHaveLength(5);
    // Two apps with five kinds each give ten names, "Web Production" twice for each app.
    expect(config.allClients.map(({ name }) => name)).toEqual(
      ['Tolvarin', 'Quelm'].flatMap((app) =>
        ['Web Localhost', 'Web Production', 'Web Production', 'Web Sandbox', 'Mobile Sandbox'].map((kind) => `${app} ${kind}`),
      ),
    );
  });
});
