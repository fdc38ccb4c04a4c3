/** Loads the client's services into an empty page, so that journeys can use them without the client's own pages. */
import { build } from 'esbuild';
import type { Page } from 'playwright/test';
import { once } from '../src/core/platform/once';

const bundled = once(async (): Promise<string> => {
  const { outputFiles } = await build({
    entryPoints: ['e2e/services.entry.ts'],
    bundle: true,
    write: false,
    format: 'esm',
    tsconfig: 'tsconfig.json',
    logLevel: 'error',
  });
  return outputFiles[0]?.text ?? '';
});

/** Starts the services anew, as a restart of the client would. Without a token, the user who was signed in before still is. */
export async function startServices(page: Page, token?: string): Promise<void> {
  // This page has the client's address, and so its storage, but no code of its own.
  await page.goto('/health');
  await page.addScriptTag({ content: await bundled(), type: 'module' });
  await page.waitForFunction(() => window.services);
  if (token) await page.evaluate(async (session) => (await window.services).signIn(session), token);
}
