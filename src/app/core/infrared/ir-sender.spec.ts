import { TestBed } from '@angular/core/testing';
import { Sound } from '../../platform/sound/sound';
import { Say } from '../dialogs/say.service';
import { Codeset } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { BlasterReachability } from './blaster-reachability';
import { IrSender } from './ir-sender';

const codeset: Codeset = {
  _id: 'c',
  type: 1,
  protocol: 101,
  len: 32,
  mask: '0x800',
  keys: [{ UP: '0x10', DOWN: '0x20', 1: '0x1', 2: '0x2' }],
};
const info = { wifi_local_name: 'blaster.local', apikey: 'K' };
const target = { ir_app: 'tv', device: 'blaster', userdevice: 'record', codesetId: 'c' };
const remote = { ...target, codeset, info };

describe('KeySender', () => {
  let local: LocalService;
  let sender: IrSender;
  /** What left the phone: by which road, and its code. */
  let sent: string[];
  /** The words that the user read. */
  let said: string[];
  let answer: (path: string, signal: AbortSignal) => Promise<Response>;
  let roads: { isHeard: boolean | undefined; isAtHome: boolean };

  beforeEach(async () => {
    localStorage.clear();
    [sent, said] = [[], []];
    roads = { isHeard: true, isAtHome: true };
    vi.stubGlobal('fetch', (url: string, { body, signal }: RequestInit) => {
      signal!.throwIfAborted();
      const [road] = /ircustom|switch_to|custom.ir/.exec(url) ?? [];
      const codes = /"codes?":\[?"([^"]+)"/.exec(body as string)?.[1];
      if (road) sent.push(`${road === 'custom/ir' ? 'home' : 'cloud'} ${codes}`);
      return answer(url, signal!);
    });
    const sound = { load: () => undefined, play: async () => undefined };
    const words = {
      alert: (head: string) => said.push(head),
      toast: (key: string) => said.push(key),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: Sound, useValue: sound },
        { provide: Say, useValue: { ...words, text: (key: string) => key } },
        {
          provide: BlasterReachability,
          useValue: {
            isOnlineViaCloud: () => roads.isHeard,
            isOnLan: async () => roads.isAtHome,
            noteLanResult: () => undefined,
          },
        },
      ],
    });
    local = TestBed.inject(LocalService);
    sender = TestBed.inject(IrSender);
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    local.setLocalIp('blaster.local', '10.0.0.9');
    await local.setToken('old');
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  const unable = 'common.unableToCommunicate';
  const cases: [
    heard: boolean | undefined,
    atHome: boolean,
    cloud: number,
    taken: string[],
    wentOut: boolean,
    word?: string,
  ][] = [
    [true, true, 200, ['cloud'], true],
    [false, true, 200, ['home'], true],
    [undefined, false, 200, ['cloud'], true],
    // The cloud does not reach it, and so the signal cannot have arrived.
    [true, true, 424, ['cloud', 'home'], true],
    [true, false, 424, ['cloud'], false, unable],
    [undefined, false, 424, ['cloud'], false, unable],
    [false, false, 200, [], false, unable],
    // It may have sent it all the same.
    [true, true, 500, ['cloud'], false, 'HttpStatus.500'],
  ];
  it.each(cases)(
    'heard: %s, at home: %s, the cloud answers %i: takes %j',
    async (isHeard, isAtHome, status, taken, wentOut, word) => {
      roads = { isHeard, isAtHome };
      answer = async (url) =>
        Response.json({}, { status: url.includes('10.0.0.9') ? 200 : status });
      expect(await sender.press(remote, 'UP')).toBe(wentOut);
      // The appliance would take the same code, masked or not, for a key that is held.
      expect(sent).toEqual(taken.map((road) => `${road} 0x10`));
      expect(said).toEqual(word ? [word] : []);
    },
  );

  it('alternates the codes of quick presses, also when each of them looks at home first', async () => {
    roads = { isHeard: undefined, isAtHome: false };
    answer = async () => Response.json({});
    await Promise.all([sender.press(remote, 'UP'), sender.press(remote, 'UP')]);
    expect(sent).toEqual(['cloud 0x10', 'cloud 0x810']);
  });

  it('gives up what is not answered, and sends nothing of it later', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const signedIn = Promise.withResolvers<void>();
    answer = async (url) => {
      if (url.includes('ircustom')) return Response.json({}, { status: 401 });
      await signedIn.promise;
      return Response.json({ token: 'new', user: { _id: 'U' } });
    };
    const press = sender.press(remote, 'UP');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await press).toBe(false);
    expect(said).toEqual(['Gateway.lostAnswer']);
    signedIn.resolve();
    await vi.advanceTimersByTimeAsync(1000);
    expect(sent).toEqual(['cloud 0x10']);
  });

  it('repeats after a new sign-in the key that was refused, not a later one', async () => {
    const signedIn = Promise.withResolvers<void>();
    let refused = 0;
    answer = async (url) => {
      if (url.includes('authenticate')) {
        await signedIn.promise;
        return Response.json({ token: 'new', user: { _id: 'U' } });
      }
      return Response.json({}, { status: refused++ ? 200 : 401 });
    };
    const first = sender.press(remote, 'UP');
    const second = sender.press(remote, 'DOWN');
    expect(await second).toBe(true);
    signedIn.resolve();
    expect(await first).toBe(true);
    // Masked: 0x20 with 0x800.
    expect(sent).toEqual(['cloud 0x10', 'cloud 0x820', 'cloud 0x10']);
  });

  it('dials at home digit by digit, and not on after one that was lost', async () => {
    roads.isHeard = false;
    const { mask: _, ...plain } = codeset;
    const box = { ...remote, codeset: plain };
    answer = async () => new Response('{}');
    expect(await sender.dial(box, { channelid: '121' })).toBe(true);
    expect(sent.splice(0)).toEqual(['home 0x1', 'home 0x2', 'home 0x1']);
    answer = async () => {
      if (sent.length > 1) throw new Error('Gone');
      return new Response('{}');
    };
    expect(await sender.dial(box, { channelid: '121' })).toBe(false);
    expect(sent).toEqual(['home 0x1', 'home 0x2']);
    expect(said).toEqual([unable]);
  });
});
