/**
 * Serves the workshop and reloads it when the code changes (`npm run workshop`). Only the code that the open page needs is
 * compiled. The workshop's page for queries needs a running backend, on port 4200 or on `BACKEND_PORT`.
 */
import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'vite';
import { aliases } from './aliases.mjs';
import { generateAndWatch } from './watch.mjs';

generateAndWatch();
process.env.BACKEND_PORT ??= '4200';
const { default: proxy } = await import('./proxy.mjs');

/** Serves files of packages at the addresses to which the build would copy them. */
const { assets } = JSON.parse(readFileSync('angular.json', 'utf8')).projects.client.architect.build.options;
const packageFiles = {
  name: 'package-files',
  configureServer({ middlewares }) {
    middlewares.use((request, _, next) => {
      const path = request.url.slice(1).replace(/\?.*/, '');
      const files = assets
        .filter(({ input, output }) => input.startsWith('node_modules/') && path.startsWith(`${output}/`))
        .map(({ input, output }) => input + path.slice(output.length));
      const file = files.find((name) => existsSync(name));
      if (file) request.url = `/@fs${process.cwd()}/${file}`;
      next();
    });
  },
};

const server = await createServer({
  configFile: false,
  root: 'src',
  plugins: [packageFiles],
  cacheDir: `${process.cwd()}/node_modules/.vite/workshop-${process.env.PORT ?? ''}`,
  resolve: { alias: aliases },
  optimizeDeps: { entries: ['workshop/index.html'] },
  server: { port: Number(process.env.PORT ?? 4300), open: '/workshop/', proxy, fs: { allow: ['..'] } },
});
await server.listen();
console.log('The workshop stands at:');
server.printUrls();
