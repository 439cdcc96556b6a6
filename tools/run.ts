import { spawn } from 'node:child_process';
import { delimiter, resolve } from 'node:path';

export interface CommandResult {
  name: string;
  passed: boolean;
  seconds: number;
  output: string;
}

/** Puts the project's own programs first, also when it was not started by npm. */
const PATH = [resolve('node_modules/.bin'), process.env.PATH].join(delimiter);

/**
 * Runs a command with the project's programs; returns its output unless `show` prints it at once.
 */
export function run(name: string, command: string, { show = false } = {}): Promise<CommandResult> {
  const start = Date.now();
  return new Promise((resolve) => {
    const stdio = show ? 'inherit' : 'pipe';
    const child = spawn(command, { shell: true, stdio, env: { ...process.env, PATH } });
    let output = '';
    child.stdout?.on('data', (text: Buffer) => (output += text.toString()));
    child.stderr?.on('data', (text: Buffer) => (output += text.toString()));
    child.on('close', (code) => {
      resolve({ name, passed: code === 0, seconds: (Date.now() - start) / 1000, output });
    });
  });
}

export function printResult({ name, passed, seconds }: CommandResult) {
  console.log(`${passed ? 'passed' : 'FAILED'}  ${name} (${seconds.toFixed(1)} s)`);
}
