import { printResult, run } from './run.ts';

/** Every check and test; one that fails does not keep the others from running. */
const steps = [
  ['checks', 'node tools/check.ts'],
  ['unit tests', 'ng test --watch=false'],
  [
    'tests of the local platform and phone projects',
    'node --test "{simulator,tools}/**/*.test.ts"',
  ],
  ['browser tests', 'playwright test --project=Debrom --project=own --project=phones'],
] as const;

const outcomes = [];
for (const [name, command] of steps) {
  console.log(`\n=== ${name} ===`);
  let outcome = await run(name, command, { show: true });
  // A busy machine may hold up one test; what fails twice is broken.
  if (!outcome.passed && process.env.CI && name === 'unit tests')
    outcome = await run(name, command, { show: true });
  outcomes.push(outcome);
}
console.log();
outcomes.forEach(printResult);
const failed = outcomes.filter(({ passed }) => !passed).length;
console.log(`Steps: ${outcomes.length - failed} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;
