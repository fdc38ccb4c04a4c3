/**
 * Serves the workshop with reload on change: `npm run workshop`. Only what the page shows is compiled. Its page of
 * queries asks the backend that runs beside it, on port 4200 or `BACKEND_PORT`.
 */
import { createServer } from 'vite';
import { aliases } from './aliases.mjs';
import { generateAndWatch } from './watch.mjs';

generateAndWatch();
process.env.BACKEND_PORT ??= '4200';
const { default: proxy } = await import('./proxy.mjs');

/** The build copies the flags to where the client looks for them. */
const flags = {
  name: 'flags',
  configureServer({ middlewares }) {
    const folder = `/@fs${process.cwd()}/node_modules/flag-icons/flags/`;
    middlewares.use((request, _, next) => {
      request.url = request.url.replace(/^\/assets\/flag\//, folder);
      next();
    });
  },
};

const server = await createServer({
  configFile: false,
  root: 'src',
  plugins: [flags],
  cacheDir: `${process.cwd()}/node_modules/.vite/workshop-${process.env.PORT ?? ''}`,
  resolve: { alias: aliases },
  optimizeDeps: { entries: ['workshop/index.html'] },
  server: { port: Number(process.env.PORT ?? 4300), open: '/workshop/', proxy, fs: { allow: ['..'] } },
});
await server.listen();
console.log('The workshop stands at:');
server.printUrls();
