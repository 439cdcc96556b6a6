import { printResult, run } from './run.ts';

/** Everything that can be said about the code without running it. */
const checks = {
  'types of the application': 'ngc -p tsconfig.app.json --noEmit',
  'types of its tests': 'tsc -p tsconfig.spec.json --noEmit',
  'types of its workers': 'tsc -p tsconfig.worker.json --noEmit',
  'types of platform, tests and tools': 'tsc -p tsconfig.node.json',
  lint: 'eslint --cache --cache-location node_modules/.cache/eslint/ .',
  formatting: 'prettier --check --log-level=warn --cache .',
  'imports between folders, unreachable files': 'depcruise src simulator e2e tools',
  'texts of the dictionaries': 'node tools/check-dictionaries.ts',
  'texts that stand in the code': 'node tools/check-hardcoded-texts.ts',
};

const outcomes = await Promise.all(
  Object.entries(checks).map(async ([name, command]) => {
    const outcome = await run(name, command);
    printResult(outcome);
    return outcome;
  }),
);
const failures = outcomes.filter(({ passed }) => !passed);
for (const { name, output } of failures) console.log(`\n--- ${name} ---\n${output}`);
process.exitCode = failures.length ? 1 : 0;
