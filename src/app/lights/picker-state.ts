import { computed, DestroyRef, effect, inject, Service, signal, untracked } from '@angular/core';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { LiveSwitch } from '../core/devices/live-device';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { isHex, whitePercent } from '../core/help/colours';
import { GroupControl } from '../core/model/device';
import { LightReport } from '../core/model/device-message';
import { Err, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { GroupLook, LocalService } from '../core/storage/local.service';
import {
  brightnessWord,
  colourWord,
  LightType,
  LightWord,
  lookOfGroup,
  lookOfLight,
  membersByLight,
  temperatureWord,
  whiteWord,
} from './light-actions';
import { LightPattern, patternText, shownPatterns } from './light-patterns';
import { Setting } from './setting';
import { kelvinIn } from './temperature';

const restMs = 700;
const isSet = (flag: unknown) => flag === true || Number(flag) === 1;

/** What the colour picker shows of one light, or of a group as if it were one, and what it tells them. */
@Service({ autoProvided: false })
export class PickerState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);

  readonly types = signal<readonly LightType[]>([]);
  readonly type = signal<LightType>('colors');
  readonly colour = new Setting(
    '#ffffff',
    (value, ok, err) => this.sendColour(value, ok, err),
    restMs,
  );
  /** "K" and the kelvin; empty when nobody knows. */
  readonly temperature = new Setting('', (value, ok, err) =>
    this.send(temperatureWord(value), ok, err, { tempColor: value }),
  );
  /** In per cent. */
  readonly brightness = new Setting(0, (value, ok, err) =>
    this.send(brightnessWord(value), ok, err, { brightness: value }),
  );
  readonly playing = signal<LightPattern | undefined>(undefined);
  /** The pattern whose command is on its way. */
  readonly starting = signal<LightPattern | undefined>(undefined);

  readonly light = signal<LiveSwitch | undefined>(undefined);
  private readonly group = signal<GroupControl | undefined>(undefined);
  private readonly report = computed(() => this.light()?.device.look());
  private wasWhite = false;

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
    const { device, no, record } = light;
    const { current_color, current_dimm, switch_attribute_struct } = record() ?? {};
    const channels = device.about().info.device_Type?.switch_attribute_struct?.[no - 1];
    const { types, first } = lookOfLight(channels ?? switch_attribute_struct);
    this.types.set(types);
    this.type.set(first);
    this.colour.told(isHex(device.colour() ?? String(current_color)) || '#ffffff');
    if (kelvinIn(current_color)) this.temperature.told(current_color as string);
    if (first === 'www') this.brightness.told(current_dimm ?? 0);
    this.light.set(light);
    this.ask([light]);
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
    this.ask(members);
  }

  /** The user turned to another way of lighting, which lights up at once. */
  turnTo(type: LightType) {
    this.type.set(type);
    if (type === 'colors') this.colour.choose(this.colour.value());
    else this.colour.drop();
    if (type === 'white') this.send(whiteWord);
  }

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
  switchGroup(on: 0 | 1 | null, level: number | null) {
    const ignore = () => undefined;
    this.ds.postGroupControl(
      {
        act_type: 'switch',
        switch_state: on,
        dimm_value: level === 100 ? 99 : level,
        value: this.colour.value(),
        ...this.membersOf(this.group()!),
      },
      ignore,
      ignore,
    );
  }

  private membersOf = ({ _id, devices }: GroupControl) => ({
    groupControl_id: _id,
    UDid_dict: membersByLight(devices),
  });

  private ask(lights: readonly LiveSwitch[]) {
    for (const { id, about } of new Set(lights.map(({ device }) => device)))
      this.mqtt.unsafePublish(id, about().info.encryptKey);
  }

  private sendColour(value: string, ok: Ok<unknown>, err: Err) {
    const light = this.light();
    if (light && !light.device.heard()) {
      err();
      void this.alert.showConfirmWithCustomButtons(
        this.say.text('common.unableToCommunicate'),
        this.say.text('common.unableToCommunicate2'),
        [{ text: this.say.text('CommandRoad.ok'), role: 'cancel' }],
      );
    } else this.send(colourWord(value), ok, err, { myColor: { hexString: value } });
  }

  /** A group does not report as one: how it looked last is remembered here. */
  private send(
    word: LightWord,
    ok: Ok<unknown> = () => undefined,
    err: Err = () => undefined,
    look: GroupLook = {},
  ) {
    const [group, light] = [this.group(), this.light()];
    if (group) {
      const agreed = (answer: unknown) => {
        this.local.setGroup(`grp_${group._id}`, look);
        ok(answer);
      };
      // When one cannot be reached, the others have obeyed all the same: the choice stays.
      const refused = () => ok(undefined);
      this.ds.postGroupControl({ ...word, ...this.membersOf(group) }, agreed, refused, true);
    } else if (light) {
      const ud_id = light.record()?.UDid || light.device.about().recordId;
      this.ds.postChangeLightsColor({ ...word, ud_id }, ok, err);
    }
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
    if (isWhite && !this.wasWhite && this.type() === 'colors') this.type.set('white');
    this.wasWhite = isWhite;
    if (!isSet(p)) this.playing.set(undefined);
    else if (pId) {
      const patterns = shownPatterns(this.light()?.record()?.patterns ?? []);
      const pattern = patterns.find(({ _id }) => _id === pId);
      if (pattern) this.preview(pattern);
    }
    // Lights that are off say 0.
    const level = b === undefined || b === null || b === 0 ? undefined : whitePercent(b as string);
    if (level! >= 0 && level! <= 100) this.brightness.told(level!);
  }
}
