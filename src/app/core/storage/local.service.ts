import { inject, Service, signal } from '@angular/core';
import { Phone } from '../../platform/phone/phone';
import { PushProvider } from '../../platform/push/push-provider';
import { EventsService } from '../events.service';
import { User, UserLoginObject } from '../model/user';
import { CacheStoreService, lasting } from './cache-store.service';
import { startingHome } from './ensure-home';
import { Secrets } from './secrets';

export type InternetStatus = 'online' | 'offline';

export interface UserPrefs {
  sound: boolean;
  vibration: boolean;
  temp: 'c' | 'f';
}

export interface LockBattery {
  battery: number;
  timestamp: number;
}

/** How a group of lights looked last; `tempColor` is "K" and the colour temperature in kelvin. */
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

/** What else is the phone's and not its user's. */
const ofThePhone = ['hasSeenTutorial', 'prefs', 'wubo_internet', 'wubo_meta', 'wubo_noti_ids'];

type Claims = { is_demo?: number | string; homes?: string[] } & Record<string, unknown>;

/** The small state that the application keeps on the phone: session, homes, preferences, devices' addresses. */
@Service()
export class LocalService {
  private readonly ps = inject(CacheStoreService);
  private readonly secrets = inject(Secrets);
  private readonly events = inject(EventsService);
  private readonly push = inject(PushProvider);
  private readonly phone = inject(Phone);

  private token = '';
  /** Addresses as the cloud lists them, beside those that the home network announced. */
  private listedIps: Record<string, string> = {};

  // Session

  getToken = () => this.token;

  async setToken(token: string | null): Promise<void> {
    await this.ps.setPlainData('wubook', token ?? '');
    this.token = token ?? '';
  }

  async storeTokenInVar(): Promise<void> {
    this.token = (await this.ps.getPlainData<string>('wubook').catch(() => '')) ?? '';
  }

  decodeToken(): Claims {
    try {
      const claims = this.token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/');
      const bytes = Uint8Array.from(atob(claims), (letter) => letter.charCodeAt(0));
      return JSON.parse(new TextDecoder().decode(bytes)) as Claims;
    } catch {
      return {};
    }
  }

  isDemoUser = () => Number(this.decodeToken().is_demo) === 1;
  getHomesFromToken = () => this.decodeToken().homes ?? [];

  getUser = () => kept<Partial<User>>('user', {});
  setUser = (user: Partial<User>) => write('user', user);

  getUserLoginObject = () => this.secrets.get('wubo_UserLoginObject');
  setUserLoginObject = (login: UserLoginObject | '') =>
    this.secrets.set('wubo_UserLoginObject', login);

  /** Leaves nothing that the next user of this phone could read or use. */
  async logout(): Promise<void> {
    for (const key of Object.keys(localStorage))
      if (!lasting.has(key) && !ofThePhone.includes(key)) localStorage.removeItem(key);
    sessionStorage.removeItem('tyLl');
    this.listedIps = {};
    this.secrets.clear();
    this.setUserLoginObject('');
    await this.ps.forget();
    await this.setToken('');
    await this.secrets.saved;
    await this.push.removeExternalUserId().catch(() => undefined);
  }

  // Homes

  getCurrentHome(): string | undefined {
    const current = localStorage.getItem('current_home');
    if (current) return current;
    const home = startingHome(this.getUser());
    if (home) {
      this.setDefaultHome(home);
      this.setCurrentHome(home);
    }
    return home;
  }

  setCurrentHome = (home: string | null | undefined) => writeId('current_home', home);
  getDefaultHome = () => localStorage.getItem('default_home');
  setDefaultHome = (home: string | null | undefined) => writeId('default_home', home);

  // Connectivity

  private readonly statusSet = signal(0);
  /** Templates and what they are computed from follow its change. */
  getInternetStatus = () => {
    this.statusSet();
    return localStorage.getItem('wubo_internet') as InternetStatus | null;
  };

  setInternetStatus(status: InternetStatus) {
    if (status === this.getInternetStatus()) return;
    if (status === 'online') this.events.publish('wubo_internet', 'online');
    localStorage.setItem('wubo_internet', status);
    this.statusSet.update((times) => times + 1);
  }

  getUseOfflineMode = () => localStorage.getItem('offline_mode_ovr') === '1';
  setUseOfflineMode = (use: boolean) => localStorage.setItem('offline_mode_ovr', use ? '1' : '0');

  /** How many outputs of a home were on, off and out of reach when somebody last looked. */
  getCounts = (home: string) => map<OutputCounts>('wubo_counts')[home];
  setCounts = (home: string, counts: OutputCounts) => write('wubo_counts', { [home]: counts });

  /** What the sensors of a home told then, by their devices' ids. */
  getMeasured = <Told>(home: string) => map<Record<string, Told>>('wubo_measured')[home] ?? {};
  setMeasured = (home: string, told: object) => write('wubo_measured', { [home]: told });

  // Devices

  /** Without an address nobody knows any more where the device is, until it is seen again. */
  setLocalIp(name: string, address: string) {
    if (!address) this.listedIps = { ...this.listedIps, [name]: '' };
    write('wubo_domainMap', withSole(map<string>('wubo_domainMap'), name, address));
  }

  getLocalIp(name: string): string | undefined {
    const address = map<string>('wubo_domainMap')[name] || this.listedIps[name];
    return address || (this.phone.kind === 'ios' ? name : undefined);
  }

  /** Resolves when the addresses count. */
  updateDomainMap2(): Promise<unknown> {
    return this.ps
      .getPlainData<string>('wubo_domainMap2')
      .then((text) => (this.listedIps = parsed<Record<string, string>>(text) ?? this.listedIps))
      .catch((error: unknown) => console.error('The list of addresses cannot be read', error));
  }

  setSecret(device: string, secret = '') {
    const known = this.secrets.get('wubo_deviceMap') ?? {};
    // Asked before each request to a device, of which a home may have hundreds.
    if ((known[device] ?? '') !== secret)
      this.secrets.set('wubo_deviceMap', withSole(known, device, secret));
  }

  getSecret = (device: string) => this.secrets.get('wubo_deviceMap')?.[device] || undefined;

  setDeviceID2 = (device: string, id2: string) =>
    write('wubo_deviceId2', withSole(map<string>('wubo_deviceId2'), device, id2));
  getDeviceID2 = (device: string) => map<string>('wubo_deviceId2')[device] || undefined;

  getLockBatteryLevel = () =>
    localStorage.getItem('lock_details') === null ? null : map<LockBattery>('lock_details');
  setLockBatteryLevel = (battery: number, lock: string, timestamp: number) =>
    write('lock_details', { ...map('lock_details'), [lock]: { battery, timestamp } });

  // Remotes and programme guide

  getCurrentAcStatus = <State>(appliance: string) => read<State>(`wubo_ac${appliance}`);
  setCurrentAcStatus = (appliance: string, state: unknown) => write(`wubo_ac${appliance}`, state);

  getMaskToggle = (appliance: string) => map<boolean>('wubo_toggleMap')[appliance];
  setMaskToggle = (appliance: string, flag: boolean) =>
    write('wubo_toggleMap', { ...map('wubo_toggleMap'), [appliance]: flag });

  getEpgLangs = () => localStorage.getItem('wubo_epg_langs');
  setEpgLangs = (languages?: string | string[] | null) =>
    localStorage.setItem('wubo_epg_langs', String(languages ?? ''));

  getEpgTypes = () => read<{ key: string; value: unknown }[]>('wubo_epg_types');
  setEpgTypes = (types: string) => localStorage.setItem('wubo_epg_types', types);

  saveLocalChannelNumbers({ provider_id, channel_id, channel_no }: ChannelNumber) {
    const numbers = map<Record<string, string>>('localChannelNums');
    const provider = { ...numbers[provider_id], [channel_id]: channel_no };
    write('localChannelNums', { ...numbers, [provider_id]: provider });
  }

  /** All of a provider's numbers, or the one of a channel: "" when the provider has none at all. */
  getLocalChannelNumbers(provider: string): Record<string, string>;
  getLocalChannelNumbers(provider: string, channel: string): string | undefined;
  getLocalChannelNumbers(provider: string, channel?: string) {
    const numbers = map<Record<string, string>>('localChannelNums')[provider];
    if (!channel) return numbers ?? {};
    return numbers ? numbers[channel] : '';
  }

  // Application

  getTemp = () => this.secrets.get('wubo_temp');
  setTemp = (text: string) => this.secrets.set('wubo_temp', text);

  getMetaData = () => localStorage.getItem('wubo_meta');
  setMetaData = (text: string) => localStorage.setItem('wubo_meta', text);

  getOneSignalIds = () => read<{ userId?: string } & Record<string, unknown>>('wubo_noti_ids');
  setOneSignalIds = (ids: object) => write('wubo_noti_ids', ids);

  getBackButtonOverride = () => kept<boolean>('back_override', false) === true;
  setBackButtonOverride = (override: boolean) => write('back_override', override);
  getErrorReportOverride = () => kept<boolean>('err_override', false) === true;
  setErrorReportOverride = (override: boolean) => write('err_override', override);

  getCurrentTab = () => localStorage.getItem('tab') ?? '-1';
  setCurrentTab(index?: number | null) {
    if (index !== undefined && index !== null) localStorage.setItem('tab', String(index));
  }

  private readonly prefsSet = signal(0);
  /** Templates that show a preference follow its change. */
  getUserPrefs = () => {
    this.prefsSet();
    return kept<UserPrefs>('prefs', { sound: true, vibration: true, temp: 'c' });
  };
  setUserPrefs = <Key extends keyof UserPrefs>(key: Key, value: UserPrefs[Key]) => {
    write('prefs', { ...this.getUserPrefs(), [key]: value });
    this.prefsSet.update((times) => times + 1);
  };

  getGroup = (key: string) => kept<GroupLook>(key, {});

  /** A part of the look that is not given, or zero, stays as it was. */
  setGroup(key: string, look: GroupLook) {
    const known = read<GroupLook>(key);
    const { myColor, tempColor, brightness } = look;
    const given = Object.entries({ myColor, tempColor, brightness }).filter(([, value]) => value);
    write(key, known ? { ...known, ...Object.fromEntries(given) } : look);
  }

  getTyLastLogin(account: string): number {
    const stored = sessionStorage.getItem('tyLl') ?? '';
    return stored.startsWith(`${account}_`) ? Number(stored.slice(account.length + 1)) || 0 : 0;
  }
  setTyLastLoginAsNow = (account: string) =>
    sessionStorage.setItem('tyLl', `${account}_${Date.now()}`);
}

function parsed<Value>(text: string | null | undefined): Value | null {
  try {
    return JSON.parse(text ?? 'null') as Value | null;
  } catch {
    return null;
  }
}

const read = <Value>(key: string) => parsed<Value>(localStorage.getItem(key));
const write = (key: string, value: unknown) => localStorage.setItem(key, JSON.stringify(value));
const map = <Value>(key: string) => read<Record<string, Value>>(key) ?? {};

/** The stored value; when there is none the fallback is stored. */
function kept<Value>(key: string, fallback: Value): Value {
  if (localStorage.getItem(key) === null) write(key, fallback);
  return read<Value>(key) ?? fallback;
}

function writeId(key: string, id: string | null | undefined) {
  if (id) localStorage.setItem(key, id);
  else localStorage.removeItem(key);
}

/** A value belongs to one name alone: whoever had it before loses it. */
function withSole(known: Record<string, string>, name: string, value: string) {
  const others = Object.entries(known).map(
    ([key, had]) => [key, had === value ? '' : had] as const,
  );
  return { ...Object.fromEntries<string>(others), [name.replace(/\.$/, '')]: value };
}
