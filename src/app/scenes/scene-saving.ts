/*
 * Converts between a stored scene record and the fields a page edits, and saves new or changed
 * records. `sceneSaving` returns `create`, `edit` and one `busy` signal that covers both. On
 * success each updates the local list, opens the scenes tab and then shows a message; on failure
 * it reloads the list. A record with a start time counts as a routine, and that decides which name
 * field is written. `sceneSaving` calls `inject`, so it must run in an injection context, such as
 * a field initializer of a page.
 */
import { computed, inject } from '@angular/core';
import { createOnce } from '../core/records/create-once';
import { idFields, isRoutine, sceneName } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { parseHHmm } from '../core/utils/time';
import { HomeListName } from '../core/homes/home-cache';
import { HomeRecords } from '../core/homes/home-records';
import { RecordEdit } from '../core/records/save-record';
import { SceneRecord } from '../core/model/scene';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { pageCloser } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { timeOf } from './scene-items';

type SceneContent = Omit<SceneRecord, '_id'>;

/** The name of a scene or routine and a routine's start time and days. */
export interface SceneBasics {
  name: string;
  /** "07:05"; empty for a scene. */
  startTime: string;
  days: number[];
}

/**
 * The check for a routine comes first because `timeOf` turns a missing time into "00:00", and a
 * scene would then look like a routine that starts at midnight.
 */
export const basicsOf = (record: SceneRecord): SceneBasics => ({
  name: sceneName(record),
  startTime: isRoutine(record) ? timeOf(record) : '',
  days: record.days ?? [],
});

/**
 * An empty start time means a scene, and its days are dropped. With "07:05" the result holds
 * `scheduleSceneName`, hour 7, minute 5 and the days.
 */
export const basicFields = ({ name, startTime, days }: SceneBasics) =>
  startTime ? { scheduleSceneName: name, ...parseHHmm(startTime), days } : { sceneName: name };

/** Saves scenes and routines for a page, then opens the scenes tab. */
export function sceneSaving(page: 'EditScenePage' | 'RoomListPage') {
  const ds = inject(DataService);
  const records = inject(HomeRecords);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const saving = exclusiveRequest();
  // The cloud returns scenes and routines as two lists; they are joined because `records.scenes`
  // holds both kinds.
  const creating = createOnce<SceneRecord>(records.scenes.value, (cloud, ok, err) =>
    cloud.getAllScenes(
      records.home(),
      ({ scenes, scheduleScens }) => ok([...scenes, ...scheduleScens]),
      err,
    ),
  );

  const leave = pageCloser(page);

  const openScenes = () => leave(() => navCtrl.navigateRoot('ScenesPage'));

  /**
   * Also called after failures: the request may have arrived, or another phone deleted the record.
   */
  const reloadScenes = () => records.refresh(['scenes']);

  return {
    busy: computed(() => saving.busy() || creating.busy()),
    // `user` is split off so that it is not part of the request, and is put back into the local
    // record afterwards.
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
        async (_id) => {
          const created = { ...content, user, _id };
          // Adds the record unless the list already has its id, which would show it twice. A list
          // that is not loaded stays that way, instead of appearing complete with a single entry.
          if (!records.find('scenes', _id))
            records.scenes.value.update((all) => all && [...all, created]);
          reloadScenes();
          await openScenes();
          say.toast('RoomListPage.sCreated');
        },
        reloadScenes,
      ),
    /**
     * Applies the changes to the newest record; `build` returns undefined when a check fails. `user` becomes
     * its author, and the `related` lists are loaded first.
     */
    edit: (
      id: string,
      build: (newest: SceneRecord) => SceneContent | undefined,
      { user, related }: { user?: SceneRecord['user']; related?: readonly HomeListName[] } = {},
    ) => {
      const edit: RecordEdit<SceneRecord, SceneContent> = {
        // The home id is a default for records that lack the field; a record's own `homeId` comes
        // later in the spread and wins.
        build: (newest) => build({ homeId: records.home(), ...newest }),
        send: (cloud, content, ok, err) => {
          // The ids are derived from the built content and spread last, so they replace any id
          // fields that the content carries.
          const body = { ...content, ...idFields({ ...content, _id: id }) };
          cloud.postEditScene(isRoutine(content), body, ok, err);
        },
      };
      saving.send(
        records.save('scenes', id, edit, related),
        async (content) => {
          // Updates the local record before the tab opens, so the list there already has the edit.
          // `user` comes last to replace an author in the content.
          records.change('scenes', id, { ...content, ...(user && { user }) });
          await openScenes();
          // A record that is switched off gets a different message, shown as a long toast.
          if (content.isActive) say.toast('EditScenePage.sEdited');
          else say.longToast('EditScenePage.editedOff');
        },
        reloadScenes,
      );
    },
  };
}
