/*
 * Runs the help service against in-memory fakes: opened links land in `opened`, the mask state of
 * each appliance in `toggles`, and `kind` decides the platform. The first two are emptied before
 * each test, so tests that press keys start unmasked. Within a test the order of presses matters,
 * since each masked or plain code flips the state.
 */
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { ExternalLinks } from '../../platform/external-links/external-links';
import { Phone, PhoneKind } from '../../platform/phone/phone';
import { IrSignal } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { HelpService } from './help.service';

describe('HelpService', () => {
  const opened: string[] = [];
  const toggles: Record<string, boolean> = {};
  let kind: PhoneKind = 'android';
  let help: HelpService;

  beforeEach(() => {
    opened.length = 0;
    for (const appliance of Object.keys(toggles)) delete toggles[appliance];
    TestBed.configureTestingModule({
      providers: [
        provideIonicAngular(),
        { provide: ExternalLinks, useValue: { open: (link: string) => opened.push(link) } },
        {
          provide: Phone,
          useValue: {
            // A getter, so that a test can change `kind` after the service has been created.
            get kind() {
              return kind;
            },
          },
        },
        {
          provide: LocalService,
          useValue: {
            getMaskToggle: (appliance: string) => toggles[appliance],
            setMaskToggle: (appliance: string, flag: boolean) => (toggles[appliance] = flag),
          },
        },
      ],
    });
    help = TestBed.inject(HelpService);
  });

  it('opens links with encoded search terms', () => {
    const answer = help.goToGoogleSearch('Tom & Jerry #1');
    help.goToStreamingApps('YouTube', 'src:abc123:en');
    // Plain objects inherit 'toString', but it is no listed app, so it must open nothing and only
    // two links are expected below.
    help.goToStreamingApps('toString', 'src:abc123:en');
    expect(answer).toBe(false);
    expect(opened).toEqual([
      expect.stringMatching(/=Tom%20%26%20Jerry%20%231$/),
      expect.stringMatching(/watch\?v=abc123$/),
    ]);
  });

  it.each([
    '',
    'no link',
    'javascript:alert(1)',
    ' JavaScript:alert(1)',
    'file:///etc/hosts',
    'intent://scan',
  ])('does not open "%s"', (link) => {
    // URL parsing drops the leading space and lowercases the scheme, so ' JavaScript:' is refused
    // like 'javascript:'.
    help.goToAnyUrl(link);
    expect(opened).toEqual([]);
  });

  it('masks every second code of an appliance, also within a channel number', () => {
    const press = (signal: IrSignal) =>
      help.maskToggleOffline({ ir_app: 'tv', mask: '0xff', ...signal });
    expect(press({ code: '0x0f' }).code).toBe('0x0f');
    // The first press left the state at masked, so the three codes go masked, plain, masked, and
    // 0x0f ^ 0xff is 0xf0. The state ends at plain for the next press.
    expect(press({ codes: '0x0f,0x0f,0x0f' }).codes).toBe('0xf0,0x0f,0xf0');
    expect(press({ code: '0x0f' }).code).toBe('0x0f');
    expect(help.maskToggleOffline({ ir_app: 'other', code: '0x0f' }).code).toBe('0x0f');
  });

  it('sends a code that cannot be masked unchanged, but counts it', () => {
    const twice = (code: string, mask: string) =>
      [1, 2].map(() => help.maskToggleOffline({ ir_app: 'tv', mask, code }).code);
    // Two presses bring the state back to plain. Had a failed masking not been counted, the last
    // pair would start masked.
    expect(twice('0x0f', 'no number')).toEqual(['0x0f', '0x0f']);
    expect(twice('9000,4500', '0xff')).toEqual(['9000,4500', '9000,4500']);
    expect(twice('0x0f', '0xff')).toEqual(['0x0f', '0xf0']);
  });

  it('creates request bodies for infrared blasters on the LAN', () => {
    const key = { code: '0x20df', len: 32, protocol: 129, rpt_cnt: 0 };
    expect(help.getIrOfflineObject(key, 1)).toBe(
      'type=protocol&irdata={"codes":["0x20df"],"proto":"129","length":32,"repeat":1}',
    );
    // Without type 3, 'ac' sends the raw form, padding the repeat count to 2 digits, the length to
    // 4 and both sequences to 3.
    const raw = { code: '1,2', len: 68, first_seq_len: 34, sec_seq_len: 34, freq: 38, rpt_cnt: 1 };
    expect(help.getIrOfflineObject(raw, 'ac')).toBe(
      'type=ircustom&rawlen=68&rawStr=01:0068:034:034:38:1,2&raw=anything',
    );
    // Type 3 sends the settings themselves; protocol 117 becomes 17, as ids from 117 to 179 lose
    // 100 unless listed otherwise.
    const state = { type: 3, protocol: 117, t: 24, f: 'FAN_LOW', p: 'ON', m: 'COOL' };
    expect(help.getIrOfflineObject(state, 'ac')).toBe(
      'type=protocol&irdata={"proto":"17","t":24,"f":"FAN_LOW","p":"ON","m":"COOL","pAc":1,"codes":["x"]}',
    );
  });

  it('maps exactly eighty protocols to those of the blasters', () => {
    const numbers = Array.from({ length: 300 }, (_, id) => Number(help.get_protocol(id) ?? 0));
    // The 18 listed ids and the 63 from 117 to 179 have one in common, 129, which leaves 80.
    expect(numbers.filter(Boolean)).toHaveLength(80);
    expect([3, 12, 128, 179].map(help.get_protocol)).toEqual(['6', '6', '28', '79']);
    // Checksum of the blasters' own table: the sum of each id multiplied by its number.
    expect(numbers.reduce((sum, number, id) => sum + id * number, 0)).toBe(486_052);
  });

  it('returns the platform only on phones', () => {
    kind = 'browser';
    expect(help.constructPayloadForSwitchToChannelLogs('p', 'c', 'x').platform).toBeNull();
    kind = 'ios';
    expect(help.constructPayloadForSwitchToChannelLogs('p', 'c', 'x').platform).toBe('ios');
  });
});
