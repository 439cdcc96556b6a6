import { printResult, run } from './run.ts';

/** All checks and tests; a failed step does not stop the others. */
const steps = [
  ['checks', 'node tools/check.ts'],
  ['unit tests', 'ng test --watch=false'],
  [
    'tests of the simulator and the native projects',
    'node --test "{simulator,tools}/**/*.test.ts"',
  ],
  ['browser tests', 'playwright test --project=Debrom --project=own --project=phones'],
] as const;

const results = [];
for (const [name, command] of steps) {
  console.log(`\n=== ${name} ===`);
  let result = await run(name, command, { show: true });
  // On a busy machine a unit test may time out: try once more.
  if (!result.passed && process.env.CI && name === 'unit tests')
    result = await run(name, command, { show: true });
  results.push(result);
}
console.log();
results.forEach(printResult);
const failed = results.filter(({ passed }) => !passed).length;
console.log(`Steps: ${results.length - failed} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;
