/** For `npm run dev`: what the contract's routes name goes to the backend, everything else is the client's. */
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
