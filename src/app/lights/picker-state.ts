import { computed, DestroyRef, effect, inject, Service, signal, untracked } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { isHex, levelToPercent } from '../core/utils/colours';
import { stripCachePrefix } from '../core/utils/record-ids';
import { HomeRecords } from '../core/homes/home-records';
import { GroupControl, SwitchAppliance } from '../core/model/device';
import { LightReport } from '../core/model/device-message';
import { Err, Ok } from '../core/model/http-error';
import { GroupLook, LocalService } from '../core/storage/local.service';
import {
  brightnessWord,
  colourWord,
  LightType,
  LightWord,
  lookOfGroup,
  lookOfLight,
  temperatureWord,
  whiteWord,
} from './light-actions';
import { lightOrders } from './light-orders';
import { LightPattern, patternText, shownPatterns } from './light-patterns';
import { LightSetting } from './light-setting';
import { kelvinIn } from './temperature';

const restMs = 700;
const isSet = (flag: unknown) => flag === true || Number(flag) === 1;

/** What the colour picker shows of one light, or of a group as if it were one, and what it tells them. */
@Service({ autoProvided: false })
export class PickerState {
  private readonly local = inject(LocalService);
  private readonly orders = lightOrders();
  private readonly records = inject(HomeRecords);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);

  readonly types = signal<readonly LightType[]>([]);
  readonly type = signal<LightType>('colors');
  readonly colour = new LightSetting(
    '#ffffff',
    (value, ok, err) => this.sendColour(value, ok, err),
    restMs,
  );
  /** "K" and the kelvin; empty when nobody knows. */
  readonly temperature = new LightSetting('', (value, ok, err) => {
    const agreed = this.keeping({ current_color: value }, ok);
    this.send(temperatureWord(value), agreed, err, { tempColor: value });
  });
  /** In per cent. */
  readonly brightness = new LightSetting(0, (value, ok, err) => {
    const agreed = this.keeping({ current_dimm: value }, ok);
    this.send(brightnessWord(value), agreed, err, { brightness: value });
  });
  readonly playing = signal<LightPattern | undefined>(undefined);
  /** The pattern whose command is on its way. */
  readonly starting = signal<LightPattern | undefined>(undefined);

  readonly light = signal<LiveSwitch | undefined>(undefined);
  readonly group = signal<GroupControl | undefined>(undefined);
  /** Those of the group that are known. */
  readonly members = signal<readonly LiveSwitch[]>([]);
  /** The light's record, as the home holds it now. */
  readonly output = computed(() => {
    const record = this.light()?.record();
    return record && (this.records.find('switches', stripCachePrefix(record._id)) ?? record);
  });
  /** Somebody has deleted the light meanwhile. */
  readonly isGone = computed(() => {
    const device = this.light()?.device;
    return !!device && this.records.isGone('devices', device.listed().recordId);
  });
  private readonly report = computed(() => this.light()?.device.lightState());
  /** It shines white, whatever colour the wheel shows. */
  private isWhite = false;

  constructor() {
    effect(() => {
      const report = this.report();
      if (report) untracked(() => this.take(report));
    });
    // The last choice counts, also when the screen is closed right after it.
    inject(DestroyRef).onDestroy(() => {
      this.colour.flush();
      this.brightness.flush();
    });
  }

  openLight(light: LiveSwitch) {
    this.light.set(light);
    this.records.refresh(['devices'], 60_000);
    const { device, switchNo } = light;
    const { current_color, current_dimm, switch_attribute_struct } = this.output() ?? {};
    const channels = device.listed().info.device_Type?.switch_attribute_struct?.[switchNo - 1];
    const { types, first } = lookOfLight(channels ?? switch_attribute_struct);
    this.types.set(types);
    this.type.set(first);
    this.colour.told(isHex(device.colour() ?? String(current_color)) || '#ffffff');
    if (kelvinIn(current_color)) this.temperature.told(current_color as string);
    if (first === 'www') this.brightness.told(current_dimm ?? 0);
    this.orders.ask([light]);
  }

  openGroup(group: GroupControl, members: readonly LiveSwitch[]) {
    const look = this.local.getGroup(`grp_${group._id}`);
    const { types, first } = lookOfGroup(
      members.map(({ record }) => record()?.switch_attribute_struct),
    );
    this.types.set(types);
    this.type.set(first);
    const { hexString } = Object(look.myColor) as { hexString?: string };
    if (hexString) this.colour.told(hexString);
    if (look.tempColor) this.temperature.told(look.tempColor);
    if (look.brightness) this.brightness.told(look.brightness);
    this.group.set(group);
    this.members.set(members);
    this.orders.ask(members);
  }

  /** The user turned to another way of lighting; white lights up at once. */
  turnTo(type: LightType) {
    this.type.set(type);
    this.colour.drop();
    if (type !== 'white') return;
    this.isWhite = true;
    this.send(whiteWord);
  }

  /** A named colour; the one that is shown already is no news to the light. */
  chooseMood(colour: string) {
    if (this.isWhite || this.playing() || colour !== this.colour.value())
      this.colour.choose(colour);
    this.playing.set(undefined);
  }

  /** The cloud has agreed to these changes of the light's record. */
  change(changes: Partial<SwitchAppliance>) {
    const output = this.output();
    if (output) this.records.change('switches', stripCachePrefix(output._id), changes);
  }

  /** Its report has neither the kelvin nor, while it is off, the brightness. */
  private keeping = (changes: Partial<SwitchAppliance>, ok: Ok<unknown>) => (answer: unknown) => {
    this.change(changes);
    ok(answer);
  };

  play(pattern: LightPattern) {
    if (this.starting() === pattern) return;
    this.colour.drop();
    this.starting.set(pattern);
    const ended = (playing: boolean) => {
      if (this.starting() !== pattern) return;
      this.starting.set(undefined);
      if (playing) this.preview(pattern);
    };
    const word: LightWord = {
      type: 'SHOW_PATTERNS',
      value: patternText(pattern.pattern),
      transitionTime: pattern.transitionTime ?? 0,
      ...(pattern._id && { patternId: pattern._id }),
    };
    this.send(
      word,
      () => ended(true),
      () => ended(false),
    );
  }

  stop() {
    const word = { type: 'STOP_PATTERNS', value: this.colour.value() };
    this.send(word, () => this.playing.set(undefined));
  }

  /** Switches the lights of the group, or sets their dimmers. */
  switchGroup = (on: 0 | 1 | null, level: number | null) =>
    this.orders.switchGroup(this.group()!, on, level, this.colour.value());

  private sendColour(value: string, ok: Ok<unknown>, err: Err) {
    const light = this.light();
    const agreed = (answer: unknown) => {
      this.isWhite = false;
      ok(answer);
    };
    if (light && !light.device.isOnlineViaBroker()) {
      err();
      this.records.refresh(['devices']);
      void this.alert.showConfirmWithCustomButtons(
        this.say.translate('common.unableToCommunicate'),
        this.say.translate('common.unableToCommunicate2'),
        [{ text: this.say.translate('CommandRoad.ok'), role: 'cancel' }],
      );
    } else this.send(colourWord(value), agreed, err, { myColor: { hexString: value } });
  }

  private send(
    word: LightWord,
    ok: Ok<unknown> = () => undefined,
    err: Err = () => undefined,
    look: GroupLook = {},
  ) {
    const [group, light] = [this.group(), this.light()];
    if (group) this.orders.toGroup(group, this.members(), word, look, ok, err);
    else if (light) this.orders.toLight(light, word, ok, err);
  }

  /** One that is shown already goes on. */
  private preview(pattern: LightPattern) {
    const present = this.playing()?._id;
    if (!present || present !== pattern._id) this.playing.set(pattern);
  }

  /** Moves what is shown; sent back, it would have two phones push each other. */
  private take({ c, wc, p, pId, b }: LightReport) {
    const isWhite = isSet(wc);
    if (!isWhite && typeof c === 'string' && isHex(c)) this.colour.told(c);
    // Warm and cold are white as well, and a light that stays white does not keep the user from looking around.
    if (isWhite && !this.isWhite && this.type() === 'colors') this.type.set('white');
    this.isWhite = isWhite;
    if (!isSet(p)) this.playing.set(undefined);
    else if (pId) {
      const pattern = shownPatterns(this.output()?.patterns ?? []).find(({ _id }) => _id === pId);
      if (pattern) this.preview(pattern);
    }
    // Lights that are off say 0.
    const level =
      b === undefined || b === null || b === 0 ? undefined : levelToPercent(b as string);
    if (level! >= 0 && level! <= 100) this.brightness.told(level!);
  }
}
