/** Serves the workshop with reload on change: `npm run workshop`. Only what the page shows is compiled. */
import { createServer } from 'vite';
import { aliases } from './aliases.mjs';
import { generateAndWatch } from './watch.mjs';

generateAndWatch();
const server = await createServer({
  configFile: false,
  root: 'src',
  cacheDir: `node_modules/.vite/workshop-${process.env.PORT ?? ''}`,
  resolve: { alias: aliases },
  optimizeDeps: { entries: ['workshop/index.html'] },
  server: { port: Number(process.env.PORT ?? 4300), open: '/workshop/', fs: { allow: ['..'] } },
});
await server.listen();
console.log('The workshop stands at:');
server.printUrls();
