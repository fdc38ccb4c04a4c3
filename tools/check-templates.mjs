/**
 * Angular's compiler, as `npm run types` uses it: `node tools/check-templates.mjs <tsconfig>`. Unlike the compiler by
 * itself, it also reports values of the wrong type that templates give to elements.
 */
import {
  defaultGatherDiagnostics,
  exitCodeFromResult,
  formatDiagnostics,
  performCompilation,
  readConfiguration,
} from '@angular/compiler-cli';

/** Complaints about the types of trusted texts, which are right all the same: browsers take such values as texts. */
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
