/** What people do with their account and their device. */
import type { Page } from 'playwright/test';
import { expect, journey, writeIn } from './journey';

const DEVICES = ['web', 'phone'] as const;

/**
 * The name has to match exactly, because Playwright otherwise accepts a part of it in any case:
 * "Save" would also find a longer label that contains it.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * Goes to the profile within the loaded client. It first waits for an address below the menu,
 * which shows that the client has got past its start; a hash set earlier could be replaced by the
 * client's own first navigation.
 */
async function openProfile(page: Page): Promise<void> {
  await expect(page).toHaveURL(/#\/menu\//);
  await page.evaluate(() => (location.hash = '#/menu/profile'));
}

for (const device of DEVICES) {
  journey(`A seller chooses language, text size and theme on the ${device}`, async ({ openClient }) => {
    const page = await openClient({ device, user: 'seller@marigold.example' });
    await openProfile(page);
    const root = page.locator('html');
    await page.getByRole('switch', { name: 'Dark mode' }).click();
    await button(page, 'Settings').click();
    await page.getByRole('switch', { name: 'Larger text' }).click();
    // "Larger text" is switched but not saved yet, so logging out has to ask first. Cancel must
    // leave the form as it is, because the Save that follows is expected to store that same
    // switch.
    if (device === 'web') {
      await page.getByText('Log out', { exact: true }).first().click();
      await expect(page.getByText('Your changes will be lost.')).toBeVisible();
      await button(page, 'Cancel').click();
    }
    await button(page, 'Save').click();
    await expect(root).toHaveClass(/big-fonts/);

    await button(page, 'Language').first().click();
    await page.getByText('Français').click();
    await button(page, 'Save').last().click();
    await expect(button(page, 'Paramètres')).toBeVisible();
    // The reload drops what the page holds in memory, so the checks after it prove that language,
    // text size and theme were stored.
    await page.reload();
    await expect(button(page, 'Paramètres')).toBeVisible();
    await expect(root).toHaveClass(/big-fonts/);
    // The theme was switched before the settings were opened. By now the switch has to be looked
    // for under its French label.
    await expect(page.getByRole('switch', { name: 'Mode sombre' })).toBeChecked();

    // The language can be changed back.
    await button(page, 'Langue').first().click();
    await page.getByText('English', { exact: true }).click();
    await button(page, 'Enregistrer').last().click();
    await expect(button(page, 'Settings')).toBeVisible();
  });

  journey(`An administrator sees the client as a colleague on the ${device}, and returns`, async ({ openClient }) => {
    const page = await openClient({ device, user: 'admin@marigold.example' });
    await openProfile(page);
    const name = page.locator('zux-profile-summary h1');
    // Read before anything is switched, because the same heading shows the other user's name
    // afterwards. It serves twice: as the name in the banner, and to recognise the return.
    const ownName = await name.innerText();
    const back = page.locator('app-frame-banners').getByRole('button', { name: 'Back to my own account' });
    // Becomes the seller through the search in the dialog. It ends when the banner names the
    // administrator, so whatever follows happens in the seller's view. It is called twice, once
    // for each way back.
    const act = async (): Promise<void> => {
      await button(page, 'Act as a user').click();
      const dialog = page.locator('zux-ion-modal');
      await writeIn(dialog.getByRole('textbox', { name: 'Search' }), 'seller@marigold');
      await dialog.locator('zux-entity', { hasText: 'seller@marigold.example' }).click();
      await button(page, 'Continue').click();
      await expect(page.getByText(`${ownName} is acting as`)).toBeVisible();
    };
    await act();
    await expect(name).not.toHaveText(ownName);
    // Nobody can change the other user's password by mistake.
    await expect(button(page, 'Settings')).toBeVisible();
    // Playwright also counts a missing button as hidden, so the visible "Settings" before this
    // shows that the profile is there at all.
    await expect(button(page, 'Security')).toBeHidden();
    await expect(button(page, 'Act as a user')).toBeHidden();
    if (device === 'phone') {
      // What opens over the page covers the banner.
      await button(page, 'Personal details').click();
      await expect(page.locator('.above-modals')).toBeInViewport();
      // The button that closes may have one of three names. The anchors in the pattern keep out
      // longer names that merely begin with one of them.
      await page
        .locator('zux-ion-modal')
        .getByRole('button', { name: /^(Back|Close|Cancel)$/ })
        .first()
        .click();
    }
    await back.click();
    await expect(button(page, 'Act as a user')).toBeVisible();
    await expect(name).toHaveText(ownName);

    // Once the page was loaded anew, somebody else may sit there.
    await act();
    await page.reload();
    // Before the reload this button alone was enough to return. Now the password of the
    // administrator is asked for as well.
    await back.click();
    await writeIn(page.getByRole('textbox', { name: 'Password' }), 'journey');
    await button(page, 'Continue').click();
    await expect(button(page, 'Act as a user')).toBeVisible();
  });
}

journey('A newer build of the client offers itself on the web, and comes with a reload', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', hasWorker: true });
  await openProfile(page);
  await expect(button(page, 'Settings')).toBeVisible();
  // The browser takes a script with another address for the next build.
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready;
    await navigator.serviceWorker.register('update-worker.js?next');
  });
  // The wait begins before the click, since the page may load again before the click has returned.
  // The same order is kept wherever a restart is expected.
  const restart = page.waitForEvent('load');
  await button(page, 'Reload').click();
  await restart;
  await expect(button(page, 'Settings')).toBeVisible();
});

journey('An update that is not signed leaves the phone as it was, and the next one is installed', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await openProfile(page);
  // Asks for an update and agrees to it. It returns once the message about the update has been
  // seen, and leaves the outcome to the caller: an error for the broken one, a restart for the
  // available one.
  const look = async (): Promise<void> => {
    await button(page, 'Look for a new version').click();
    // The message is shown for a second only, so wait for it before it comes.
    const updating = page.getByText('Updating the app…').waitFor();
    await button(page, 'Yes').click();
    await updating;
  };
  await page.evaluate(() => window.playedPhone.set({ update: 'broken' }));
  await look();
  await expect(page.getByText('The new version could not be installed.')).toBeVisible();
  // The failed update must also take its message away, or the client would seem to be busy still.
  await expect(page.getByText('Updating the app…')).toBeHidden();
  await button(page, 'OK').click();

  await page.evaluate(() => window.playedPhone.set({ update: 'available' }));
  const restart = page.waitForEvent('load');
  await look();
  await restart;
  // After the restart the same question gets another answer, which shows that the client now
  // counts as the newest version.
  await button(page, 'Look for a new version').click();
  await expect(page.getByText('You have the newest version already.')).toBeVisible();
});

journey('Whoever goes on with another server has to log in there', async ({ openClient }) => {
  const page = await openClient({ user: 'admin@marigold.example' });
  await openProfile(page);
  await button(page, 'Environment').click();
  await page.locator('zux-entity', { hasText: 'Custom' }).click();
  await button(page, 'Change').click();
  const here = await page.evaluate(() => location.origin);
  // The address is typed with spaces around it and a slash at its end. The request expected below
  // is `/elsewhere/auth/login`, with neither spaces nor a double slash, so the client has to tidy
  // what was typed.
  await writeIn(page.locator('zux-alert input'), ` ${here}/elsewhere `);
  await button(page, 'OK').click();
  await expect(page.getByLabel('User name')).toBeVisible();
  // Waits for the request alone. Its answer doesn't matter here: what counts is that the login
  // goes to the address that was entered.
  const asked = page.waitForRequest(`${here}/elsewhere/auth/login`);
  await writeIn(page.getByLabel('User name'), 'admin@marigold.example');
  await writeIn(page.getByLabel('Password', { exact: true }), 'journey');
  await button(page, 'Log in').click();
  await asked;
});
