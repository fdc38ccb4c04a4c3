import { defineConfig } from 'vitest/config';

/** Specs that run in Node: the backend and the tools. The client's run in Chromium through `ng test`. */
export default defineConfig({
  resolve: { alias: { '@contract': new URL('./src/contract', import.meta.url).pathname } },
  test: { include: ['backend/**/*.spec.ts', 'tools/**/*.spec.ts'], environment: 'node', globals: true, testTimeout: 30_000 },
});
