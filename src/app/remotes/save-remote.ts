import { HomeRecords } from '../core/homes/home-records';
import { isEditSaved } from '../core/records/create-once';
import { DataService } from '../core/rest/data.service';

type RemoteEdit = Parameters<DataService['postEditIrApp']>[0];

/** Saves an edit of a remote. It also succeeds when only the cloud's response was lost. */
export const saveRemote = (records: HomeRecords, { id, ...fields }: RemoteEdit) =>
  records.save('remotes', id, {
    build: () => fields,
    send: (cloud, _fields, ok, err) => cloud.postEditIrApp({ id, ...fields }, ok, err),
    isSaved: (remote, { provider_id, ...others }) =>
      isEditSaved(remote, { ...others, stb_provider_id: provider_id }),
  });
