/** A company begins on an empty server, and not with the demo. */
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { launch } from './backend';
import { dialog } from './console';
import { expect, journey, writeIn } from './journey';

journey(
  'Whoever starts a server chooses a password by a link, makes the first company, and is led on',
  async ({ openClient }) => {
    const { server, dataDir, end } = await launch('backend/main.ts', '--scale', '0');
    try {
      const [printed] = (await once(server.stdout!, 'data')) as [Buffer];
      const link = new URL(/http\S+resetpassword\S+/.exec(printed.toString())![0]);
      const page = await openClient({ address: link.origin, path: link.hash.slice(1) });
      for (const field of ['New password', 'Repeat the new password'])
        await writeIn(page.getByRole('textbox', { name: field, exact: true }), 'correct horse');
      await page.getByRole('button', { name: 'Save the password' }).click();
      await page.getByRole('button', { name: 'OK' }).click();
      await writeIn(page.getByLabel('User name'), 'operator');
      await writeIn(page.getByLabel('Password', { exact: true }), 'correct horse');
      await page.keyboard.press('Enter');
      await page.getByText('Skip').click();

      for (const field of ['Name', 'Title']) await writeIn(dialog(page).getByRole('textbox', { name: field }), 'Acorn Foods');
      await dialog(page).getByRole('button', { name: 'Save' }).click();
      await expect(page.locator('app-configuration-page').getByText('Acorn Foods').first()).toBeVisible();
      await page.getByRole('button', { name: 'Close' }).last().click();
      await dialog(page).getByText('Acorn Foods').click();
      await page.getByRole('button', { name: 'Continue' }).click();
      // Its own group exists already, and does not count as the first step.
      await expect(page.getByRole('button', { name: 'New group' })).toBeVisible();
      await page.getByRole('button', { name: 'What people may do' }).click();
      await expect(page.getByText('First make a list of permissions, then the role.')).toBeVisible();
    } finally {
      await end();
      rmSync(dataDir, { recursive: true, force: true });
    }
  },
);
