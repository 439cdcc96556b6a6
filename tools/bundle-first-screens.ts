import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { rolldown } from 'rolldown';

const main = 'src/main.ts';
const english = 'src/i18n/en.json';

/**
 * Source files behind the first screens, with and without a session, and those that every start
 * loads next.
 */
const startScreens = {
  home: ['src/app/shell/tabs.page.ts', 'src/app/dashboard/home.page.ts'],
  'sign-in': ['src/app/shell/account/login.page.ts'],
  afterStart: [
    'src/app/shell/background.service.ts',
    'src/app/shell/offline.page.ts',
    'src/app/core/dialogs/lazy-modal-controller.ts',
    ...['action-sheet', 'alert', 'loading', 'toast'].map(
      (overlay) => `node_modules/@ionic/angular/dist/standalone/providers/${overlay}-controller.js`,
    ),
  ],
};
/** The tabs, loaded a few seconds after the start. */
const tabs = {
  rooms: ['src/app/rooms/rooms.page.ts'],
  scenes: ['src/app/scenes/scenes.page.ts'],
  remotes: ['src/app/remotes/list/remote.page.ts'],
  settings: ['src/app/shell/settings/profile.page.ts'],
};

interface Statistics {
  outputs: Record<string, { entryPoint?: string; imports: { path: string; kind: string }[] }>;
}

/** Adds all direct and indirect imports to a list of files. */
function collectImports(files: string[], importsOf: (file: string) => string[]): string[] {
  const all = new Set(files);
  for (const file of all) for (const needed of importsOf(file)) all.add(needed);
  return [...all];
}

/**
 * Escapes the few characters beyond Latin-1: a single one doubles the memory that V8 needs for the
 * file. Dictionaries are left as they are.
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
 * Second step of every build: merges the chunks of the first screens and preloads them from
 * `index.html`. Otherwise dozens of small files load one after the other. Needs the build's
 * `--stats-json`.
 */
export async function bundleFirstScreens(buildFolder: string) {
  const folder = resolve(buildFolder);
  // Where the pages have a folder of their own, the statistics are beside it.
  const statistics = ['browser-stats.json', '../browser-stats.json']
    .map((file) => join(folder, file))
    .find((file) => existsSync(file))!;
  const { outputs } = JSON.parse(readFileSync(statistics, 'utf8')) as Statistics;
  const findOutput = (source: string) => {
    // The path is longer if `node_modules` is a link.
    const file = Object.keys(outputs).find((name) => outputs[name]!.entryPoint?.endsWith(source));
    if (!file) throw new Error(`The build has no output for ${source}`);
    return file;
  };
  const findDependencies = (sources: string[]) =>
    collectImports(sources.map(findOutput), (file) =>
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
  const findStartUsers = createUserLookup(startScreens);
  const findTabUsers = createUserLookup(tabs);
  /**
   * The name of the merged chunk for a file of the build: one for each set of screens that use it.
   * Null leaves the file as it is.
   */
  const chooseChunk = (path: string) => {
    const file = basename(path);
    const startUsers = findStartUsers(file);
    const laterUsers = findTabUsers(file);
    // Every signed-in start has loaded this before a tab is opened.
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
      // Shared dependencies get chunks of their own, so that no chunk loads more than it needs.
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
    return collectImports(
      ownChunks.map(({ fileName }) => fileName),
      (name) => chunks.find(({ fileName }) => fileName === name)?.imports ?? [],
    );
  };
  const [homeChunks, signInChunks] = [startScreens.home, startScreens['sign-in']].map((screen) =>
    findChunks([main, ...screen, english]),
  );
  const loadedChunks = findChunks([main, ...startScreens.home, ...startScreens.afterStart]);
  const exclude = (fileNames: string[], excluded: string[]) =>
    fileNames.filter((piece) => !excluded.includes(piece));
  const tabChunks = exclude(findChunks(Object.values(tabs).flat()), loadedChunks);
  const preloadLists = [
    homeChunks!,
    tabChunks,
    signInChunks!,
    exclude(homeChunks!, signInChunks!),
  ].map((pieces) => `'${pieces.join(' ')}'`);
  const script = [
    `const ask=s=>s.split(' ').forEach(href=>document.head.append(Object.assign(document.createElement('link'),{rel:'modulepreload',href})))`,
    // Signed out, `localStorage.user` exists too, but has no `_id`.
    `const [now,next]=/_id/.test(localStorage.user)?[${preloadLists[0]},${preloadLists[1]}]:[${preloadLists[2]},${preloadLists[3]}]`,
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
    throw new Error('index.html has changed: the preload script could not be inserted');
  writeFileSync(pageFile, updatedPage);
  rmSync(statistics);
}
