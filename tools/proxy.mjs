/**
 * For `npm run dev`: sends requests for the routes of `src/contract` to the backend; everything else is served by the
 * client's own server.
 */
import { readFileSync, readdirSync } from 'node:fs';

const routes = readdirSync('src/contract')
  .map((file) => readFileSync(`src/contract/${file}`, 'utf8'))
  .join('\n');
const folders = new Set(
  [...routes.matchAll(/(?:'(?:GET|POST|PUT|PATCH|DELETE)',\s*|path: )['`]([\w-]+)/g)].map(([, folder]) => folder),
);

export default {
  [`^/(${[...folders].join('|')})([/?]|$)`]: { target: `http://127.0.0.1:${process.env.BACKEND_PORT}`, ws: true },
};
