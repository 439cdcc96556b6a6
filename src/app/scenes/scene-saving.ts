import { inject } from '@angular/core';
import { idFields, isRoutine } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { clockTime } from '../core/help/time';
import { SceneRecord } from '../core/model/scene';
import { oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';

type Content = Omit<SceneRecord, '_id'>;

/** What a record is called and, for a routine, when it runs. */
export const headFields = (name: string, start: string, days: readonly number[]) =>
  start ? { scheduleSceneName: name, ...clockTime(start), days: [...days] } : { sceneName: name };

/**
 * Saves scenes and routines for a page. Once the cloud has agreed, the record stands in the list that
 * the pages share, and the scenes tab is shown.
 */
export function sceneSaving(page: 'EditScenePage' | 'RoomListPage') {
  const ds = inject(DataService);
  const events = inject(EventsService);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const saving = oneAtATime();

  const leave = async (text: string) => {
    if (navCtrl.isAt(page)) await navCtrl.navigateRoot('ScenesPage');
    else {
      // The user went on meanwhile: the tab reads its list again, and does not come back to this page.
      events.publish('updateScenes', 'scenes');
      events.publish('tab-left', 'scenes');
    }
    say.toast(text);
  };

  return {
    busy: saving.busy,
    create: (all_scenes: SceneRecord[], content: Content, user: SceneRecord['user']) =>
      saving.send<{ sceneId?: string; scheduleSceneId?: string }>(
        (ok, err) => ds.postCreateScene(!!content.scheduleSceneName, content, ok, err),
        ({ sceneId, scheduleSceneId }) => {
          all_scenes.push({ ...content, _id: scheduleSceneId ?? sceneId ?? '', user });
          return leave('RoomListPage.sCreated');
        },
      ),
    /** `user` is who is to be named as the author from now on. */
    edit: (record: SceneRecord, content: Content, user = record.user) =>
      saving.send(
        (ok, err) =>
          ds.postEditScene(isRoutine(record), { ...content, ...idFields(record) }, ok, err),
        () => {
          Object.assign(record, content, { user });
          return leave('EditScenePage.sEdited');
        },
      ),
  };
}
