/**
 * Serves the workshop with reload on change: `npm run workshop`. Only what the page shows is compiled. Its page of
 * queries asks the backend that runs beside it, on port 4200 or `BACKEND_PORT`.
 */
import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'vite';
import { aliases } from './aliases.mjs';
import { generateAndWatch } from './watch.mjs';

generateAndWatch();
process.env.BACKEND_PORT ??= '4200';
const { default: proxy } = await import('./proxy.mjs');

/** The build copies files of packages to where the client looks for them. */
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
