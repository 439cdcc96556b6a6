import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

interface Output {
  entryPoint?: string;
  imports: { path: string; kind: string }[];
}

const main = 'src/main.ts';
const english = 'src/i18n/en.json';
/** What the two first screens are made of, in the order in which it runs. */
const screens = {
  home: [main, 'src/app/shell/tabs.page.ts', 'src/app/dashboard/home.page.ts', english],
  signIn: [main, 'src/app/shell/account/login.page.ts', english],
};

/**
 * Lets the page ask for all of the code of its first screen at once, where each file would otherwise
 * be found only when the one before has run. `folder` holds the pages of a build that was made with its statistics.
 */
export function tellFirstWave(folder: string) {
  // It lies beside the pages of a build that keeps them in a folder of their own.
  const statistics = ['browser-stats.json', '../browser-stats.json']
    .map((file) => join(folder, file))
    .find((file) => existsSync(file))!;
  const { outputs } = JSON.parse(readFileSync(statistics, 'utf8')) as {
    outputs: Record<string, Output>;
  };
  const filesOf = (sources: string[]) => {
    const files = new Set<string>();
    const add = (file: string) => {
      if (files.has(file) || !outputs[file]) return;
      files.add(file);
      for (const { path, kind } of outputs[file].imports)
        if (kind === 'import-statement') add(path);
    };
    for (const source of sources) {
      const file = Object.keys(outputs).find((name) => outputs[name]!.entryPoint === source);
      if (!file) throw new Error(`No file of the build begins with ${source}`);
      add(file);
    }
    return [...files];
  };

  const lists = [filesOf(screens.home), filesOf(screens.signIn)].map((files) => files.join(' '));
  const script =
    `for(const f of(localStorage.user?'${lists[0]}':'${lists[1]}').split(' '))` +
    `document.head.append(Object.assign(document.createElement('link'),{rel:'modulepreload',href:f}))`;
  const digest = createHash('sha256').update(script).digest('base64');
  const page = `${folder}/index.html`;
  const text = readFileSync(page, 'utf8');
  const told = text
    .replace("script-src 'self'", `script-src 'self' 'sha256-${digest}'`)
    .replace('<link rel="icon"', `<script>${script}</script>$&`);
  if (!told.includes(digest) || !told.includes(script))
    throw new Error('The page has changed: it does not take the list of its first files');
  writeFileSync(page, told);
  rmSync(statistics);
}
