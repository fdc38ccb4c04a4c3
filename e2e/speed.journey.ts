import { expect, journey } from './journey';
import { scriptWeight } from './weight';

journey('The login weighs at most 150 kB', async ({ openClient }) => {
  const login = await openClient();
  await login.locator('input').first().waitFor();
  expect(await scriptWeight(login)).toBeLessThan(150_000);
});

// A page has its own budget, which `npm run bench` holds.
for (const device of ['web', 'phone'] as const) {
  journey(`The frame weighs at most 350 kB on the ${device}`, async ({ openClient }) => {
    const page = await openClient({ user: 'store@marigold.example', device, isBusy: true, path: 'menu/profile' });
    await page.locator('menu-page router-outlet + *').waitFor();
    await page.waitForLoadState('networkidle');
    expect(await scriptWeight(page)).toBeLessThan(350_000);
  });
}
