import { inject } from '@angular/core';
import { UserDevice } from '../core/model/device';
import { HttpErrorObject, hasResponse, makeErrObj } from '../core/model/http-error';
import { answerOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';

/** What the cloud is told of a new device; `device` is its own id. */
interface NewDeviceRecord {
  device: string;
  home: string;
  name: string;
  [more: string]: unknown;
}
type CreationResult = { made: UserDevice } | { failure: HttpErrorObject };

/** Has the cloud record a device. Where the answer is lost, the home's list tells what became of it. */
export function deviceCreator() {
  const ds = inject(DataService);

  async function findCreated({ device, home, name }: NewDeviceRecord) {
    const list = await answerOf<UserDevice[]>((ok, err) =>
      ds.getHomeDevices(
        home,
        ({ rooms = [], other_devices = [] }) =>
          ok([...rooms.flatMap(({ devices }) => devices), ...other_devices]),
        err,
      ),
    );
    return list?.find(({ wd_id, device_name }) => wd_id === device && device_name === name);
  }

  return async (record: NewDeviceRecord): Promise<CreationResult> => {
    const creation = await new Promise<CreationResult>((done) =>
      ds.postCreateSboard(
        record,
        (made) => done({ made }),
        (failure = makeErrObj()) => done({ failure }),
      ),
    );
    if ('made' in creation || hasResponse(creation.failure)) return creation;
    const made = await findCreated(record);
    return made ? { made } : creation;
  };
}
