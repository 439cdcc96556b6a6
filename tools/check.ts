/*
 * Starts all checks of the project at once, reports each as soon as it ends, and prints the
 * collected outputs afterwards.
 */
import { printResult, run } from './run.ts';

/**
 * Used both as the key in `checks` and in the comparison below, so the two cannot drift apart.
 */
const dictionaryCheck = 'texts of the dictionaries';

/** Static checks, run in parallel. */
const checks = {
  'types of the application': 'ngc -p tsconfig.app.json --noEmit',
  'types of its tests': 'tsc -p tsconfig.spec.json --noEmit',
  'types of its workers': 'tsc -p tsconfig.worker.json --noEmit',
  'types of simulator, browser tests and tools': 'tsc -p tsconfig.node.json',
  lint: 'eslint --cache --cache-location node_modules/.cache/eslint/ .',
  formatting: 'prettier --check --log-level=warn --cache .',
  'imports between folders, unreachable files': 'depcruise src simulator e2e tools',
  [dictionaryCheck]: 'node tools/check-dictionaries.ts',
  'texts missing in the dictionaries': 'node tools/check-hardcoded-texts.ts',
};

const results = await Promise.all(
  Object.entries(checks).map(async ([name, command]) => {
    // Full outputs wait until every check has ended, so that they do not mix.
    const result = await run(name, command);
    printResult(result);
    return result;
  }),
);
for (const { name, passed, output } of results) {
  // Missing translations do not fail the check, but are listed.
  const isShown = !passed || (name === dictionaryCheck && output);
  if (isShown) console.log(`\n--- ${name} ---\n${output}`);
}
// One failed check is enough for exit code 1.
process.exitCode = results.every(({ passed }) => passed) ? 0 : 1;
