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
  brightnessCommand,
  colourCommand,
  LightCommand,
  lightCommands,
  temperatureCommand,
  whiteCommand,
} from './light-commands';
import { LightPattern, patternText, withPresets } from './light-patterns';
import { LightSetting } from './light-setting';
import { LightTab, tabsOfGroup, tabsOfLight } from './light-tabs';
import { parseKelvin } from './temperature';

const debounceMs = 700;
const isTrue = (flag: unknown) => flag === true || Number(flag) === 1;

/** The state of the colour picker for one light or a group, and the commands that it sends. */
@Service({ autoProvided: false })
export class ColorPickerState {
  private readonly local = inject(LocalService);
  private readonly commands = lightCommands();
  private readonly records = inject(HomeRecords);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);

  readonly tabs = signal<readonly LightTab[]>([]);
  readonly tab = signal<LightTab>('colors');
  readonly colour = new LightSetting(
    '#ffffff',
    (value, ok, err) => this.sendColour(value, ok, err),
    debounceMs,
  );
  /** Colour temperature as "K4000"; empty if unknown. */
  readonly temperature = new LightSetting('', (value, ok, err) => {
    const accepted = this.storeThen({ current_color: value }, ok);
    this.send(temperatureCommand(value), accepted, err, { tempColor: value });
  });
  /** In per cent. */
  readonly brightness = new LightSetting(0, (value, ok, err) => {
    const accepted = this.storeThen({ current_dimm: value }, ok);
    this.send(brightnessCommand(value), accepted, err, { brightness: value });
  });
  readonly playingPattern = signal<LightPattern | undefined>(undefined);
  /** The pattern that was sent but not yet confirmed. */
  readonly startingPattern = signal<LightPattern | undefined>(undefined);

  readonly light = signal<LiveSwitch | undefined>(undefined);
  readonly group = signal<GroupControl | undefined>(undefined);
  /** Members of the group that are in the home's list. */
  readonly members = signal<readonly LiveSwitch[]>([]);
  /** The light's newest record. */
  readonly record = computed(() => {
    const record = this.light()?.record();
    return record && (this.records.find('switches', stripCachePrefix(record._id)) ?? record);
  });
  /** Whether the light was deleted while the picker is open. */
  readonly isGone = computed(() => {
    const device = this.light()?.device;
    return !!device && this.records.isGone('devices', device.listed().recordId);
  });
  private readonly report = computed(() => this.light()?.device.lightState());
  /** Whether the light uses its white channel, regardless of the colour on the wheel. */
  private isWhite = false;

  constructor() {
    effect(() => {
      const report = this.report();
      if (report) untracked(() => this.applyReport(report));
    });
    // Sends a debounced choice even if the picker is closed immediately.
    inject(DestroyRef).onDestroy(() => {
      this.colour.flush();
      this.brightness.flush();
    });
  }

  openLight(light: LiveSwitch) {
    this.light.set(light);
    this.records.refresh(['devices'], 60_000);
    const { device, switchNo } = light;
    const { current_color, current_dimm, switch_attribute_struct } = this.record() ?? {};
    const channels = device.listed().info.device_Type?.switch_attribute_struct?.[switchNo - 1];
    const { tabs, first } = tabsOfLight(channels ?? switch_attribute_struct);
    this.tabs.set(tabs);
    this.tab.set(first);
    this.colour.applyReport(isHex(device.colour() ?? String(current_color)) || '#ffffff');
    if (parseKelvin(current_color)) this.temperature.applyReport(current_color as string);
    if (first === 'www') this.brightness.applyReport(current_dimm ?? 0);
    this.commands.requestState([light]);
  }

  openGroup(group: GroupControl, members: readonly LiveSwitch[]) {
    const look = this.local.getGroup(`grp_${group._id}`);
    const { tabs, first } = tabsOfGroup(
      members.map(({ record }) => record()?.switch_attribute_struct),
    );
    this.tabs.set(tabs);
    this.tab.set(first);
    const { hexString } = Object(look.myColor) as { hexString?: string };
    if (hexString) this.colour.applyReport(hexString);
    if (look.tempColor) this.temperature.applyReport(look.tempColor);
    if (look.brightness) this.brightness.applyReport(look.brightness);
    this.group.set(group);
    this.members.set(members);
    this.commands.requestState(members);
  }

  /** Switches the tab; the white tab also switches the light to white. */
  openTab(tab: LightTab) {
    this.tab.set(tab);
    this.colour.cancel();
    if (tab !== 'white') return;
    this.isWhite = true;
    this.send(whiteCommand);
  }

  /** Sends the mood's colour, unless the light shows it already. */
  chooseMood(colour: string) {
    if (this.isWhite || this.playingPattern() || colour !== this.colour.value())
      this.colour.choose(colour);
    this.playingPattern.set(undefined);
  }

  /** Updates the local record after the cloud has accepted the changes. */
  changeRecord(changes: Partial<SwitchAppliance>) {
    const record = this.record();
    if (record) this.records.change('switches', stripCachePrefix(record._id), changes);
  }

  /**
   * Stores the change locally: reports lack the colour temperature and, while off, the brightness.
   */
  private storeThen = (changes: Partial<SwitchAppliance>, ok: Ok<unknown>) => (answer: unknown) => {
    this.changeRecord(changes);
    ok(answer);
  };

  play(pattern: LightPattern) {
    if (this.startingPattern() === pattern) return;
    this.colour.cancel();
    this.startingPattern.set(pattern);
    const onEnd = (isPlaying: boolean) => {
      if (this.startingPattern() !== pattern) return;
      this.startingPattern.set(undefined);
      if (isPlaying) this.showPlaying(pattern);
    };
    const command: LightCommand = {
      type: 'SHOW_PATTERNS',
      value: patternText(pattern.pattern),
      transitionTime: pattern.transitionTime ?? 0,
      ...(pattern._id && { patternId: pattern._id }),
    };
    this.send(
      command,
      () => onEnd(true),
      () => onEnd(false),
    );
  }

  stop() {
    const command = { type: 'STOP_PATTERNS', value: this.colour.value() };
    this.send(command, () => this.playingPattern.set(undefined));
  }

  /** Switches the group's lights or sets their dimmers. */
  switchGroup = (on: 0 | 1 | null, level: number | null) =>
    this.commands.switchGroup(this.group()!, this.members(), on, level, this.colour.value());

  private sendColour(value: string, ok: Ok<unknown>, err: Err) {
    const light = this.light();
    const accepted = (answer: unknown) => {
      this.isWhite = false;
      ok(answer);
    };
    if (light && !light.device.isOnlineViaBroker()) {
      err();
      this.records.refresh(['devices']);
      void this.alert.showConfirmWithCustomButtons(
        this.say.translate('common.unableToCommunicate'),
        this.say.translate('common.unableToCommunicate2'),
        [{ text: this.say.translate('DeviceCommands.ok'), role: 'cancel' }],
      );
    } else this.send(colourCommand(value), accepted, err, { myColor: { hexString: value } });
  }

  private send(
    command: LightCommand,
    ok: Ok<unknown> = () => undefined,
    err: Err = () => undefined,
    look: GroupLook = {},
  ) {
    const group = this.group();
    const light = this.light();
    if (group) this.commands.sendToGroup(group, this.members(), command, look, ok, err);
    else if (light) this.commands.sendToLight(light, command, ok, err);
  }

  /** Does not restart the preview of the same pattern. */
  private showPlaying(pattern: LightPattern) {
    const present = this.playingPattern()?._id;
    if (!present || present !== pattern._id) this.playingPattern.set(pattern);
  }

  /** Updates the screen only: sending reports back would make two phones fight. */
  private applyReport({ c, wc, p, pId, b }: LightReport) {
    const isWhite = isTrue(wc);
    if (!isWhite && typeof c === 'string' && isHex(c)) this.colour.applyReport(c);
    // Only on a change to white: otherwise each report would take the user back to the white tab.
    if (isWhite && !this.isWhite && this.tab() === 'colors') this.tab.set('white');
    this.isWhite = isWhite;
    if (!isTrue(p)) this.playingPattern.set(undefined);
    else if (pId) {
      const pattern = withPresets(this.record()?.patterns ?? []).find(({ _id }) => _id === pId);
      if (pattern) this.showPlaying(pattern);
    }
    // Lights report 0 while they are off.
    const level =
      b === undefined || b === null || b === 0 ? undefined : levelToPercent(b as string);
    if (level! >= 0 && level! <= 100) this.brightness.applyReport(level!);
  }
}
