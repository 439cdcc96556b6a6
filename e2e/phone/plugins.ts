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
function readAndroidPlugin(source: string): Declared[] {
  const annotation =
    /@CapacitorPlugin(?:\s*\(([\s\S]*?)\)\s*(?=\n\s*(?:public|class|open|internal|@)))?/;
  const annotationMatch = annotation.exec(source);
  const classPattern = /^\s*(?:public |open |internal )*class (\w+)[^{]*(?:extends|:)\s*Plugin\b/m;
  const className = classPattern.exec(source)?.[1];
  if (!annotationMatch || !className) return [];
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
  return [{ name: /name\s*=\s*"(\w+)"/.exec(annotationMatch[1] ?? '')?.[1] ?? className, methods }];
}

function readIosPlugin(source: string): Declared[] {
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
    nativePackages: ['node_modules/@capacitor/android/capacitor', 'android/app'],
    files: 'src/main/**/*.{java,kt}',
    readPlugins: readAndroidPlugin,
  },
  ios: {
    nativePackages: ['node_modules/@capacitor/ios'],
    files: '**/*.swift',
    readPlugins: readIosPlugin,
  },
};

/** Methods that every plugin has without declaring them. */
const inheritedMethods: Method[] = [
  { name: 'addListener' },
  { name: 'removeListener' },
  { name: 'removeAllListeners', rtype: 'promise' },
  { name: 'checkPermissions', rtype: 'promise' },
  { name: 'requestPermissions', rtype: 'promise' },
];

/** The folders with the native source code. */
function findSourceFolders(kind: PhoneKind): string[] {
  const { dependencies } = JSON.parse(read('package.json')) as { dependencies: object };
  const plugins = Object.keys(dependencies)
    .filter((name) => !/^@capacitor\/(android|ios|core)$/.test(name))
    .map((name) => `node_modules/${name}/${kind}`);
  return [...kinds[kind].nativePackages, ...plugins.filter((folder) => existsSync(folder))];
}

const cachedPlugins = new Map<PhoneKind, Plugin[]>();

/** The installed plugins of a platform, read from their native source code. */
export function pluginsOf(kind: PhoneKind): Plugin[] {
  const { files, readPlugins } = kinds[kind];
  const pluginsIn = (folder: string) => {
    const sources = globSync(`${folder}/${files}`).map(read);
    return sources.flatMap(readPlugins).map(({ name, methods }) => {
      const missingMethods = inheritedMethods.filter(
        (one) => !methods.some((own) => own.name === one.name),
      );
      return { name, methods: [...methods, ...missingMethods], source: sources.join('\n') };
    });
  };
  const plugins = cachedPlugins.get(kind) ?? findSourceFolders(kind).flatMap(pluginsIn);
  cachedPlugins.set(kind, plugins);
  return plugins;
}
