import { computed, effect, ElementRef, inject, Service, signal, untracked } from '@angular/core';
import { airConditionerType } from '../../core/infrared/appliance-types';
import { blasterOf } from '../../core/infrared/key-signal';
import { AcState, Codeset } from '../../core/model/infrared';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { DeviceMessage, DeviceStateMessage } from '../../core/model/device-message';
import { latestOnly } from '../../core/pages/attempts';
import { NavService } from '../../core/pages/nav.service';
import { onAppEventWhileShown } from '../../core/pages/on-app-event';
import { LocalService } from '../../core/storage/local.service';
import {
  AcButton,
  AcCycles,
  AcSteps,
  firstState,
  stateAfter,
  stepsWithin,
  usualSpeeds,
  wantedRows,
} from './ac-steps';
import { AcTable } from './ac-table';
import { RemoteState } from './remote-state';

/** An air conditioner in the state that was sent to it last, and the states that the next press can lead to. */
@Service({ autoProvided: false })
export class AirConditionerState {
  private readonly remote = inject(RemoteState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly navCtrl = inject(NavService);
  private readonly table = inject(AcTable);

  readonly state = signal<AcState | undefined>(undefined);
  /** The unit was told this state; before the first press nobody knows how it is set. */
  readonly isSent = signal(false);
  readonly steps = signal<AcSteps>({});
  /** The codeset's states are on their way into the phone's database. */
  readonly waiting = signal(false);
  private readonly copied = signal(0);
  private total = 0;
  readonly progress = computed(() => Math.round((100 * this.copied()) / this.total) || 0);
  /** In degrees, as the blaster says it. */
  readonly roomTemp = signal('');
  readonly canSchedule = this.local.getInternetStatus() === 'online';

  private cycles: AcCycles = { modes: [], speeds: usualSpeeds };
  private readonly newestSteps = latestOnly();
  private pressed = 0;
  private shown = 0;
  /** By their presses, the states that are on their way to the unit. */
  private readonly underWay = new Map<number, AcState>();

  constructor() {
    effect(() => {
      this.remote.id();
      const codeset = this.remote.codeset();
      untracked(() => {
        if (this.isOpen()) this.start(codeset).catch(this.fail);
      });
    });
    onAppEventWhileShown('_mqt', (message) => this.hear(message));
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    page.addEventListener('ionViewWillEnter', () => {
      this.catchUp();
      const blaster = this.blaster();
      if (this.isOpen() && blaster) this.mqtt.unsafePublish(blaster);
    });
  }

  /**
   * Sends the state that a button leads to; only what went out is shown and remembered. The next press
   * goes on from there at once, unless it fails.
   */
  async press(button: AcButton): Promise<boolean> {
    const step = this.steps()[button];
    if (!step) return false;
    const press = ++this.pressed;
    const state = stateAfter(this.aim(), step);
    this.underWay.set(press, state);
    this.prepare().catch(this.fail);
    const wentOut = await this.remote.send(step);
    this.underWay.delete(press);
    // The answer to a later press may have been the quicker one.
    if (wentOut && press > this.shown) {
      this.shown = press;
      for (const earlier of this.underWay.keys())
        if (earlier < press) this.underWay.delete(earlier);
      this.state.set(state);
      this.isSent.set(true);
      this.local.setCurrentAcStatus(this.id(), state);
    }
    await this.prepare().catch(this.fail);
    return wentOut;
  }

  /** The state that was sent last and has not failed. */
  private aim = () => [...this.underWay.values()].at(-1) ?? this.state()!;

  /** The unit's schedules. */
  goToCreateTimer() {
    if (!this.remote.codeset()) return;
    void this.navCtrl.push('DisplaySchedulePage_X', { remote: { _id: this.id() }, type: 'ir' });
  }

  private isOpen = () => this.remote.appliance()?.type === airConditionerType;
  private id = () => this.remote.id() ?? '';
  private codesetId = () => this.remote.appliance()?.remote_codeset ?? '';
  private blaster = () => blasterOf(this.remote.appliance() ?? {})?.wd_id;
  private kept = () => this.local.getCurrentAcStatus<AcState>(this.id());

  /** The same unit may have been told otherwise from its remote in another tab. */
  private catchUp() {
    const [kept, known] = [this.kept(), this.state()];
    if (!kept || !known || !this.isOpen() || this.waiting()) return;
    this.state.set(kept);
    this.isSent.set(true);
    if (this.remote.codeset()) this.prepare().catch(this.fail);
  }

  private async start(codeset?: Codeset) {
    const kept = this.kept();
    this.underWay.clear();
    this.steps.set({});
    this.isSent.set(!!kept);
    this.state.set(kept ?? undefined);
    if (!codeset) return;
    if (codeset.type === 3) {
      const { modes = [], fan_speeds = [] } = codeset.constraints ?? {};
      this.cycles = { modes, speeds: fan_speeds };
      this.state.set(kept ?? firstState);
    } else {
      await this.copy(codeset);
      const [row] = await this.table.find(this.codesetId(), [{ func: 'TEMP UP', power_set: 'ON' }]);
      this.state.set(kept ?? (row ? stateAfter(row, row) : firstState));
    }
    await this.prepare();
  }

  private async copy(codeset: Codeset) {
    const progress = new Proxy([0], {
      set: (list, at, value: number) => {
        this.copied.set(value);
        return Reflect.set(list, at, value);
      },
    });
    this.copied.set(0);
    this.total = codeset.keys?.length ?? 0;
    this.waiting.set(true);
    try {
      await this.table.fill(this.id(), this.codesetId(), codeset, progress);
      this.cycles = { modes: await this.table.modes(this.codesetId()), speeds: usualSpeeds };
    } finally {
      this.waiting.set(false);
    }
  }

  /** Looks up where the buttons lead to from here. */
  private async prepare() {
    const [state, codeset] = [this.aim(), this.remote.codeset()!];
    const show = this.newestSteps((steps: AcSteps) => this.steps.set(steps));
    if (codeset.type === 3) return show(stepsWithin(state, codeset));
    const wanted = Object.entries(wantedRows(state, this.cycles));
    const found = wanted.map(async ([button, wishes]) => {
      const [row] = await this.table.find(this.codesetId(), wishes);
      return [button, row] as const;
    });
    show(Object.fromEntries(await Promise.all(found)));
  }

  private fail = (error: unknown) => console.error('The states of a remote are missing', error);

  private hear({ device_id, ...message }: DeviceMessage) {
    if (!this.isOpen() || !device_id || device_id !== this.blaster()) return;
    const { data } = message as Partial<DeviceStateMessage>;
    for (const { v } of data?.sns?.temphumid ?? []) {
      const [temp = ''] = String(v).split(',');
      if (Number.parseInt(temp) > 0) this.roomTemp.set(temp);
    }
  }
}
