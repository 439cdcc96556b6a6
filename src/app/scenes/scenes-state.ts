import { computed, inject, Service, signal } from '@angular/core';
import { roomEntries } from '../core/homes/home-index';
import { isRoutine, nameOf } from '../core/automation/scenes';
import { recordId } from '../core/homes/record-id';
import { getSwitchesListFromRoomFormat } from '../core/help/devices';
import { RoomsDeviceList } from '../core/model/device';
import { NamedScene, SceneRecord } from '../core/model/scene';
import { WorkflowGroup } from '../core/model/workflow';
import { newestOnly } from '../core/pages/attempts';
import { reading } from '../core/pages/reading';
import { onReturn } from '../core/pages/when-online';
import { whileShown } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { SupportModals } from '../support/support.modals';
import { progressOf } from './progress';

export type Segment = 'scenes' | 'workflows';

/** A scene or routine as the tab shows it. */
export interface SceneCard {
  id: string;
  name: string;
  record: SceneRecord;
  /** Its place in the list that the pages share. */
  ind: number;
}

const noDevices: RoomsDeviceList = { rooms: [], other_devices: [] };

/** What the current home does by itself. The lists are shared with the pages that change them. */
@Service({ autoProvided: false })
export class ScenesState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly support = inject(SupportModals);
  private readonly newest = newestOnly();

  readonly current = signal<Segment>('scenes');
  readonly home = signal(this.local.getCurrentHome());
  readonly online = computed(() => this.local.getInternetStatus() !== 'offline');
  private readonly devices = signal(noDevices);

  /** The scenes, then the routines, each in the cloud's order. */
  readonly all_scenes = reading<SceneRecord[]>((ok, err) =>
    this.ds.getAllScenes(
      this.home()!,
      ({ scenes, scheduleScens }) => ok([...scenes, ...scheduleScens]),
      err,
      true,
    ),
  );
  readonly all_workflows = reading<WorkflowGroup[]>((ok, err) =>
    this.ds.getAllWorkflowGroups(this.home()!, ok, err, false),
  );

  private readonly cards = computed(() =>
    this.list().map((record, ind): SceneCard => ({
      id: recordId(record),
      name: nameOf(record),
      record,
      ind,
    })),
  );
  readonly scenes = computed(() =>
    this.cards().filter(({ name, record }) => name && !isRoutine(record)),
  );
  readonly routines = computed(() => {
    const now = new Date();
    return this.cards()
      .filter(({ record }) => isRoutine(record))
      .map((card) => ({ ...card, progress: progressOf(card.record, now) }));
  });

  constructor() {
    // The pages that change scenes and workflows say so when they are left. Those that cover the tab
    // work with its own lists.
    whileShown('updateScenes', () => this.enter());
    whileShown('__entered_home', () => this.enter());
    onReturn(() => this.enter());
  }

  enter() {
    const home = this.local.getCurrentHome();
    if (home !== this.home()) {
      this.home.set(home);
      this.all_scenes.forget();
      this.all_workflows.forget();
      this.devices.set(noDevices);
    }
    this.all_scenes.value.update((list) => list);
    this.all_workflows.value.update((list) => list);
    this.load();
  }

  /** Reads the segment that is shown; triggers play scenes, too. */
  load() {
    const home = this.home();
    if (!home) return;
    this.all_scenes.load();
    if (this.current() === 'workflows') this.all_workflows.load();
    const take = this.newest((devices: RoomsDeviceList) => this.devices.set(devices));
    this.ds.getSboards(home, take, () => undefined, false, 'room,swappliance,wubodevice');
    this.support.countUnseen();
  }

  /** The cloud has agreed to the changes. */
  change(id: string, changes: Partial<SceneRecord>) {
    // The list may have been read again meanwhile.
    const record = this.list().find((one) => recordId(one) === id);
    if (record) Object.assign(record, changes);
    this.all_scenes.changed();
  }

  readonly list = () => this.all_scenes.value() ?? [];
  readonly groups = () => this.all_workflows.value() ?? [];

  /** Rooms in which something can be switched or drawn. */
  switchedRooms = () => getSwitchesListFromRoomFormat(this.devices());

  /** Every room: a sensor may be alone in it. */
  allRooms = () => roomEntries(this.devices());

  namedScenes = () => this.scenes().map(({ record }) => record as NamedScene);
}
