import { inject } from '@angular/core';
import { idFields, isRoutine } from '../core/automation/scenes';
import { recordId } from '../core/homes/record-id';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { clockTime } from '../core/help/time';
import { Err } from '../core/model/http-error';
import { SceneRecord } from '../core/model/scene';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';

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
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const saving = oneRequest();

  const leave = leaving(page);

  const tell = async (text: string) => {
    // The tab may be shown already.
    events.publish('updateScenes', 'scenes');
    await leave(() => navCtrl.navigateRoot('ScenesPage'));
    say.toast(text);
  };

  /** Another phone may have changed the record since it was read. */
  const renew = (record: SceneRecord, then: () => void, err: Err) =>
    ds.getAllScenes(
      record.homeId ?? local.getCurrentHome() ?? '',
      ({ scenes, scheduleScens }) => {
        const id = recordId(record);
        Object.assign(
          record,
          [...scenes, ...scheduleScens].find((one) => recordId(one) === id),
        );
        then();
      },
      err,
    );

  return {
    busy: saving.busy,
    create: (all_scenes: SceneRecord[], content: Content, user: SceneRecord['user']) =>
      saving.send<{ sceneId?: string; scheduleSceneId?: string }>(
        (ok, err) => ds.postCreateScene(!!content.scheduleSceneName, content, ok, err),
        ({ sceneId, scheduleSceneId }) => {
          all_scenes.push({ ...content, _id: scheduleSceneId ?? sceneId ?? '', user });
          return tell('RoomListPage.sCreated');
        },
      ),
    /** `contentOf` makes the new record of the old one; `user` is who is its author from now on. */
    edit: (record: SceneRecord, contentOf: () => Content, user?: SceneRecord['user']) =>
      saving.send<Content>(
        (ok, err) => {
          const send = () => {
            const content = contentOf();
            const body = { ...content, ...idFields(record) };
            ds.postEditScene(isRoutine(record), body, () => ok(content), err);
          };
          renew(record, send, err);
        },
        (content) => {
          Object.assign(record, content, user && { user });
          return tell('EditScenePage.sEdited');
        },
      ),
  };
}
