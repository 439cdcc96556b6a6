import { spawn } from 'node:child_process';

export interface Outcome {
  name: string;
  passed: boolean;
  seconds: number;
  output: string;
}

/** Runs one of the project's commands; its output is shown at once, or kept for later. */
export function run(name: string, command: string, { show = false } = {}): Promise<Outcome> {
  const start = Date.now();
  return new Promise((resolve) => {
    const child = spawn(command, { shell: true, stdio: show ? 'inherit' : 'pipe' });
    let output = '';
    child.stdout?.on('data', (text: Buffer) => (output += text.toString()));
    child.stderr?.on('data', (text: Buffer) => (output += text.toString()));
    child.on('close', (code) => {
      resolve({ name, passed: code === 0, seconds: (Date.now() - start) / 1000, output });
    });
  });
}

export function report({ name, passed, seconds }: Outcome) {
  console.log(`${passed ? 'passed' : 'FAILED'}  ${name} (${seconds.toFixed(1)} s)`);
}
