import { existsSync, globSync, readFileSync } from 'node:fs';

export type PhoneKind = 'android' | 'ios';

interface Method {
  name: string;
  /** How the page receives results: by promise, by repeated callback or not at all. */
  rtype?: string | undefined;
}

/** A plugin as the native side declares it. */
export interface Plugin {
  name: string;
  methods: Method[];
  /** The native source code for this platform, to find options that nothing reads. */
  source: string;
}

type Declared = Omit<Plugin, 'source'>;

const read = (file: string) => readFileSync(file, 'utf8');

/** The plugin that a Java or Kotlin class declares, if any. */
function declaredOnAndroid(source: string): Declared[] {
  const annotation =
    /@CapacitorPlugin(?:\s*\(([\s\S]*?)\)\s*(?=\n\s*(?:public|class|open|internal|@)))?/;
  const told = annotation.exec(source);
  const owner = /^\s*(?:public |open |internal )*class (\w+)[^{]*(?:extends|:)\s*Plugin\b/m;
  const className = owner.exec(source)?.[1];
  if (!told || !className) return [];
  const method =
    /@PluginMethod(?:\(([^)]*)\))?\s*(?:@\w+(?:\([^)]*\))?\s*)*(?:public\s+void|(?:override\s+|open\s+)*fun)\s+(\w+)/g;
  const methods = Array.from(source.matchAll(method), ([, options = '', name = '']) => ({
    name,
    rtype: options.includes('NONE')
      ? undefined
      : options.includes('CALLBACK')
        ? 'callback'
        : 'promise',
  }));
  return [{ name: /name\s*=\s*"(\w+)"/.exec(told[1] ?? '')?.[1] ?? className, methods }];
}

function declaredOnIphone(source: string): Declared[] {
  const name = /jsName(?:\s*:\s*String)?\s*=\s*"(\w+)"/.exec(source)?.[1];
  const method =
    /(?:CAPPluginMethod|\.init)\(\s*(?:name:\s*"|#selector\()(\w+)(?:",\s*returnType:\s*CAPPluginReturn(\w+))?/g;
  const methods = Array.from(source.matchAll(method), ([, name = '', returned = 'Promise']) => ({
    name,
    rtype: returned === 'None' ? undefined : returned.toLowerCase(),
  }));
  return name ? [{ name, methods }] : [];
}

const kinds = {
  android: {
    own: ['node_modules/@capacitor/android/capacitor', 'android/app'],
    files: 'src/main/**/*.{java,kt}',
    declared: declaredOnAndroid,
  },
  ios: { own: ['node_modules/@capacitor/ios'], files: '**/*.swift', declared: declaredOnIphone },
};

/** Methods that every plugin has without declaring them. */
const inherited: Method[] = [
  { name: 'addListener' },
  { name: 'removeListener' },
  { name: 'removeAllListeners', rtype: 'promise' },
  { name: 'checkPermissions', rtype: 'promise' },
  { name: 'requestPermissions', rtype: 'promise' },
];

/** The folders with the native source code. */
function foldersOf(kind: PhoneKind): string[] {
  const { dependencies } = JSON.parse(read('package.json')) as { dependencies: object };
  const plugins = Object.keys(dependencies)
    .filter((name) => !/^@capacitor\/(android|ios|core)$/.test(name))
    .map((name) => `node_modules/${name}/${kind}`);
  return [...kinds[kind].own, ...plugins.filter((folder) => existsSync(folder))];
}

const known = new Map<PhoneKind, Plugin[]>();

/** The installed plugins of a platform, read from their native source code. */
export function pluginsOf(kind: PhoneKind): Plugin[] {
  const { files, declared } = kinds[kind];
  const pluginsIn = (folder: string) => {
    const sources = globSync(`${folder}/${files}`).map(read);
    return sources.flatMap(declared).map(({ name, methods }) => {
      const rest = inherited.filter((one) => !methods.some((own) => own.name === one.name));
      return { name, methods: [...methods, ...rest], source: sources.join('\n') };
    });
  };
  const plugins = known.get(kind) ?? foldersOf(kind).flatMap(pluginsIn);
  known.set(kind, plugins);
  return plugins;
}
