/** For `npm run dev`: what the contract's routes name goes to the backend, everything else is the client's. */
import { readFileSync } from 'node:fs';

const routes = readFileSync('src/contract/routes.ts', 'utf8');
const folders = new Set([...routes.matchAll(/'(?:GET|POST|PUT|PATCH|DELETE)',\s*'([\w-]+)/g)].map(([, folder]) => folder));

export default {
  [`^/(${[...folders].join('|')})([/?]|$)`]: { target: `http://127.0.0.1:${process.env.BACKEND_PORT}`, ws: true },
};
