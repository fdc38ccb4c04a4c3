import { expect, journey } from './journey';
import { scriptWeight, scriptsOf } from './weight';

journey('The login weighs at most 132 kB', async ({ openClient }) => {
  const login = await openClient();
  await login.locator('input').first().waitFor();
  expect(await scriptWeight(login)).toBeLessThan(132_000);
});

// This is the frame around the pages. The budgets of single pages are checked by `npm run bench`.
for (const device of ['web', 'phone'] as const) {
  journey(`The frame weighs at most 350 kB on the ${device}, in at most 45 files`, async ({ openClient }) => {
    const page = await openClient({ user: 'store@marigold.example', device, isBusy: true, path: 'menu/profile' });
    await page.locator('menu-page router-outlet + *').waitFor();
    await page.waitForLoadState('networkidle');
    expect(await scriptWeight(page)).toBeLessThan(350_000);
    expect((await scriptsOf(page)).length).toBeLessThanOrEqual(45);
  });
}

journey('Home comes to the phone in at most 60 files', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone', isBusy: true, path: 'menu/home' });
  await page.locator('home-page zux-grid').first().waitFor();
  await page.waitForLoadState('networkidle');
  expect((await scriptsOf(page)).length).toBeLessThanOrEqual(60);
});
