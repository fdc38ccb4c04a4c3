/*
 * Takes one data folder through four starts of a whole backend, with requests injected into the
 * app instead of sent over a port. Each start closes before the next one opens the folder, and
 * each relies on what the earlier ones left: an unused link, then a chosen password, then deleted
 * records. Between the third and the fourth, the operator's link is renewed while no backend runs.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { LocalAccounts } from '../accounts/accounts';
import { beginCompany, renewOperatorLink } from './first-start';
import { createBackend } from './server';
import { readSettings } from '../settings';

it('gives a new server an operator, who chooses his password by a link, and keeps all data when it starts "--fresh" again', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'first-'));
  // Every start passes "--fresh" with the same folder, so whatever a later start finds has
  // survived that option.
  const start = async () => {
    const environment = { DATA_DIR: dataDir, LOG_LEVEL: 'silent', PUBLIC_HOSTS: 'shop.example.com' };
    const settings = { ...readSettings(environment, ['--fresh', '--scale', '0']), clientDir: 'none' };
    const backend = await createBackend(settings);
    const link = await beginCompany(backend.accounts as LocalAccounts, settings);
    const post = async (url: string, payload: object) => (await backend.app.inject({ method: 'POST', url, payload })).json() as object; // prettier-ignore
    return { ...backend, link, post };
  };
  // Takes the part between "resetpassword/" and the next slash. Without a link the default is an
  // empty text, which does not match, so the answer is undefined.
  const secretIn = (link = ''): string | undefined => /^https:\/\/shop\.example\.com\/#\/resetpassword\/([^/]+)/.exec(link)?.[1];

  const first = await start();
  expect(secretIn(first.link)).toBeDefined();
  await first.app.close();

  // The company exists by now, but the operator still has no password hash, so this start makes a
  // link again.
  const second = await start();
  const choose = (password: string) => second.post('/auth/passwordResetConfirm', { token: secretIn(second.link), password });
  expect(await choose('correct horse')).toEqual({ data: true });
  // The same token a second time: a link is used up once a password was chosen with it.
  expect(await choose('battery staple')).toHaveProperty('error.message', 'LINKEXPIRED');
  await second.app.close();

  const third = await start();
  // With a password stored, beginCompany answers no link.
  expect(third.link).toBeUndefined();
  const signedIn = await third.post('/auth/login', { username: 'operator', password: 'correct horse' });
  const { user, tenant } = signedIn as Record<'user' | 'tenant', { _id: string }>;
  expect(third.accounts.callerOfUser(user._id, tenant._id)).toMatchObject({ isOperator: true, isAdmin: true });
  expect(third.database.collection('aclPermission').get('team')).toBeDefined();

  // He has entered no e-mail address yet, so nothing could reach him.
  expect(await third.post('/auth/passwordReset', { email: 'operator' })).toHaveProperty('error.message', 'NOLINKBYMAIL');
  // One record of each kind: at the next start missing permissions are put back, while other
  // shared records are added only when the operator's company is new. So "team" returns and "GBP"
  // stays deleted.
  await third.database.collection('currencies').delete(['GBP']);
  await third.database.collection('aclPermission').delete(['team']);
  // The third backend still has the folder open, so the link can be made only after it closes.
  await expect(renewOperatorLink(third.settings)).rejects.toThrow('Another backend uses the data');
  await third.app.close();
  const link = await renewOperatorLink(third.settings);

  const fourth = await start();
  // The answer is a sentence with the link on its second line. The pattern cuts out the link, from
  // which secretIn takes the token.
  const again = { token: secretIn(/https:.*/.exec(link)?.[0]), password: 'battery staple' };
  // Unlike the link of a start, a renewed one is made even though the operator already has a
  // password.
  expect(await fourth.post('/auth/passwordResetConfirm', again)).toEqual({ data: true });
  expect(fourth.database.collection('currencies').get('GBP')).toBeUndefined();
  expect(fourth.database.collection('aclPermission').get('team')).toBeDefined();
  await fourth.app.close();
  rmSync(dataDir, { recursive: true });
});
