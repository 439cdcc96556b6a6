/*
 * Checks which signals leave the phone for a key or a channel number, in which order and with
 * which toggle bit, and what the user is told. A stubbed `fetch` records the signals in `sent` and
 * then returns what the test's `answer` gives; `messages` collects alerts and toasts. Reachability
 * is read from a variable at each call, so tests can change it midway, while the stored states and
 * settings are the real ones.
 */
import { TestBed } from '@angular/core/testing';
import { Sound } from '../../platform/sound/sound';
import { Say } from '../dialogs/say.service';
import { Codeset } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { AcStates } from './ac-states';
import { BlasterReachability } from './blaster-reachability';
import { IrSender } from './ir-sender';

/**
 * The mask is the toggle bit: with it 0x10 becomes 0x810, so two presses of one key differ.
 */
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

describe('IrSender', () => {
  let local: LocalService;
  let sender: IrSender;
  /** The signals that left the phone: transport and code. */
  let sent: string[];
  // Heads of alerts and keys of toasts, in the order they were shown.
  let messages: string[];
  let answer: (path: string, signal: AbortSignal) => Promise<Response>;
  let reachability: { isOnlineViaCloud: boolean | undefined; isOnLan: boolean };

  beforeEach(async () => {
    localStorage.clear();
    sent = [];
    messages = [];
    reachability = { isOnlineViaCloud: true, isOnLan: true };
    vi.stubGlobal('fetch', (url: string, { body, signal }: RequestInit) => {
      // An aborted request fails here, before it is recorded, so `sent` contains only what really
      // went out.
      signal!.throwIfAborted();
      // Other addresses, such as that of the sign-in, are answered but not recorded. The dot in
      // the last alternative matches the slash of `custom/ir`, the path on the LAN.
      const [path] = /ircustom|switch_to|custom.ir/.exec(url) ?? [];
      // Takes a single code or the first of a list.
      const codes = /"codes?":\[?"([^"]+)"/.exec(body as string)?.[1];
      // Recorded before the answer is known, so a signal that is refused or lost counts as well.
      if (path) sent.push(`${path === 'custom/ir' ? 'lan' : 'cloud'} ${codes}`);
      return answer(url, signal!);
    });
    const sound = { load: () => undefined, play: async () => undefined };
    const say = {
      alert: (head: string) => messages.push(head),
      toast: (key: string) => messages.push(key),
      translate: (key: string) => key,
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: Sound, useValue: sound },
        { provide: Say, useValue: say },
        {
          provide: BlasterReachability,
          useValue: {
            isOnlineViaCloud: () => reachability.isOnlineViaCloud,
            isOnLan: async () => reachability.isOnLan,
            noteLanResult: () => undefined,
          },
        },
      ],
    });
    local = TestBed.inject(LocalService);
    sender = TestBed.inject(IrSender);
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    // Belongs to the `wifi_local_name` in `info`. Requests to this address are the ones over the
    // LAN, by which an `answer` can tell them from those to the cloud.
    local.setLocalIp('blaster.local', '10.0.0.9');
    await local.setToken('old');
  });
  // Fake timers and the stubbed `fetch` are global and would otherwise carry over into the next
  // test.
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  const unable = 'common.unableToCommunicate';
  // The cloud goes first unless it is known not to reach the blaster. The LAN takes over only
  // where a second signal cannot double the press, so 424 leads to it and 500 does not.
  const cases: [
    isOnlineViaCloud: boolean | undefined,
    isOnLan: boolean,
    cloudStatus: number,
    transports: string[],
    isSent: boolean,
    message?: string,
  ][] = [
    [true, true, 200, ['cloud'], true],
    [false, true, 200, ['lan'], true],
    [undefined, false, 200, ['cloud'], true],
    // 424: the signal has certainly not arrived.
    [true, true, 424, ['cloud', 'lan'], true],
    [true, false, 424, ['cloud'], false, unable],
    [undefined, false, 424, ['cloud'], false, unable],
    [false, false, 200, [], false, unable],
    // The signal may have been sent.
    [true, true, 500, ['cloud'], false, 'HttpStatus.500'],
  ];
  it.each(cases)(
    'online via cloud: %s, on the LAN: %s, response %i of the cloud: sends over %j',
    async (isOnlineViaCloud, isOnLan, status, transports, isSent, message) => {
      reachability = { isOnlineViaCloud, isOnLan };
      answer = async (url) =>
        Response.json({}, { status: url.includes('10.0.0.9') ? 200 : status });
      expect(await sender.press(remote, 'UP')).toBe(isSent);
      // The toggle bit is the same for all transports: the appliance gets one press.
      expect(sent).toEqual(transports.map((transport) => `${transport} 0x10`));
      expect(messages).toEqual(message ? [message] : []);
    },
  );

  it('alternates the toggle bit of quick presses, also when each checks the LAN first', async () => {
    reachability = { isOnlineViaCloud: undefined, isOnLan: false };
    answer = async () => Response.json({});
    // Both presses start before either has sent. If they took the toggle bit from the same earlier
    // state, both would send 0x10 and the appliance could take them for one long press.
    await Promise.all([sender.press(remote, 'UP'), sender.press(remote, 'UP')]);
    expect(sent).toEqual(['cloud 0x10', 'cloud 0x810']);
  });

  it('times out without a response, and sends nothing later', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
    const signedIn = Promise.withResolvers<void>();
    answer = async (url) => {
      // The key is refused and the sign-in that follows hangs, so the time runs out between the
      // refusal and a repetition.
      if (url.includes('ircustom')) return Response.json({}, { status: 401 });
      await signedIn.promise;
      return Response.json({ token: 'new', user: { _id: 'U' } });
    };
    const press = sender.press(remote, 'UP');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await press).toBe(false);
    expect(messages).toEqual(['CloudRequests.lostAnswer']);
    // The sign-in succeeds only now, after the press has been reported as failed. A repetition at
    // this point would surprise the user, so `sent` must keep its single entry.
    signedIn.resolve();
    await vi.advanceTimersByTimeAsync(1000);
    expect(sent).toEqual(['cloud 0x10']);
  });

  it('repeats a refused key after a new sign-in, but not a later one', async () => {
    const signedIn = Promise.withResolvers<void>();
    let refused = 0;
    answer = async (url) => {
      if (url.includes('authenticate')) {
        await signedIn.promise;
        return Response.json({ token: 'new', user: { _id: 'U' } });
      }
      // Only the first signal is refused: `refused` is 0 then, and later ones get 200.
      return Response.json({}, { status: refused++ ? 200 : 401 });
    };
    const first = sender.press(remote, 'UP');
    const second = sender.press(remote, 'DOWN');
    // Awaited while the sign-in is still open, which shows that a later key does not wait for the
    // refused one. The repetition below keeps its own code 0x10 and takes no new toggle bit.
    expect(await second).toBe(true);
    signedIn.resolve();
    expect(await first).toBe(true);
    // 0x20 with the toggle bit 0x800.
    expect(sent).toEqual(['cloud 0x10', 'cloud 0x820', 'cloud 0x10']);
  });

  it('dials digit by digit over the LAN, and stops after a lost digit', async () => {
    reachability.isOnlineViaCloud = false;
    // Without a mask the codes go out unchanged, so the digit 1 is 0x1 both times.
    const { mask: _, ...plain } = codeset;
    const box = { ...remote, codeset: plain };
    answer = async () => new Response('{}');
    expect(await sender.dial(box, { channelid: '121' })).toBe(true);
    expect(sent.splice(0)).toEqual(['lan 0x1', 'lan 0x2', 'lan 0x1']);
    answer = async () => {
      // The second digit is already recorded when its request fails; the third must not follow, or
      // the box would get a wrong number.
      if (sent.length > 1) throw new Error('Gone');
      return new Response('{}');
    };
    expect(await sender.dial({ ...box, ir_app: 'other' }, { channelid: '121' })).toBe(false);
    expect(sent).toEqual(['lan 0x1', 'lan 0x2']);
    expect(messages).toEqual([unable]);
  });

  it('finishes a channel number, pauses and dials the newest, while single keys go at once', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    reachability.isOnlineViaCloud = false;
    answer = async () => new Promise((done) => setTimeout(() => done(new Response('{}')), 100));
    const { mask: _, ...plain } = codeset;
    const box = { ...remote, codeset: plain };
    const first = sender.dial(box, { channelid: '11' });
    await vi.advanceTimersByTimeAsync(50);
    // Both arrive while the first digit of 11 is unanswered. 12 is replaced by 22 before its turn,
    // so it resolves to false without a message.
    const others = ['12', '22'].map((channelid) => sender.dial(box, { channelid }));
    const key = sender.press(box, 'UP');
    await vi.advanceTimersByTimeAsync(1500);
    // Sorted because the place of the single key between the digits does not matter. Nothing of 22
    // is there yet, as the pause after 11 still lasts.
    expect(sent.splice(0).toSorted()).toEqual(['lan 0x1', 'lan 0x1', 'lan 0x10']);
    expect(await key).toBe(true);
    await vi.advanceTimersByTimeAsync(3000);
    expect(sent).toEqual(['lan 0x2', 'lan 0x2']);
    expect(await Promise.all([first, ...others])).toEqual([true, false, true]);
    expect(messages).toEqual([]);
  });

  it('sends channels one after another, only the newest of those that wait, and sets the toggle bit then', async () => {
    const first = Promise.withResolvers<Response>();
    // The signal is recorded before this runs, so a length of 1 means the first channel, whose
    // answer is held back.
    answer = async () => (sent.length === 1 ? first.promise : Response.json({}));
    const command = (channelid: string, codes: string) => ({
      channelid,
      codes,
      ir_app: 'tv',
      mask: codeset.mask,
    });
    const channels = ['0x1', '0x2', '0x3'].map((code, at) =>
      sender.dial(remote, command(String(at), code)),
    );
    // The first channel has to be on its way before it is answered, while the other two wait
    // behind it.
    await vi.waitFor(() => expect(sent).toHaveLength(1));
    first.resolve(Response.json({}));
    expect(await Promise.all(channels)).toEqual([true, false, true]);
    // The dropped channel uses up no toggle bit: 0x3 goes out second and becomes 0x803. Had the
    // bit been set at the call, the third would have been 0x3 again.
    expect(sent).toEqual(['cloud 0x1', 'cloud 0x803']);
    expect(messages).toEqual([]);
  });

  it('stores what an air conditioner was told, and nothing that was not sent', async () => {
    const ac = { ...remote, codeset: { _id: 'c', type: 3, is_ac: true } };
    const states = TestBed.inject(AcStates);
    // After this failure the state must not count as sent, although the key was tried.
    answer = async () => Response.json({}, { status: 500 });
    await sender.press(ac, 'POWER OFF');
    expect(states.findSent('tv', 'c')).toBeUndefined();
    answer = async () => Response.json({});
    await sender.press(ac, 'POWER OFF');
    expect(states.findSent('tv', 'c')).toMatchObject({ power_set: 'OFF' });
  });

  it('continues the alternation of a test when the appliance is added', async () => {
    answer = async () => Response.json({});
    await sender.press({ ...remote, ir_app: 'TEMP_IR_APP_NOT_ADDED_YET' }, 'UP');
    // Hands the toggle state of the temporary appliance to the added one; starting afresh, the
    // next press would repeat 0x10.
    sender.adoptTest('tv');
    await sender.press(remote, 'UP');
    expect(sent).toEqual(['cloud 0x10', 'cloud 0x810']);
  });
});
