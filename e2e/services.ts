/** Puts the client's services on a page of their own, so that journeys can use them before and beside the screens. */
import { build } from 'esbuild';
import type { Page } from 'playwright/test';

let bundle: Promise<string> | undefined;

async function bundled(): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: ['e2e/services.entry.ts'],
    bundle: true,
    write: false,
    format: 'esm',
    tsconfig: 'tsconfig.json',
    logLevel: 'error',
  });
  return outputFiles[0]?.text ?? '';
}

/** Starts them anew on the page, as a restart of the client would. Without a token whoever was signed in still is. */
export async function startServices(page: Page, token?: string): Promise<void> {
  // The page has the client's address and runs nothing of its own.
  await page.goto('/health');
  bundle ??= bundled();
  await page.addScriptTag({ content: await bundle, type: 'module' });
  await page.waitForFunction(() => window.services);
  if (token) await page.evaluate(async (session) => (await window.services).signIn(session), token);
}
