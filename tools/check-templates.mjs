/**
 * Angular's compiler, as `npm run types` uses it: `node tools/check-templates.mjs <tsconfig>`. By itself it lets templates
 * hand any value to an element; here one of the wrong type is named, too.
 */
import {
  defaultGatherDiagnostics,
  exitCodeFromResult,
  formatDiagnostics,
  performCompilation,
  readConfiguration,
} from '@angular/compiler-cli';

/** Angular makes them of texts that the client trusts; the browser takes them as texts. */
const TRUSTED = /Type 'Safe(Html|ResourceUrl)'/;

const { rootNames, options } = readConfiguration(process.argv[2]);
const { diagnostics } = performCompilation({
  rootNames,
  options,
  gatherDiagnostics: (program) => {
    const { compiler } = program;
    const settings = compiler.getTypeCheckingConfig();
    compiler.getTypeCheckingConfig = () => ({ ...settings, checkTypeOfDomBindings: true });
    return defaultGatherDiagnostics(program);
  },
});
const problems = diagnostics.filter(({ messageText }) => !TRUSTED.test(messageText.messageText ?? messageText));
console.log(formatDiagnostics(problems));
process.exitCode = exitCodeFromResult(problems);
