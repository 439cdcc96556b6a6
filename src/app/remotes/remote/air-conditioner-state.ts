/*
 * Works out the state that an air conditioner was last sent and the state that each button would
 * send next. A change of appliance or codeset runs `initialize`, which sets the cycles at once for
 * a codeset with limits, and otherwise after its codes were copied to the local table. The cycles
 * and the newest state, pending ones included, drive `loadSteps`, which fills `steps`. `press`
 * sends one of those steps and has the next ones loaded. Sent and pending states are kept in
 * AcStates, which other screens share.
 */
import { computed, effect, ElementRef, inject, Service, signal, untracked } from '@angular/core';
import { AcStates, hasLimits, initialState } from '../../core/infrared/ac-states';
import { airConditionerType } from '../../core/infrared/appliance-types';
import { blasterOf } from '../../core/infrared/key-signal';
import { Codeset } from '../../core/model/infrared';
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
  stepsWithinLimits,
  defaultSpeeds,
  createCodeFilters,
} from './ac-steps';
import { AcCodeTable } from './ac-code-table';
import { RemoteState } from './remote-state';

/** The state of the page's air conditioner, and the states that its buttons lead to. */
@Service({ autoProvided: false })
export class AirConditionerState {
  private readonly remote = inject(RemoteState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly navCtrl = inject(NavService);
  private readonly states = inject(AcStates);
  private readonly table = inject(AcCodeTable);

  /**
   * Leaves out presses that are still pending or have failed, unlike `newestState`.
   */
  private readonly sentState = computed(() =>
    this.isAirConditioner() ? this.states.findSent(this.id(), this.codesetId()) : undefined,
  );
  /** The last state sent, also by other screens; before that the one which the buttons build on. */
  readonly state = computed(() => this.sentState() ?? this.firstState());
  /** False until a first state was sent: the unit's real state is unknown. */
  readonly hasSentState = computed(() => !!this.sentState());
  readonly steps = signal<AcSteps>({});
  /** The codes are being copied to the local database. */
  readonly isCopying = signal(false);
  private readonly copiedCodes = signal(0);
  /**
   * A plain field, so it is set before the counter moves: only `copiedCodes` makes the percentage
   * update. 150 of 400 codes give 38, and 0 of 0 gives NaN, which becomes 0.
   */
  private totalCodes = 0;
  readonly copyProgress = computed(
    () => Math.round((100 * this.copiedCodes()) / this.totalCodes) || 0,
  );
  /** In degrees, from the blaster's sensor. */
  readonly roomTemp = signal('');
  readonly canSchedule = this.local.getInternetStatus() === 'online';

  /** Undefined until the codes are copied. */
  private readonly cycles = signal<AcCycles | undefined>(undefined);
  private readonly latestCycles = latestOnly();
  private readonly latestSteps = latestOnly();

  constructor() {
    effect(() => {
      // Read only to run the effect again when the appliance changes but its codeset does not.
      this.remote.id();
      const codeset = this.remote.codeset();
      // Signals that `initialize` reads must not become triggers of this effect, or it would start
      // over for them.
      untracked(() => {
        if (this.isAirConditioner()) this.initialize(codeset).catch(this.logError);
      });
    });
    // Other screens send keys too.
    effect(() => {
      // These two reads make the effect run again; `loadSteps` itself is untracked.
      this.cycles();
      this.newestState();
      untracked(() => void this.loadSteps().catch(this.logError));
    });
    onAppEventWhileShown('_mqt', (message) => this.updateRoomTemperature(message));
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Ionic keeps pages alive beneath others, so this runs at each return to the page and not just
    // when it is created.
    page.addEventListener('ionViewWillEnter', () => {
      const blasterId = this.blasterId();
      if (this.isAirConditioner() && blasterId) this.mqtt.unsafePublish(blasterId);
    });
  }

  /** Sends the state that a button leads to; the next press builds on it without waiting for a response. */
  press(button: AcButton): Promise<boolean> {
    const step = this.steps()[button];
    // There is no step before the cycles are set, or if no code fits the button.
    if (!step) return Promise.resolve(false);
    // Has to come before `loadSteps`, which builds on the newest state and so needs this press to
    // be registered.
    const isSent = this.remote.send(step);
    this.loadSteps().catch(this.logError);
    return isSent;
  }

  /** Opens the unit's schedules. */
  goToCreateTimer() {
    if (!this.remote.codeset()) return;
    void this.navCtrl.push('DisplaySchedulePage_X', { remote: { _id: this.id() }, type: 'ir' });
  }

  private isAirConditioner = () => this.remote.appliance()?.type === airConditionerType;
  private id = () => this.remote.id() ?? '';
  private codesetId = () => this.remote.appliance()?.remote_codeset ?? '';
  private blasterId = () => blasterOf(this.remote.appliance() ?? {})?.wd_id;
  private newestState = () =>
    this.states.findNewest(this.id(), this.codesetId()) ?? this.firstState();

  /**
   * Undefined until the cycles are set, so no steps are offered while codes are being copied.
   */
  private firstState() {
    const codeset = this.remote.codeset();
    return codeset && this.cycles() ? initialState(codeset) : undefined;
  }

  private async initialize(codeset?: Codeset) {
    // Requested before any waiting, so that a slow copy for an earlier codeset cannot set its
    // cycles over those of a later one.
    const setCycles = this.latestCycles((cycles: AcCycles) => this.cycles.set(cycles));
    this.cycles.set(undefined);
    this.steps.set({});
    if (codeset && hasLimits(codeset)) {
      const { modes = [], fan_speeds = [] } = codeset.constraints ?? {};
      setCycles({ modes, speeds: fan_speeds });
    } else if (codeset) {
      // The modes are read from the table, so the copy must be complete. If it fails, the cycles
      // stay undefined and the buttons have no steps.
      await this.copyCodes(codeset);
      setCycles({ modes: await this.table.listModes(this.codesetId()), speeds: defaultSpeeds });
    }
  }

  private async copyCodes(codeset: Codeset) {
    this.copiedCodes.set(0);
    this.totalCodes = codeset.keys?.length ?? 0;
    this.isCopying.set(true);
    await this.table
      .importCodeset(this.id(), this.codesetId(), codeset, (rowCount) =>
        this.copiedCodes.set(rowCount),
      )
      .finally(() => this.isCopying.set(false));
  }

  /** Looks up the states that the buttons lead to. */
  private async loadSteps() {
    const state = this.newestState();
    const codeset = this.remote.codeset();
    const cycles = this.cycles();
    if (!state || !codeset || !cycles) return;
    const show = this.latestSteps((steps: AcSteps) => this.steps.set(steps));
    if (hasLimits(codeset)) return show(stepsWithinLimits(state, codeset));
    const filters = Object.entries(createCodeFilters(state, cycles));
    const rows = filters.map(async ([button, candidates]) => {
      // The candidates are in order of preference; a button for which no row is found gets
      // undefined and counts as missing.
      const [row] = await this.table.find(this.codesetId(), candidates);
      return [button, row] as const;
    });
    // All buttons change together, so they do not mix steps from different states.
    show(Object.fromEntries(await Promise.all(rows)));
  }

  private logError = (error: unknown) =>
    console.error('Cannot load the states of an air conditioner', error);

  private updateRoomTemperature({ device_id, ...message }: DeviceMessage) {
    if (!this.isAirConditioner() || !device_id || device_id !== this.blasterId()) return;
    const { data } = message as Partial<DeviceStateMessage>;
    for (const { v } of data?.sns?.temphumid ?? []) {
      // The temperature comes before the comma: "23.5,60" gives "23.5". Readings that do not start
      // with a whole number above zero are skipped, and the last usable one stays.
      const [temp = ''] = String(v).split(',');
      if (Number.parseInt(temp) > 0) this.roomTemp.set(temp);
    }
  }
}
