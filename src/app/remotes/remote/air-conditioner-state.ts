import { computed, effect, ElementRef, inject, Service, signal, untracked } from '@angular/core';
import { airConditionerType } from '../../core/infrared/appliance-types';
import { blasterOf } from '../../core/infrared/key-signal';
import { AcState, Codeset } from '../../core/model/infrared';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { DeviceMessage, DeviceStateMessage } from '../../core/model/device-message';
import { latestOnly } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { onAppEventWhileShown } from '../../core/pages/on-app-event';
import { LocalService } from '../../core/storage/local.service';
import {
  AcButton,
  AcCycles,
  AcSteps,
  initialState,
  stateAfter,
  stepsWithinLimits,
  defaultSpeeds,
  createCodeFilters,
} from './ac-steps';
import { AcCodeTable } from './ac-code-table';
import { RemoteState } from './remote-state';

/** An air conditioner in the state that was sent to it last, and the states that the next press can lead to. */
@Service({ autoProvided: false })
export class AirConditionerState {
  private readonly remote = inject(RemoteState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly navCtrl = inject(NavService);
  private readonly table = inject(AcCodeTable);

  readonly state = signal<AcState | undefined>(undefined);
  /** The unit was told this state; before the first press nobody knows how it is set. */
  readonly hasSentState = signal(false);
  readonly steps = signal<AcSteps>({});
  /** The codeset's states are on their way into the phone's database. */
  readonly isCopying = signal(false);
  private readonly copiedCodes = signal(0);
  private totalCodes = 0;
  readonly copyProgress = computed(
    () => Math.round((100 * this.copiedCodes()) / this.totalCodes) || 0,
  );
  /** In degrees, as the blaster says it. */
  readonly roomTemp = signal('');
  readonly canSchedule = this.local.getInternetStatus() === 'online';

  private cycles: AcCycles = { modes: [], speeds: defaultSpeeds };
  private readonly latestSteps = latestOnly();
  private lastPress = 0;
  private lastConfirmedPress = 0;
  /** By their presses, the states that are on their way to the unit. */
  private readonly pending = new Map<number, AcState>();

  constructor() {
    effect(() => {
      this.remote.id();
      const codeset = this.remote.codeset();
      untracked(() => {
        if (this.isAirConditioner()) this.initialize(codeset).catch(this.logError);
      });
    });
    onAppEventWhileShown('_mqt', (message) => this.updateRoomTemperature(message));
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    page.addEventListener('ionViewWillEnter', () => {
      this.adoptStoredState();
      const blaster = this.blasterId();
      if (this.isAirConditioner() && blaster) this.mqtt.unsafePublish(blaster);
    });
  }

  /**
   * Sends the state that a button leads to; only what went out is shown and remembered. The next press
   * goes on from there at once, unless it fails.
   */
  async press(button: AcButton): Promise<boolean> {
    const step = this.steps()[button];
    if (!step) return false;
    const press = ++this.lastPress;
    const state = stateAfter(this.targetState(), step);
    this.pending.set(press, state);
    this.loadSteps().catch(this.logError);
    const wasSent = await this.remote.send(step);
    this.pending.delete(press);
    // The answer to a later press may have been the quicker one.
    if (wasSent && press > this.lastConfirmedPress) {
      this.lastConfirmedPress = press;
      for (const earlier of this.pending.keys()) if (earlier < press) this.pending.delete(earlier);
      this.state.set(state);
      this.hasSentState.set(true);
      this.local.setCurrentAcStatus(this.id(), state);
    }
    await this.loadSteps().catch(this.logError);
    return wasSent;
  }

  /** The state that was sent last and has not failed. */
  private targetState = () => [...this.pending.values()].at(-1) ?? this.state()!;

  /** The unit's schedules. */
  goToCreateTimer() {
    if (!this.remote.codeset()) return;
    void this.navCtrl.push('DisplaySchedulePage_X', { remote: { _id: this.id() }, type: 'ir' });
  }

  private isAirConditioner = () => this.remote.appliance()?.type === airConditionerType;
  private id = () => this.remote.id() ?? '';
  private codesetId = () => this.remote.appliance()?.remote_codeset ?? '';
  private blasterId = () => blasterOf(this.remote.appliance() ?? {})?.wd_id;
  private storedState = () => this.local.getCurrentAcStatus<AcState>(this.id());

  /** The same unit may have been told otherwise from its remote in another tab. */
  private adoptStoredState() {
    const [stored, current] = [this.storedState(), this.state()];
    if (!stored || !current || !this.isAirConditioner() || this.isCopying()) return;
    this.state.set(stored);
    this.hasSentState.set(true);
    if (this.remote.codeset()) this.loadSteps().catch(this.logError);
  }

  private async initialize(codeset?: Codeset) {
    const stored = this.storedState();
    this.pending.clear();
    this.steps.set({});
    this.hasSentState.set(!!stored);
    this.state.set(stored ?? undefined);
    if (!codeset) return;
    if (codeset.type === 3) {
      const { modes = [], fan_speeds = [] } = codeset.constraints ?? {};
      this.cycles = { modes, speeds: fan_speeds };
      this.state.set(stored ?? initialState);
    } else {
      await this.copyCodes(codeset);
      const [row] = await this.table.find(this.codesetId(), [{ func: 'TEMP UP', power_set: 'ON' }]);
      this.state.set(stored ?? (row ? stateAfter(row, row) : initialState));
    }
    await this.loadSteps();
  }

  private async copyCodes(codeset: Codeset) {
    const progress = new Proxy([0], {
      set: (list, at, value: number) => {
        this.copiedCodes.set(value);
        return Reflect.set(list, at, value);
      },
    });
    this.copiedCodes.set(0);
    this.totalCodes = codeset.keys?.length ?? 0;
    this.isCopying.set(true);
    try {
      await this.table.importCodeset(this.id(), this.codesetId(), codeset, progress);
      this.cycles = { modes: await this.table.listModes(this.codesetId()), speeds: defaultSpeeds };
    } finally {
      this.isCopying.set(false);
    }
  }

  /** Looks up where the buttons lead to from here. */
  private async loadSteps() {
    const [state, codeset] = [this.targetState(), this.remote.codeset()!];
    const show = this.latestSteps((steps: AcSteps) => this.steps.set(steps));
    if (codeset.type === 3) return show(stepsWithinLimits(state, codeset));
    const filters = Object.entries(createCodeFilters(state, this.cycles));
    const rows = filters.map(async ([button, candidates]) => {
      const [row] = await this.table.find(this.codesetId(), candidates);
      return [button, row] as const;
    });
    show(Object.fromEntries(await Promise.all(rows)));
  }

  private logError = (error: unknown) => console.error('The states of a remote are missing', error);

  private updateRoomTemperature({ device_id, ...message }: DeviceMessage) {
    if (!this.isAirConditioner() || !device_id || device_id !== this.blasterId()) return;
    const { data } = message as Partial<DeviceStateMessage>;
    for (const { v } of data?.sns?.temphumid ?? []) {
      const [temp = ''] = String(v).split(',');
      if (Number.parseInt(temp) > 0) this.roomTemp.set(temp);
    }
  }
}
