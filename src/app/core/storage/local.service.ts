import { inject, Service, signal } from '@angular/core';
import { Phone } from '../../platform/phone/phone';
import { PushProvider } from '../../platform/push/push-provider';
import { EventsService } from '../events.service';
import { User, UserLoginObject } from '../model/user';
import { CacheStoreService, phoneCacheKeys } from './cache-store.service';
import { initialHome } from './ensure-home';
import { Secrets } from './secrets';

export type InternetStatus = 'online' | 'offline';

export interface UserPrefs {
  sound: boolean;
  vibration: boolean;
  temp: 'c' | 'f';
}

/** A command to a lock, and when it was sent by the clock. */
export interface SentLockCommand {
  locked: boolean;
  atMs: number;
}

export interface LockBattery {
  battery: number;
  timestamp: number;
}

/** The last state of a group of lights. `tempColor` is "K" followed by the kelvin. */
export interface GroupLook {
  myColor?: unknown;
  tempColor?: string;
  brightness?: number;
}

export interface OutputCounts {
  on: number;
  off: number;
  unreachable: number;
}

export interface ChannelNumber {
  provider_id: string;
  channel_id: string;
  channel_no: string;
}

/** Further keys that are kept at sign-out, as they belong to the phone. */
const phoneKeys = [
  'hasSeenTutorial',
  'prefs',
  'wubo_internet',
  'wubo_lock_commands',
  'wubo_meta',
  'wubo_noti_ids',
];

type TokenClaims = { is_demo?: number | string; homes?: string[] } & Record<string, unknown>;

/** Small values stored on the phone: session, homes, preferences and devices' addresses. */
@Service()
export class LocalService {
  private readonly ps = inject(CacheStoreService);
  private readonly secrets = inject(Secrets);
  private readonly events = inject(EventsService);
  private readonly push = inject(PushProvider);
  private readonly phone = inject(Phone);

  /** Undefined until it was loaded or set. The storage may be full: what is in memory counts. */
  private token: string | undefined;
  /** Device addresses from the cloud, used where none was discovered on the LAN. */
  private cloudIps: Record<string, string> = {};

  // Session

  getToken = () => this.token ?? '';

  /** Rejects if it could not be stored; it is used until the application is closed all the same. */
  async setToken(token: string | null): Promise<void> {
    this.token = token ?? '';
    await this.ps.setPlainData('wubook', this.token);
  }

  async storeTokenInVar(): Promise<void> {
    const stored = await this.ps.getPlainData<string>('wubook').catch(() => '');
    this.token ??= stored ?? '';
  }

  /**
   * Reads again what the secure storage did not return at the start. Resolves to whether the previous session
   * could not be restored there; if it is back, there is a token now.
   */
  async retryStart(): Promise<boolean> {
    await this.secrets.whenLoaded;
    const hadFailed = this.secrets.isUnread('wubo_cacheKey');
    await this.secrets.load();
    if (!hadFailed) return false;
    this.ps.reloadKey();
    this.token = undefined;
    await this.storeTokenInVar();
    return true;
  }

  decodeToken(): TokenClaims {
    try {
      const claims = this.getToken().split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/');
      const bytes = Uint8Array.from(atob(claims), (letter) => letter.charCodeAt(0));
      return JSON.parse(new TextDecoder().decode(bytes)) as TokenClaims;
    } catch {
      return {};
    }
  }

  isDemoUser = () => Number(this.decodeToken().is_demo) === 1;
  getHomesFromToken = () => this.decodeToken().homes ?? [];

  getUser = () => readOrStore<Partial<User>>('user', {});
  /** Returns whether it could be stored; it is used until the application is closed all the same. */
  setUser = (user: Partial<User>) => writeJson('user', user);

  getUserLoginObject = () => this.secrets.get('wubo_UserLoginObject');
  /** Null if it cannot be read: without a session it is ''. */
  async loadUserLoginObject() {
    await this.secrets.readAgain();
    const login = this.getUserLoginObject();
    // It may also never have been stored.
    return login ?? (this.secrets.isUnread('wubo_UserLoginObject') ? null : '');
  }
  setUserLoginObject = (login: UserLoginObject | '') =>
    this.secrets.set('wubo_UserLoginObject', login);

  /** Removes everything that the next user of this phone could read or use. */
  async logout(): Promise<void> {
    // First, as what follows may fail: the next user must not get these notifications.
    this.push.removeExternalUserId();
    this.token = '';
    for (const key of [...Object.keys(localStorage), ...unstoredTexts.keys()])
      if (!phoneCacheKeys.has(key) && !phoneKeys.includes(key)) removeText(key);
    sessionStorage.removeItem('tyLl');
    this.cloudIps = {};
    this.secrets.clear();
    this.setUserLoginObject('');
    await this.ps.eraseAll();
    await this.setToken('');
    await this.secrets.whenSaved;
  }

  // Homes

  getCurrentHome(): string | undefined {
    const current = readText('current_home');
    if (current) return current;
    const home = initialHome(this.getUser());
    if (home) {
      this.setDefaultHome(home);
      this.setCurrentHome(home);
    }
    return home;
  }

  setCurrentHome = (home: string | null | undefined) => writeOrRemove('current_home', home);
  getDefaultHome = () => readText('default_home');
  setDefaultHome = (home: string | null | undefined) => writeOrRemove('default_home', home);

  // Connectivity

  private readonly statusVersion = signal(0);
  /** Reads a signal, so that templates update when the status changes. */
  getInternetStatus = () => {
    this.statusVersion();
    return readText('wubo_internet') as InternetStatus | null;
  };

  setInternetStatus(status: InternetStatus) {
    if (status === this.getInternetStatus()) return;
    if (status === 'online') this.events.publish('wubo_internet', 'online');
    writeText('wubo_internet', status);
    this.statusVersion.update((times) => times + 1);
  }

  getUseOfflineMode = () => readText('offline_mode_ovr') === '1';
  setUseOfflineMode = (use: boolean) => writeText('offline_mode_ovr', use ? '1' : '0');

  /** The number of outputs per state when the home was last shown. */
  getCounts = (home: string) => readMap<OutputCounts>('wubo_counts')[home];
  setCounts = (home: string, counts: OutputCounts) => writeJson('wubo_counts', { [home]: counts });

  /** The last sensor readings of a home, by device id; a gas alarm must outlive a look at another home. */
  getSensorReadings = <Readings>(home: string) =>
    readMap<Record<string, Readings>>('wubo_measured')[home] ?? {};
  setSensorReadings = (home: string, readings: object) =>
    writeJson('wubo_measured', { ...readMap('wubo_measured'), [home]: readings });

  // Devices

  /** An empty address means that the device has left it, also if the cloud still lists it. */
  setLocalIp(name: string, address: string) {
    if (!address) this.cloudIps = { ...this.cloudIps, [name]: '' };
    writeJson('wubo_domainMap', assignUnique(readMap<string>('wubo_domainMap'), name, address));
  }

  getLocalIp(name: string): string | undefined {
    const address = readMap<string>('wubo_domainMap')[name] || this.cloudIps[name];
    return address || (this.phone.kind === 'ios' ? name : undefined);
  }

  /** Resolves when `getLocalIp` uses the stored addresses. */
  updateDomainMap2(): Promise<unknown> {
    return this.ps
      .getPlainData<string>('wubo_domainMap2')
      .then((text) => (this.cloudIps = parseJson<Record<string, string>>(text) ?? this.cloudIps))
      .catch((error: unknown) => console.error('Reading the device addresses failed', error));
  }

  setSecret(device: string, secret = '') {
    const secrets = this.secrets.get('wubo_deviceMap') ?? {};
    // Called before each request to a device: skip writes that change nothing.
    if ((secrets[device] ?? '') !== secret)
      this.secrets.set('wubo_deviceMap', assignUnique(secrets, device, secret));
  }

  getSecret = (device: string) => this.secrets.get('wubo_deviceMap')?.[device] || undefined;

  setDeviceID2 = (device: string, id2: string) =>
    writeJson('wubo_deviceId2', assignUnique(readMap<string>('wubo_deviceId2'), device, id2));
  getDeviceID2 = (device: string) => readMap<string>('wubo_deviceId2')[device] || undefined;

  getLockBatteryLevel = () =>
    readText('lock_details') === null ? null : readMap<LockBattery>('lock_details');
  setLockBatteryLevel = (battery: number, lock: string, timestamp: number) =>
    writeJson('lock_details', { ...readMap('lock_details'), [lock]: { battery, timestamp } });

  getSentLockCommands = () => readMap<SentLockCommand[]>('wubo_lock_commands');
  setSentLockCommands = (commands: Record<string, SentLockCommand[]>) =>
    writeJson('wubo_lock_commands', commands);

  // Remotes and programme guide

  getCurrentAcStatus = <State>(appliance: string) => readJson<State>(`wubo_ac${appliance}`);
  setCurrentAcStatus = (appliance: string, state: unknown) =>
    writeJson(`wubo_ac${appliance}`, state);

  getMaskToggle = (appliance: string) => readMap<boolean>('wubo_toggleMap')[appliance];
  setMaskToggle = (appliance: string, flag: boolean) =>
    writeJson('wubo_toggleMap', { ...readMap('wubo_toggleMap'), [appliance]: flag });

  getEpgLangs = () => readText('wubo_epg_langs');
  setEpgLangs = (languages?: string | string[] | null) =>
    writeText('wubo_epg_langs', String(languages ?? ''));

  getEpgTypes = () => readJson<{ key: string; value: unknown }[]>('wubo_epg_types');
  setEpgTypes = (types: string) => writeText('wubo_epg_types', types);

  saveLocalChannelNumbers({ provider_id, channel_id, channel_no }: ChannelNumber) {
    const numbers = readMap<Record<string, string>>('localChannelNums');
    const provider = { ...numbers[provider_id], [channel_id]: channel_no };
    writeJson('localChannelNums', { ...numbers, [provider_id]: provider });
  }

  /**
   * The user's channel numbers of a provider, or that of one channel: "" if the provider has none.
   */
  getLocalChannelNumbers(provider: string): Record<string, string>;
  getLocalChannelNumbers(provider: string, channel: string): string | undefined;
  getLocalChannelNumbers(provider: string, channel?: string) {
    const numbers = readMap<Record<string, string>>('localChannelNums')[provider];
    if (!channel) return numbers ?? {};
    return numbers ? numbers[channel] : '';
  }

  // Application

  getTemp = () => this.secrets.get('wubo_temp');
  setTemp = (text: string) => this.secrets.set('wubo_temp', text);

  getMetaData = () => readText('wubo_meta');
  setMetaData = (text: string) => writeText('wubo_meta', text);

  getOneSignalIds = () => readJson<{ userId?: string } & Record<string, unknown>>('wubo_noti_ids');
  setOneSignalIds = (ids: object) => writeJson('wubo_noti_ids', ids);

  getBackButtonOverride = () => readOrStore<boolean>('back_override', false) === true;
  setBackButtonOverride = (override: boolean) => writeJson('back_override', override);
  getErrorReportOverride = () => readOrStore<boolean>('err_override', false) === true;
  setErrorReportOverride = (override: boolean) => writeJson('err_override', override);

  getCurrentTab = () => readText('tab') ?? '-1';
  setCurrentTab(index?: number | null) {
    if (index !== undefined && index !== null) writeText('tab', String(index));
  }

  private readonly prefsVersion = signal(0);
  /** Reads a signal, so that templates update when a preference changes. */
  getUserPrefs = () => {
    this.prefsVersion();
    return readOrStore<UserPrefs>('prefs', { sound: true, vibration: true, temp: 'c' });
  };
  setUserPrefs = <Key extends keyof UserPrefs>(key: Key, value: UserPrefs[Key]) => {
    writeJson('prefs', { ...this.getUserPrefs(), [key]: value });
    this.prefsVersion.update((times) => times + 1);
  };

  getGroup = (key: string) => readOrStore<GroupLook>(key, {});

  /** Properties that are missing or zero keep their stored value. */
  setGroup(key: string, look: GroupLook) {
    const stored = readJson<GroupLook>(key);
    const { myColor, tempColor, brightness } = look;
    const given = Object.entries({ myColor, tempColor, brightness }).filter(([, value]) => value);
    writeJson(key, stored ? { ...stored, ...Object.fromEntries(given) } : look);
  }

  getTyLastLogin(account: string): number {
    const stored = sessionStorage.getItem('tyLl') ?? '';
    return stored.startsWith(`${account}_`) ? Number(stored.slice(account.length + 1)) || 0 : 0;
  }
  setTyLastLoginAsNow = (account: string) =>
    sessionStorage.setItem('tyLl', `${account}_${Date.now()}`);
}

function parseJson<Value>(text: string | null | undefined): Value | null {
  try {
    return JSON.parse(text ?? 'null') as Value | null;
  } catch {
    return null;
  }
}

/** Texts that `localStorage` had no room for: they are used until the application is closed. */
const unstoredTexts = new Map<string, string>();

const readText = (key: string) => unstoredTexts.get(key) ?? localStorage.getItem(key);

/** Returns whether there was room for it. */
function writeText(key: string, text: string): boolean {
  unstoredTexts.delete(key);
  try {
    localStorage.setItem(key, text);
    return true;
  } catch (error) {
    console.error(`${key} could not be stored`, error);
    unstoredTexts.set(key, text);
    return false;
  }
}

function removeText(key: string) {
  unstoredTexts.delete(key);
  localStorage.removeItem(key);
}

const readJson = <Value>(key: string) => parseJson<Value>(readText(key));
const writeJson = (key: string, value: unknown) => writeText(key, JSON.stringify(value));
const readMap = <Value>(key: string) => readJson<Record<string, Value>>(key) ?? {};

/** Returns the stored value. If there is none, stores and returns the fallback. */
function readOrStore<Value>(key: string, fallback: Value): Value {
  if (readText(key) === null) writeJson(key, fallback);
  return readJson<Value>(key) ?? fallback;
}

function writeOrRemove(key: string, id: string | null | undefined) {
  if (id) writeText(key, id);
  else removeText(key);
}

/** Sets a value that only one name can have: it is cleared for all others. */
function assignUnique(values: Record<string, string>, name: string, value: string) {
  const others = Object.entries(values).map(
    ([key, other]) => [key, other === value ? '' : other] as const,
  );
  return { ...Object.fromEntries<string>(others), [name.replace(/\.$/, '')]: value };
}
