/*
 * Tests the LAN commands down to the finished request: the HTTP service and the signing are real,
 * while the transport, storage, offline buffer and sound are replaced. The fake transport records
 * each request in `sent` and replies with whatever `answer` returns at that moment. Tests
 * therefore read `sent` for what went out and the observable for what came back.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, Observable } from 'rxjs';
import { LanResponse, LanHttp, LanRequest } from '../../platform/lan-http/lan-http';
import { Sound } from '../../platform/sound/sound';
import { LocalService } from '../storage/local.service';
import { LocalCommService } from './local-comm.service';
import { OfflineBuffer } from './offline-buffer.service';

describe('LocalCommService', () => {
  let comm: LocalCommService;
  let sent: LanRequest[];
  let answer: () => Promise<LanResponse>;
  // Rejects in each test, so the command rows also depend on a failed sound being caught.
  const play = vi.fn(() => Promise.reject(new Error('Nobody tapped yet')));

  beforeEach(() => {
    sent = [];
    answer = () => Promise.resolve({ status: 200, body: '{"relays":[0,1]}' });
    // Records the request before `answer` runs, so a request that fails is still counted.
    const request = (asked: LanRequest) => (sent.push(asked), answer());
    const local = {
      // Any other name yields undefined, which stops the call before it reaches the transport.
      getLocalIp: (name: string) => (name === 'lamp.local' ? '10.0.0.7' : undefined),
      getSecret: (device: string) => (device === 'lamp' ? 'S' : undefined),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: LanHttp, useValue: { request } },
        { provide: LocalService, useValue: local },
        { provide: OfflineBuffer, useValue: {} },
        { provide: Sound, useValue: { play } },
      ],
    });
    comm = TestBed.inject(LocalCommService);
    vi.spyOn(console, 'info').mockReturnValue(undefined);
    // Signing reads the clock, so the time is fixed. Only Date is faked; timers and promises keep
    // running as usual.
    vi.useFakeTimers({ toFake: ['Date'], now: 1734567890123 });
  });
  afterEach(() => vi.useRealTimers());

  // Belongs to the secret 'S', the apikey 'K1' and the fixed time above; changing one of them
  // calls for new values.
  const signature =
    '&meta=683d14f9adb1aee77b21daa2e0cdb3cda6b186ce61cb565bfc035ac438a2409b&meta1=345678901';
  // Sent for a device whose secret is not stored, such as 'stranger'. This differs from a ping
  // with `unsigned`, which adds no parameters at all, and from a URL without an apikey, which gets
  // none either.
  const unsigned = '&meta=-1&meta1=-1';
  const calls: [
    what: string,
    call: () => Observable<unknown>,
    method: string,
    url: string,
    body?: string,
  ][] = [
    [
      'switch',
      () => comm.sendSwitchSignal('lamp.local', 2, 1, 'K1', false, 'lamp'),
      'POST',
      `http://10.0.0.7/api/switch?apikey=K1${signature}`,
      'key=2&value=1',
    ],
    [
      'dimmer',
      () => comm.sendSwitchSignal('lamp.local', 2, 60, 'K1', true, 'lamp'),
      'POST',
      `http://10.0.0.7/api/switch?apikey=K1${signature}`,
      'key=2&value=60&is_dimmer=true',
    ],
    [
      'curtain',
      () => comm.sendCurtainSignal('lamp.local', 'control', -1, 'K1', 'stranger'),
      'POST',
      `http://10.0.0.7/api/curt?apikey=K1${unsigned}`,
      'key=control&value=-1',
    ],
    [
      'configuration',
      () => comm.sendConf('http://192.168.4.1', '/config', '{"ssid0":"a&b"}', 'lamp'),
      'POST',
      'http://192.168.4.1/config',
      'body={"ssid0":"a&b"}',
    ],
    [
      'ping',
      () => comm.pingDevice('http://', '10.0.0.7/api/switch?apikey=K1', 'lamp'),
      'GET',
      `http://10.0.0.7/api/switch?apikey=K1${signature}`,
    ],
    [
      'ping without a signature',
      () => comm.pingDevice('http://', '10.0.0.7/ping?apikey=K1', 'lamp', true),
      'GET',
      'http://10.0.0.7/ping?apikey=K1',
    ],
  ];
  it.each(calls)('%s', async (_what, call, method, url, body) => {
    expect(await firstValueFrom(call())).toEqual({ relays: [0, 1] });
    // Comparing the whole list also proves that exactly one request was sent. For the pings `body`
    // is undefined, which is what makes the request a GET.
    expect(sent).toEqual([expect.objectContaining({ method, url, body })]);
  });

  it('sends a command even if the click sound fails', async () => {
    await firstValueFrom(comm.sendRemoteSignal('lamp.local', 'K1', 'code=1', 'lamp'));
    expect(play).toHaveBeenCalledWith('irTrigger');
    expect(sent).toHaveLength(1);
  });

  it('rejects in one format for an unknown address, no response and an error response', async () => {
    // Requests start on subscription, so each `ask` uses the `answer` set just before it.
    const ask = (name: string) => firstValueFrom(comm.getConf(name, '/config?apikey=K1', 'lamp'));
    await expect(ask('lost.local')).rejects.toEqual({ status: 0, error: {} });
    expect(sent).toEqual([]);
    answer = () => Promise.reject(new TypeError('Failed to fetch'));
    await expect(ask('lamp.local')).rejects.toEqual({ status: 0, error: {} });
    // The sign-in page of a public network.
    answer = () => Promise.resolve({ status: 200, body: '\n <html></html>' });
    await expect(ask('lamp.local')).rejects.toEqual({ status: 0, error: {} });
    answer = () => Promise.resolve({ status: 403, body: '{"err":"signature"}' });
    // With a real response the status survives, and the body is passed on both parsed and as text,
    // so callers can read the device's reason.
    await expect(ask('lamp.local')).rejects.toEqual({
      status: 403,
      error: { err: 'signature' },
      _body: '{"err":"signature"}',
    });
  });
});
