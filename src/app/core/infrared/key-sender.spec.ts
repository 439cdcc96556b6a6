import { TestBed } from '@angular/core/testing';
import { Sound } from '../../platform/sound/sound';
import { Codeset } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { KeySender } from './key-sender';

const codeset: Codeset = {
  _id: 'c',
  type: 1,
  protocol: 101,
  len: 32,
  mask: '0x800',
  keys: [{ UP: '0x10', DOWN: '0x20' }],
};
const info = { wifi_local_name: 'blaster.local', apikey: 'K' };
const target = { ir_app: 'tv', device: 'blaster', userdevice: 'record', codesetId: 'c' };
const remote = { ...target, codeset, info };

describe('KeySender', () => {
  let local: LocalService;
  let sender: KeySender;
  /** What left the phone: to the cloud a record, to the blaster a form. */
  let sent: unknown[];
  let answer: (path: string) => Promise<Response>;

  beforeEach(async () => {
    localStorage.clear();
    sent = [];
    vi.stubGlobal('fetch', (url: string, { body }: RequestInit) => {
      if (/ircustom|custom\/ir/.test(url)) sent.push(body);
      return answer(url);
    });
    const sound = { load: () => undefined, play: async () => undefined };
    TestBed.configureTestingModule({ providers: [{ provide: Sound, useValue: sound }] });
    local = TestBed.inject(LocalService);
    sender = TestBed.inject(KeySender);
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    await local.setToken('old');
  });
  afterEach(() => vi.unstubAllGlobals());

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
    const first = sender.press(remote, 'UP', 'online');
    const second = sender.press(remote, 'DOWN', 'online');
    expect(await second).toBe(true);
    signedIn.resolve();
    expect(await first).toBe(true);
    const codes = sent.map((body) => (JSON.parse(body as string) as { code: string }).code);
    // Masked: 0x20 with 0x800.
    expect(codes).toEqual(['0x10', '0x820', '0x10']);
  });

  it('sends at home only where it knows the blaster', async () => {
    answer = async () => new Response('{}');
    expect(await sender.press(remote, 'UP', 'offline')).toBe(false);
    expect(await sender.press({ ...remote, info: undefined }, 'UP', 'offline')).toBe(false);
    expect(sent).toEqual([]);
    local.setLocalIp('blaster.local', '10.0.0.9');
    expect(await sender.press(remote, 'UP', 'offline')).toBe(true);
    // The second press of the appliance, and so with the mask.
    const form = '{"codes":["0x810"],"proto":"1","length":32,"repeat":1}';
    expect(sent).toEqual([`type=protocol&irdata=${form}`]);
  });
});
