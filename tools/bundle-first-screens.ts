import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { rolldown } from 'rolldown';

const main = 'src/main.ts';
const english = 'src/i18n/en.json';

/** What stands first, for whoever is signed in and for others, and what each start loads right behind it. */
const startScreens = {
  home: ['src/app/shell/tabs.page.ts', 'src/app/dashboard/home.page.ts'],
  'sign-in': ['src/app/shell/account/login.page.ts'],
  behind: [
    'src/app/shell/background.service.ts',
    'src/app/shell/offline.page.ts',
    'src/app/core/dialogs/lazy-modal-controller.ts',
    ...['action-sheet', 'alert', 'loading', 'toast'].map(
      (overlay) => `node_modules/@ionic/angular/dist/standalone/providers/${overlay}-controller.js`,
    ),
  ],
};
/** Where a first tap leads. */
const tabs = {
  rooms: ['src/app/rooms/rooms.page.ts'],
  scenes: ['src/app/scenes/scenes.page.ts'],
  remotes: ['src/app/remotes/list/remote.page.ts'],
  settings: ['src/app/shell/settings/profile.page.ts'],
};

interface Statistics {
  outputs: Record<string, { entryPoint?: string; imports: { path: string; kind: string }[] }>;
}

/** These files and all that they cannot run without. */
function withImports(files: string[], importsOf: (file: string) => string[]): string[] {
  const all = new Set(files);
  for (const file of all) for (const needed of importsOf(file)) all.add(needed);
  return [...all];
}

/**
 * Writes the few letters beyond Latin, such as the one in Angular's own names, by their numbers: with a
 * single one of them the browser keeps all of a file at twice its size. Dictionaries are full of them.
 */
function escapeNonLatin(code: string): string {
  const nonLatin = /[^\0-\xff]/g;
  if ((code.match(nonLatin)?.length ?? 0) > code.length / 100) return code;
  return code.replace(
    nonLatin,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}

/**
 * Puts together what is always used together, and lets the page ask at once for all that its first screen
 * needs: else dozens of files wait for each other on the way, each found only when the one before has
 * run. `pages` is the folder of a build that was made with its statistics.
 */
export async function bundleFirstScreens(buildFolder: string) {
  const folder = resolve(buildFolder);
  // They lie beside the pages of a build that keeps these in a folder of their own.
  const statistics = ['browser-stats.json', '../browser-stats.json']
    .map((file) => join(folder, file))
    .find((file) => existsSync(file))!;
  const { outputs } = JSON.parse(readFileSync(statistics, 'utf8')) as Statistics;
  const findOutput = (source: string) => {
    const file = Object.keys(outputs).find((name) => outputs[name]!.entryPoint === source);
    if (!file) throw new Error(`No file of the build begins with ${source}`);
    return file;
  };
  const findDependencies = (sources: string[]) =>
    withImports(sources.map(findOutput), (file) =>
      (outputs[file]?.imports ?? [])
        .filter(({ kind }) => kind === 'import-statement')
        .map(({ path }) => path),
    );
  const createUserLookup = (groups: Record<string, string[]>) => {
    const needs = Object.entries(groups).map(
      ([name, sources]) => [name, findDependencies(sources)] as const,
    );
    return (file: string) =>
      needs.filter(([, files]) => files.includes(file)).map(([name]) => name);
  };
  const [findStartUsers, findTabUsers] = [createUserLookup(startScreens), createUserLookup(tabs)];
  /**
   * The piece into which a file of the build goes: with others that the same screens need. All others
   * stay as they are.
   */
  const chooseChunk = (path: string) => {
    const file = basename(path);
    const [startUsers, laterUsers] = [findStartUsers(file), findTabUsers(file)];
    // What every signed-in start loads is there when a tab is opened.
    if (startUsers.some((user) => user !== 'sign-in')) return startUsers.join('-');
    return (
      [...startUsers, ...(startUsers.length + laterUsers.length > 1 ? ['tabs'] : laterUsers)].join(
        '-',
      ) || null
    );
  };

  const bundle = await rolldown({
    input: { main: join(folder, findOutput(main)) },
    preserveEntrySignatures: 'allow-extension',
  });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false },
    codeSplitting: {
      // What others need as well lies in a piece of its own, which no piece needs that it needs itself.
      includeDependenciesRecursively: false,
      groups: [
        { name: 'main', tags: ['$initial'] },
        { name: chooseChunk, debugName: 'first screens' },
      ],
    },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: ({ name }) => `${name.replace(/-[\w-]{8}$/, '')}-[hash].js`,
  });
  await bundle.close();
  const chunks = output.filter((file) => file.type === 'chunk');
  const replaced = chunks.flatMap(({ moduleIds }) => moduleIds).filter((file) => existsSync(file));
  for (const file of replaced) rmSync(file);
  for (const { fileName, code } of chunks)
    writeFileSync(join(folder, fileName), escapeNonLatin(code));

  const findChunks = (sources: string[]) => {
    const files = sources.map((source) => join(folder, findOutput(source)));
    const ownChunks = chunks.filter(({ moduleIds }) =>
      files.some((file) => moduleIds.includes(file)),
    );
    return withImports(
      ownChunks.map(({ fileName }) => fileName),
      (name) => chunks.find(({ fileName }) => fileName === name)?.imports ?? [],
    );
  };
  const [home, signIn] = [startScreens.home, startScreens['sign-in']].map((screen) =>
    findChunks([main, ...screen, english]),
  );
  const loadedChunks = findChunks([main, ...startScreens.home, ...startScreens.behind]);
  const exclude = (pieces: string[], there: string[]) =>
    pieces.filter((piece) => !there.includes(piece));
  const nextTabs = exclude(findChunks(Object.values(tabs).flat()), loadedChunks);
  const lists = [home!, nextTabs, signIn!, exclude(home!, signIn!)].map(
    (pieces) => `'${pieces.join(' ')}'`,
  );
  const script = [
    `const ask=s=>s.split(' ').forEach(href=>document.head.append(Object.assign(document.createElement('link'),{rel:'modulepreload',href})))`,
    // Without a session the record of its user is empty, but there.
    `const [now,next]=/_id/.test(localStorage.user)?[${lists[0]},${lists[1]}]:[${lists[2]},${lists[3]}]`,
    `ask(now)`,
    `onload=()=>setTimeout(ask,3e3,next)`,
  ].join(';');
  const digest = createHash('sha256').update(script).digest('base64');
  const pageFile = join(folder, 'index.html');
  const originalPage = readFileSync(pageFile, 'utf8');
  const updatedPage = originalPage
    .replace(findOutput(main), chunks.find(({ isEntry }) => isEntry)!.fileName)
    .replace("script-src 'self'", `script-src 'self' 'sha256-${digest}'`)
    .replace('<link rel="icon"', `<script>${script}</script>$&`);
  if (!updatedPage.includes(digest) || !updatedPage.includes(script))
    throw new Error('The page has changed: it does not take the list of its first files');
  writeFileSync(pageFile, updatedPage);
  rmSync(statistics);
}
