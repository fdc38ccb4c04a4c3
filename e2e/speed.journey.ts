import { expect, journey } from './journey';
import { scriptWeight } from './weight';

journey('The login weighs at most 150 kB, what stands around every page 350 kB', async ({ openClient }) => {
  const login = await openClient();
  await login.locator('input').first().waitFor();
  expect(await scriptWeight(login)).toBeLessThan(150_000);

  const frame = await openClient({ user: 'store@marigold.example' });
  await frame.waitForLoadState('networkidle');
  expect(await scriptWeight(frame)).toBeLessThan(350_000);
});
