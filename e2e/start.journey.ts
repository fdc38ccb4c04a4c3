import { expect, journey } from './journey';

journey('The client starts', async ({ openClient }) => {
  const page = await openClient();
  await expect(page.locator('app-root')).toBeAttached();
});
