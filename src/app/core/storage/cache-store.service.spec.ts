/*
 * Runs the cache on in-memory files and checks what its callers rely on: the layout of the keys,
 * copying, the order of operations and encryption. Documents go in through the cache's own methods
 * and come back through `getADoc`, while the encryption test also reads and writes the raw file.
 * The files outlive the service, so that a second call of `start` acts like a restart of the
 * application with the same data.
 */
import { TestBed } from '@angular/core/testing';
import { MemoryFile } from '../../../test-providers';
import { KEY_VALUE_FILES, KeyValueFile } from '../../platform/key-value-file';
import { CACHE_DICT, CacheStoreService } from './cache-store.service';
import { Secrets } from './secrets';

describe('CacheStoreService', () => {
  const files: Record<string, KeyValueFile> = {};
  // Resetting the module drops the cache with its key and recent reads, whereas `files` hands the
  // same file to the next instance.
  const start = () => {
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [
        {
          provide: KEY_VALUE_FILES,
          useValue: (name: string) => (files[name] ??= new MemoryFile()),
        },
      ],
    });
    return TestBed.inject(CacheStoreService);
  };
  // A failed read gives undefined rather than a list, so that it cannot pass for an empty family.
  const ids = async (ps: CacheStoreService, type: string, owner: string) =>
    (await ps.getADoc<{ _id: string }>(type, owner))?.map(({ _id }) => _id);

  let ps: CacheStoreService;
  beforeEach(() => {
    localStorage.clear();
    for (const name in files) delete files[name];
    ps = start();
  });

  // A plain `room_id` takes the place of the document's own id: room X with `room_id` R gets the
  // key `room_H_R`. An object or null does not, so that A and S keep their ids.
  const documents: [type: string, owner: string, doc: object, key: string][] = [
    ['provider', '1', {}, 'provider_1_'],
    ['provider', '1', { _id: 'zversion' }, 'provider_1_zversion'],
    ['provider', '1', { _id: 'xrev' }, 'provider_1_xrev'],
    ['provider', '12', {}, 'provider_12_'],
    ['remote_meta', 'H', { _id: 'A', room_id: { _id: 'R' } }, 'remote_meta_H_A'],
    ['remote_meta2', 'H', {}, 'remote_meta2_H_'],
    ['switches', 'R', { _id: 'S', room_id: null }, 'switches_R_S'],
    ['switches_deviceMeta', 'R', {}, 'switches_deviceMeta_R_'],
    ['room', 'H', { _id: 'X', room_id: 'R' }, 'room_H_R'],
    ['channel', 'names', {}, 'channel_names_'],
    ['channel', 'Langs', {}, 'channel_Langs_'],
  ];
  // Keys are expected in sorted order, not in that of adding: "xrev" comes before "zversion". The
  // codeset is found by its exact key, as `codeset_C` lacks the "_" with which the range of its
  // family starts.
  const families: [type: string, owner: string, keys: string[]][] = [
    ['provider', '1', ['provider_1_', 'provider_1_xrev', 'provider_1_zversion']],
    ['provider', '12', ['provider_12_']],
    ['remote_meta', 'H', ['remote_meta_H_A']],
    ['switches', 'R', ['switches_R_S']],
    ['room', 'H', ['room_H_R']],
    ['channel', '', ['channel_Langs_', 'channel_names_']],
    ['codeset', 'C', ['codeset_C']],
    ['room', 'elsewhere', []],
  ];
  it.each(families)(
    'keeps documents of type %s and owner "%s" apart from others',
    async (type, owner, keys) => {
      await Promise.all(documents.map(([kind, id, doc]) => ps.add(kind, id, doc)));
      await ps.downloadRemote({ _id: 'C' });
      expect(await ids(ps, type, owner)).toEqual(keys);

      await ps.removeAll(type, owner);
      const left = await Promise.all(families.map((each) => ids(ps, each[0], each[1])));
      // `keys` is the same array as in the table, so that comparing by identity empties the
      // expectation of the removed family alone.
      expect(left).toEqual(families.map((each) => (each[2] === keys ? [] : each[2])));
    },
  );

  it('does not modify the documents of its callers', async () => {
    const lamp = { _id: 'S', name: 'Lamp' };
    // The text to store is made before the call returns, so that the new name comes too late for
    // it.
    const stored = ps.replaceAll('switches', 'R', [lamp]);
    lamp.name = 'Fan';
    await stored;
    expect(lamp).toEqual({ _id: 'S', name: 'Fan' });
    expect(await ps.getADoc('switches', 'R')).toEqual([{ _id: 'switches_R_S', name: 'Lamp' }]);
  });

  it('applies operations in the order of the calls, whatever the size of the values', async () => {
    // Encrypting the long text takes longest, yet it must not land after "new". The read was
    // called before the clearing and still gets "new"; the one after it finds nothing.
    void ps.setCacheData(CACHE_DICT.DASHBOARD, 'x'.repeat(5_000_000));
    void ps.setCacheData(CACHE_DICT.DASHBOARD, 'new');
    const read = ps.getCacheData(CACHE_DICT.DASHBOARD);
    void ps.clearCache();
    expect(await read).toBe('new');
    expect(await ps.getCacheData(CACHE_DICT.DASHBOARD)).toBeUndefined();
  });

  it('overwrites a stored codeset only if forced', async () => {
    const codeset = (version: number) => ({ _id: 'C', version });
    const version = async () =>
      (await ps.getADoc<{ version: number }>('codeset', 'C'))?.map((stored) => stored.version);
    await ps.downloadRemote(codeset(1));
    await ps.downloadRemote(codeset(2));
    expect(await version()).toEqual([1]);
    await ps.downloadRemote(codeset(3), true);
    expect(await version()).toEqual([3]);
  });

  it('is encrypted, survives a restart and is erased at sign-out', async () => {
    await ps.add('mqtt', 'H', { pass: 'secret' });
    await ps.setCacheData(CACHE_DICT.APP_LANGUAGE, 'hi');
    const raw = await files.wubo_cache!.read({ from: '', below: '\uffff' });
    expect(new TextDecoder().decode(raw[0] as Uint8Array)).not.toContain('secret');

    // The next instance can decrypt the file only with the saved key.
    await TestBed.inject(Secrets).whenSaved;
    ps = start();
    expect(await ps.getADoc('mqtt', 'H')).toEqual([{ _id: 'mqtt_H_', pass: 'secret' }]);

    // The old bytes are put back afterwards: they fail to decrypt with the new key and are
    // skipped, which gives an empty list instead of an error.
    await ps.eraseAll();
    // A restored copy of the file must be unreadable, too.
    await files.wubo_cache!.write({ put: [['mqtt_H_', raw[0]]] });
    expect(await ps.getADoc('mqtt', 'H')).toEqual([]);
    await TestBed.inject(Secrets).whenSaved;
    ps = start();
    expect(await ps.getADoc('mqtt', 'H')).toEqual([]);
    expect(await ps.getCacheData(CACHE_DICT.APP_LANGUAGE)).toBe('hi');
  });
});
