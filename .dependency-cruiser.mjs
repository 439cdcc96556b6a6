const features =
  'homes|dashboard|rooms|switches|onboarding|device-settings|remotes|tv-guide|scenes|schedules|workflows|locks|cameras|lights|sensors|support|voice';

/** The inner folders of large features, in the order of who uses whom. */
const plans = {
  locks: ['operation', 'credentials', 'settings', 'setup', 'frame'],
  remotes: ['list', 'setup', 'custom', 'remote'],
  'tv-guide': ['tabs', 'channel', 'programme', 'box'],
};

const forbid = (name, from, to) => ({ name, severity: 'error', from, to });

export default {
  forbidden: [
    forbid(
      'platform imports no other folder of the application',
      { path: '^src/app/platform' },
      { path: '^src/', pathNot: '^src/app/platform' },
    ),
    forbid(
      'only platform knows the phone and its SDKs',
      { path: '^src/app/(?!platform)' },
      { path: 'node_modules/(@capacitor|@aparajita|@capgo|@capawesome|@onesignal)' },
    ),
    forbid(
      'core imports core and platform',
      { path: '^src/app/core' },
      { path: '^src/app/', pathNot: '^src/app/(core|platform)' },
    ),
    forbid(
      'ui imports core',
      { path: '^src/app/ui' },
      { path: '^src/app/', pathNot: '^src/app/(core|ui)' },
    ),
    forbid(
      'a feature opens another one by its modals only',
      { path: `^src/app/(${features})/` },
      {
        path: '^src/app/',
        pathNot: ['^src/app/(core|platform|ui)', '^src/app/$1/', '[.]modals[.]ts$'],
      },
    ),
    ...Object.entries(plans).flatMap(([feature, folders]) =>
      folders
        .slice(1)
        .map((folder, at) =>
          forbid(
            `${feature}/${folder} is used by the folders before it`,
            { path: `^src/app/${feature}/${folder}/` },
            { path: `^src/app/${feature}/(${folders.slice(0, at + 1).join('|')})/` },
          ),
        ),
    ),
    forbid(
      'shell loads features on demand',
      { path: '^src/app/shell' },
      { path: `^src/app/(${features})/`, pathNot: '[.](modals|routes)[.]ts$', dynamic: false },
    ),
    forbid(
      'both sides of a wire are written apart',
      { path: '^(simulator|e2e|tools)' },
      { path: '^src' },
    ),
    forbid(
      'the application knows no simulator',
      { path: '^src' },
      { path: '^(simulator|e2e|tools)' },
    ),
    {
      ...forbid(
        'no way back between the folders of core',
        { path: '^src/app/core/' },
        { circular: true },
      ),
      scope: 'folder',
    },
    forbid('no cycles', {}, { circular: true, viaOnly: { dependencyTypesNot: ['type-only'] } }),
    forbid(
      'every file is reached by the application or a test',
      { path: '^src/(main[.]ts|test-providers[.]ts|.*[.]spec[.]ts)$' },
      { path: '^src/app/', pathNot: '[.]spec[.]ts$', reachable: false },
    ),
    forbid('nothing is imported that is not there', {}, { couldNotResolve: true }),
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
