import { inject, Service } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { RoomsDeviceList, UserDevice } from '../model/device';
import { answerOf } from '../requests';
import { DataService } from '../rest/data.service';

/** Finds the locks that keep passcodes, cards and fingerprints themselves: they open without the cloud. */
@Service()
export class DoorLocks {
  private readonly ds = inject(DataService).background;

  /** The names of such locks in any of the user's homes; empty if they cannot be loaded. */
  async findNames(home: string): Promise<string[]> {
    const { rooms = [], other_devices = [] }: Partial<RoomsDeviceList> =
      (await answerOf<RoomsDeviceList>((ok, err) =>
        this.ds.getSboards(home, ok, err, false, 'wubodevice'),
      )) ?? {};
    return [...rooms.flatMap(({ devices }) => devices), ...other_devices]
      .filter(hasOwnCodes)
      .map(({ device_name }) => device_name);
  }
}

function hasOwnCodes({ device_info }: UserDevice) {
  const { third_party_device_type, dev_type = '' } = device_info ?? {};
  return (
    third_party_device_type === AppConstants.THIRD_PARTY_DEVICE_TYPES.TongTong &&
    !(dev_type in AppConstants.TT_GATEWAYS)
  );
}
