/*
 * Builds the import rules that dependency-cruiser enforces, partly from the folders found on disk.
 * The feature names are read from `src/app` when the configuration loads, so a new folder there
 * counts as a feature without an edit here. The order inside large features is a hand-kept table,
 * which is checked against the disk before rules are generated from it. Paths are relative, so the
 * tool has to run from the root of the project.
 */
import { existsSync, readdirSync } from 'node:fs';

/**
 * Joined with `|` because the names go straight into regular expressions, as in
 * `^src/app/(locks|remotes|tv-guide)/`. The parentheses there also capture the feature, and `$1`
 * in a `pathNot` uses it to let a feature import its own files.
 */
const features = readdirSync('src/app', { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !/^(core|platform|shell|ui)$/.test(entry.name))
  .map(({ name }) => name)
  .join('|');

/** Inner folders of large features; each may import the ones after it. */
const innerFolders = {
  locks: ['operation', 'credentials', 'settings', 'setup', 'frame'],
  remotes: ['list', 'setup', 'custom', 'remote'],
  'tv-guide': ['tabs', 'channel', 'programme', 'set-top-box'],
};
// A pattern for a folder that is gone would match nothing and its rule would pass unnoticed, so a
// renamed folder stops the run here.
for (const [feature, folders] of Object.entries(innerFolders))
  for (const folder of folders)
    if (!existsSync(`src/app/${feature}/${folder}`))
      throw new Error(`${feature}/${folder} does not exist: update .dependency-cruiser.mjs`);

/**
 * An import is reported when it matches both `from` and `to`; `pathNot` lists the exceptions.
 */
const forbid = (name, from, to) => ({ name, severity: 'error', from, to });

/**
 * In the rules generated from `innerFolders`, `slice(1)` skips the first folder, so `index` is one
 * behind the position in the full list. For `locks`, `credentials` has index 0 and may not import
 * `operation`; `settings` has index 1 and may not import `operation|credentials`.
 */
export default {
  forbidden: [
    forbid(
      'platform must not import other folders of the application',
      { path: '^src/app/platform' },
      { path: '^src/', pathNot: '^src/app/platform' },
    ),
    forbid(
      'only platform may import Capacitor and SDKs',
      { path: '^src/app/(?!platform)' },
      { path: 'node_modules/(@capacitor|@aparajita|@capgo|@capawesome|@onesignal)' },
    ),
    forbid(
      'core may import only platform',
      { path: '^src/app/core' },
      { path: '^src/app/', pathNot: '^src/app/(core|platform)' },
    ),
    forbid(
      'ui may import only core',
      { path: '^src/app/ui' },
      { path: '^src/app/', pathNot: '^src/app/(core|ui)' },
    ),
    forbid(
      'features may import only the *.modals.ts of other features',
      { path: `^src/app/(${features})/` },
      {
        path: '^src/app/',
        pathNot: ['^src/app/(core|platform|ui)', '^src/app/$1/', '[.]modals[.]ts$'],
      },
    ),
    ...Object.entries(innerFolders).flatMap(([feature, folders]) =>
      folders
        .slice(1)
        .map((folder, index) =>
          forbid(
            `${feature}/${folder} must not import the folders before it`,
            { path: `^src/app/${feature}/${folder}/` },
            { path: `^src/app/${feature}/(${folders.slice(0, index + 1).join('|')})/` },
          ),
        ),
    ),
    forbid(
      'shell must load features on demand',
      { path: '^src/app/shell' },
      { path: `^src/app/(${features})/`, pathNot: '[.](modals|routes)[.]ts$', dynamic: false },
    ),
    forbid(
      'simulator, e2e and tools must not import the application',
      { path: '^(simulator|e2e|tools)' },
      { path: '^src' },
    ),
    forbid(
      'the application must not import simulator, e2e or tools',
      { path: '^src' },
      { path: '^(simulator|e2e|tools)' },
    ),
    {
      ...forbid(
        'no circular imports between folders of core',
        { path: '^src/app/core/' },
        { circular: true },
      ),
      scope: 'folder',
    },
    forbid(
      'no circular imports',
      {},
      { circular: true, viaOnly: { dependencyTypesNot: ['type-only'] } },
    ),
    forbid(
      'every file must be used by the application or a test',
      { path: '^src/(main[.]ts|test-providers[.]ts|.*[.]spec[.]ts)$' },
      { path: '^src/app/', pathNot: '[.]spec[.]ts$', reachable: false },
    ),
    forbid('every import must exist', {}, { couldNotResolve: true }),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '[.]d[.]ts$' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.json' },
    enhancedResolveOptions: {
      exportsFields: ['exports'],
      conditionNames: ['import', 'default', 'types'],
      extensions: ['.ts', '.js', '.mjs', '.json'],
    },
  },
};
