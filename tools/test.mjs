/** Runs all checks and tests (`npm test`). Prints what failed, and then how many passed and failed. Can be started with Node alone. */
import { spawn } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';
import { installWhenOld } from './install-and-build.mjs';
import { requireChrome } from './chrome.mjs';

const bin = (name) => `node_modules/.bin/${name}`;

/**
 * What is run: two tasks at a time, the slowest first. The commands of a task run one after the other. Checks run with a low
 * priority (`nice`), because the tests in browsers fail when they wait too long.
 */
const TASKS = {
  Journeys: ['node tools/build.mjs', `${bin('playwright')} test --config e2e`],
  'Client specs': [`${bin('ng')} test --watch=false --browsers=ChromiumHeadless --progress=false`],
  Types: ['nice node tools/types.mjs'],
  'Backend specs': [`${bin('vitest')} run`],
  Lint: [`nice ${bin('eslint')} .`],
  Imports: [`nice ${bin('depcruise')} src backend --config tools/import-rules.cjs --output-type err-long`],
  'Unused files': [`nice ${bin('knip')} --production --include files`],
  Format: [`nice ${bin('prettier')} --check --log-level warn .`],
};

installWhenOld();

const env = {
  ...process.env,
  CHROME_BIN: requireChrome(),
  NG_CLI_ANALYTICS: 'false',
  NO_COLOR: '1',
};

function run(command) {
  return new Promise((resolve) => {
    let output = '';
    const child = spawn(command, { shell: true, env });
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data));
    child.on('close', (code) => resolve({ code, output: stripVTControlCharacters(output) }));
  });
}

/**
 * How many tests have "passed" or "failed". Test runners end with "Tests  2 failed | 31 passed (33)" or "31 passed (8.4s)";
 * all other tasks count as one check.
 */
function count(output, word) {
  const totals = output.match(/^ *Tests +.*$/m)?.[0] ?? output.match(/^ +\d+ (passed|failed|flaky)\b.*$/gm)?.join() ?? '';
  return Number(new RegExp(`(\\d+) ${word}`).exec(totals)?.[1] ?? 0);
}

/** The failures of an output, without the tables of the builder and without the tests that passed. */
function complaints(output) {
  const failures = output.search(/^⎯+ Failed /m);
  return output
    .slice(Math.max(0, failures))
    .replace(/^.*(\| +[\d.]+ (kB|bytes)|✓).*\n/gm, '')
    .trim();
}

/** The journeys that only passed at the second try, which they get on the CI server. */
function lucky(output) {
  return (
    output
      .match(/(?<=^ +\d+ flaky\n)( {4}.*\n)+/m)?.[0]
      .replaceAll('─', '')
      .trimEnd() ?? ''
  );
}

/** The client specs print this when their browser has crashed, which says nothing about the client. */
const BROWSER_GONE = 'Browser connection was closed';

const total = { passed: 0, failed: 0 };
const reports = [];

async function runTask([name, commands]) {
  const start = Date.now();
  let result;
  for (const command of commands) {
    result = await run(command);
    if (process.env.CI && result.code && result.output.includes(BROWSER_GONE)) {
      reports.push(`\n${name}: "${BROWSER_GONE}", so they ran a second time.`);
      result = await run(command);
    }
    if (result.code) break;
  }
  const { code, output } = result;
  const passed = count(output, 'passed') + count(output, 'flaky');
  const failed = count(output, 'failed') || (code ? 1 : 0);
  total.passed += passed || (code ? 0 : 1);
  total.failed += failed;
  console.log(`${code ? '✗' : '✓'} ${name} (${Math.round((Date.now() - start) / 1000)} s)`);
  if (code) reports.push(`\n=== ${name} ===\n${complaints(output)}`);
  if (lucky(output)) reports.push(`\nPassed at the second try only:\n${lucky(output)}`);
}

const { code, output } = await run('node tools/generate.mjs');
console.log(`${code ? '✗' : '✓'} Texts and tables`);
total[code ? 'failed' : 'passed']++;
if (code) reports.push(output);

const waiting = Object.entries(TASKS);
const worker = async () => {
  while (waiting.length) await runTask(waiting.shift());
};
await Promise.all([worker(), worker()]);

for (const report of reports) console.log(report);
console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed ? 1 : 0;
