/*
 * Shows the home's shortcuts in up to three sections and passes taps on to ShortcutsState, which
 * triggers them or opens the lists for adding more. While no shortcuts can be shown, a failed load
 * gives a status row and any other state gives six placeholder tiles. The status row sits in a
 * deferred block, so its code is fetched only once a load has failed. Scenes always have a section
 * when shortcuts are shown, while switches and remote keys depend on what the home contains.
 */
import { Component, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { keyText } from '../core/infrared/key-text';
import { remoteIconClass } from '../ui/appliance-icons';
import { DataStatusRow } from '../ui/data-status-row';
import { ScenePill } from '../ui/scene-pill';
import { DashboardState } from './dashboard-state';
import { ShortcutSection } from './shortcut-section';
import { ShortcutsState } from './shortcuts-state';
import { SwitchShortcutTile } from './switch-shortcut-tile';

/** The home's shortcuts: scenes, switches and remote keys. */
@Component({
  selector: 'home-shortcuts',
  imports: [
    DataStatusRow,
    IonList,
    IonSpinner,
    ScenePill,
    ShortcutSection,
    SwitchShortcutTile,
    TranslatePipe,
  ],
  template: `
    @if (shortcuts.shown(); as all) {
      <home-shortcut-section
        class="scenes"
        grid="devices"
        [title]="'HomePage.sceneShortcuts' | translate"
        [addLabel]="'HomePage.addScene' | translate"
        [empty]="!all.scenes.length"
        (addTapped)="shortcuts.doAddSceneShortcuts()"
      >
        @for (shortcut of all.scenes; track shortcut._id) {
          <ui-scene-pill
            [name]="shortcut.scene.sceneName"
            [applianceCount]="shortcut.scene.no_of_apps"
            [busy]="shortcuts.triggerScene.busy().has(shortcut._id)"
            (click)="shortcuts.triggerScene(shortcut._id, shortcut)"
          />
        }
      </home-shortcut-section>
      @if (state.hasSwitches()) {
        <home-shortcut-section
          grid="small"
          [title]="'HomePage.switchShortcuts' | translate"
          [addLabel]="'HomePage.addSwitch' | translate"
          [empty]="!all.switches.length"
          (addTapped)="shortcuts.doAddShortcuts()"
        >
          @for (shortcut of all.switches; track shortcut._id) {
            <home-switch-shortcut
              [shortcut]="shortcut"
              (toggled)="shortcuts.trigger(shortcut, $event)"
            />
          }
        </home-shortcut-section>
      }
      @if (state.screenDevices.devices().length || all.remotes.length) {
        <home-shortcut-section
          grid="small devices"
          [title]="'HomePage.remoteShortcuts' | translate"
          [addLabel]="'HomePage.addRemote' | translate"
          [empty]="!all.remotes.length"
          (addTapped)="shortcuts.doAddRemoteShortcuts()"
        >
          @for (shortcut of all.remotes; track shortcut._id) {
            @let appliance = shortcut.ir.ir_appliance;
            @let key = keyText(shortcut.ir.meta.name);
            @let busy = shortcuts.triggerIr.busy().has(shortcut._id);
            <button
              type="button"
              class="tile key"
              [attr.aria-busy]="busy"
              (click)="shortcuts.triggerIr(shortcut._id, shortcut)"
            >
              <span class="name">{{ key.label | translate: key.values }}</span>
              @if (busy) {
                <ion-spinner name="dots" />
              } @else {
                <i aria-hidden="true" [class]="remoteIconClass(appliance.type)"></i>
              }
              <span class="appliance">{{ appliance.name }}</span>
              <small>{{ appliance.room_id?.name }}</small>
            </button>
          }
        </home-shortcut-section>
      }
    } @else if (shortcuts.all.status() === 'failed') {
      @defer (on immediate) {
        <ion-list><ui-data-status-row [data]="shortcuts.all" /></ion-list>
      }
    } @else {
      <div class="tiles small">
        @for (tile of [1, 2, 3, 4, 5, 6]; track tile) {
          <div class="tile waiting"></div>
        }
      </div>
    }
  `,
  styles: `
    :host {
      --tile-height: 122px;
    }
    .scenes {
      --tile-height: 60px;
    }
    ion-list,
    .tiles {
      margin-top: var(--space-6);
    }
    .name,
    .appliance {
      min-width: 0;
      font: var(--type-label);
      overflow-wrap: anywhere;
    }
    .key {
      display: grid;
      grid-template-columns: 1fr auto;
      grid-template-rows: 1fr auto auto;
      align-items: start;
      min-height: var(--tile-height);
      padding: var(--small-padding);
      text-align: start;

      i {
        font-size: 20px;
        color: var(--text-quiet);
      }
      ion-spinner {
        height: 20px;
      }
      .appliance,
      small {
        grid-column: span 2;
      }
      .name {
        font-size: 13px;
      }
    }
    small {
      font: var(--type-small);
      color: var(--text-quiet);
      overflow-wrap: anywhere;
    }
  `,
})
export class HomeShortcuts {
  /**
   * Exposed for the template, which can't call imported functions directly. It turns the name of a
   * remote key into a dictionary key and the values to fill in, which the template hands to the
   * translate pipe together.
   */
  protected readonly keyText = keyText;
  /**
   * Decides which sections appear. The switch section needs a switch in the home. The remote
   * section needs a device on the screen or an existing remote shortcut, so existing ones stay
   * reachable without devices.
   */
  protected readonly state = inject(DashboardState);
  /**
   * Scenes and remote keys each have their own set of busy ids, looked up by shortcut id, so only
   * the tapped tile shows that it is working. A busy remote key swaps its icon for a spinner.
   * Switch tiles get no busy flag here; they report the toggle and this component forwards it with
   * the shortcut.
   */
  protected readonly shortcuts = inject(ShortcutsState);

  /**
   * Gives the icon class for the type of the appliance that a remote key belongs to. The icon is
   * hidden from screen readers, since the tile also names the appliance in text.
   */
  protected readonly remoteIconClass = remoteIconClass;
}
