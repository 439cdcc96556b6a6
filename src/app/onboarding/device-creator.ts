/*
 * Sends the registration of a device to the cloud and reports the outcome as a value, so callers
 * need not catch a rejected request. Only a failure without a response leads to a second request.
 */
import { inject } from '@angular/core';
import { UserDevice } from '../core/model/device';
import { HttpErrorObject, hasResponse, makeErrObj } from '../core/model/http-error';
import { answerOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';

/** Request body for a new device; `device` is its own id. */
interface NewDeviceRecord {
  device: string;
  home: string;
  name: string;
  [more: string]: unknown;
}
/**
 * Callers tell the two apart by which key is present.
 */
type CreationResult = { device: UserDevice } | { failure: HttpErrorObject };

/** Registers devices in the cloud. After a lost response it searches the home's list. */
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
    // Both must match: the id alone could also find an older registration of the same device under
    // another name.
    return list?.find(({ wd_id, device_name }) => wd_id === device && device_name === name);
  }

  return async (record: NewDeviceRecord): Promise<CreationResult> => {
    const creation = await new Promise<CreationResult>((done) =>
      ds.postCreateSboard(
        record,
        (device) => done({ device }),
        (failure = makeErrObj()) => done({ failure }),
      ),
    );
    // A response with an error is a definite answer, so there is nothing to search for.
    if ('device' in creation || hasResponse(creation.failure)) return creation;
    const device = await findCreated(record);
    // If the search finds nothing, the first failure is returned.
    return device ? { device } : creation;
  };
}
