import { computed, inject } from '@angular/core';
import { createOnce } from '../core/homes/create-once';
import { idFields, isRoutine, sceneName } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { parseHHmm } from '../core/utils/time';
import { HomeRecords } from '../core/homes/home-records';
import { SceneRecord } from '../core/model/scene';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { pageCloser } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { timeOf } from './scene-items';

type SceneContent = Omit<SceneRecord, '_id'>;

/** What a record is called and, for a routine, when it runs. */
export interface SceneBasics {
  name: string;
  /** "07:05"; a scene has none. */
  startTime: string;
  days: number[];
}

export const basicsOf = (record: SceneRecord): SceneBasics => ({
  name: sceneName(record),
  startTime: isRoutine(record) ? timeOf(record) : '',
  days: record.days ?? [],
});

export const basicFields = ({ name, startTime, days }: SceneBasics) =>
  startTime ? { scheduleSceneName: name, ...parseHHmm(startTime), days } : { sceneName: name };

/** Saves scenes and routines for a page. Once the cloud has agreed, the scenes tab is shown. */
export function sceneSaving(page: 'EditScenePage' | 'RoomListPage') {
  const ds = inject(DataService);
  const records = inject(HomeRecords);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const saving = exclusiveRequest();
  const creating = createOnce<SceneRecord>(records.scenes.value, (cloud, ok, err) =>
    cloud.getAllScenes(
      records.home(),
      ({ scenes, scheduleScens }) => ok([...scenes, ...scheduleScens]),
      err,
    ),
  );

  const leave = pageCloser(page);

  const leaveWithToast = async (text: string) => {
    await leave(() => navCtrl.navigateRoot('ScenesPage'));
    say.toast(text);
  };

  /** Also after a failure: without an answer it may have worked, and another phone may have deleted it. */
  const reloadScenes = () => records.refresh(['scenes']);

  return {
    busy: computed(() => saving.busy() || creating.busy()),
    create: ({ user, ...content }: SceneContent) =>
      creating.send(
        content,
        (ok, err) =>
          ds.postCreateScene(
            !!content.scheduleSceneName,
            content,
            ({ sceneId, scheduleSceneId }) => ok(scheduleSceneId ?? sceneId ?? ''),
            err,
          ),
        (_id) => {
          const made = { ...content, user, _id };
          if (!records.find('scenes', _id))
            records.scenes.value.update((all) => all && [...all, made]);
          reloadScenes();
          return leaveWithToast('RoomListPage.sCreated');
        },
        reloadScenes,
      ),
    /** `contentOf` makes the new record of the one that the cloud has now; `user` is its author from now on. */
    edit: (
      id: string,
      buildContent: (newest: SceneRecord) => SceneContent,
      user?: SceneRecord['user'],
    ) =>
      saving.send<SceneContent>(
        (ok, err) =>
          records.scenes.load(() => {
            const found = records.find('scenes', id);
            if (!found) return err();
            const newest = { homeId: records.home(), ...found };
            const content = buildContent(newest);
            const body = { ...content, ...idFields(newest) };
            ds.postEditScene(isRoutine(newest), body, () => ok(content), err);
          }),
        (content) => {
          records.change('scenes', id, { ...content, ...(user && { user }) });
          return leaveWithToast('EditScenePage.sEdited');
        },
        reloadScenes,
      ),
  };
}
