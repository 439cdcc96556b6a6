/*
 * Shows a trigger's actions as numbered sections, each as a sentence or, while its isOpen is set,
 * as a form. The array in the actions model is the only record of them: adding, deleting and
 * editing put a new array in its place, which also informs the parent. The edit button sends just
 * isOpen, the form sends whole drafts, and both pass through the same merge. When the form saves,
 * its draft arrives with isOpen false and the section turns back into a sentence.
 */
import { Component, input, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  add,
  albumsOutline,
  ellipseOutline,
  notificationsOutline,
  powerOutline,
} from 'ionicons/icons';
import { HomeIndex } from '../core/homes/home-index';
import { ActionForm } from './action-form';
import { ActionDraft, ActionType, newActionDraft } from './action-draft';
import { ActionSentence } from './action-sentence';

/**
 * The template looks in glyphs first, then here, and finally takes ellipseOutline, which is what
 * an action without a type gets.
 */
const icons: Partial<Record<ActionType, string>> = {
  switch: powerOutline,
  regulate: powerOutline,
  notification: notificationsOutline,
  scene: albumsOutline,
};
/**
 * Drawn from a CSS variable instead of an ion-icon: 'remote' becomes var(--glyph-remote), so each
 * name here needs a variable to match. An entry here wins over one in icons.
 */
const glyphs: Partial<Record<ActionType, string>> = { ir: 'remote', curtain: 'curtain' };

/** The actions of a trigger; each is shown as a sentence or, while edited, as a form. */
@Component({
  selector: 'workflows-action-list',
  imports: [ActionForm, IonButton, IonIcon, ActionSentence, TranslatePipe],
  template: `
    <h2 class="section-heading">
      {{ 'NewTriggerPage.actions' | translate }}
      <ion-button
        color="medium"
        fill="clear"
        [attr.aria-label]="'NewTriggerPage.addAction' | translate"
        (click)="addAction()"
      >
        <ion-icon slot="icon-only" aria-hidden="true" [icon]="add" />
      </ion-button>
    </h2>
    @for (draft of actions(); track $index) {
      @let number = $index + 1;
      <section
        role="group"
        [attr.aria-label]="'NewTriggerPage.actionNumber' | translate: { number }"
      >
        <header>
          @if (glyphs[draft.type!]; as glyph) {
            <i class="glyph" [style.--glyph]="'var(--glyph-' + glyph + ')'"></i>
          } @else {
            <ion-icon aria-hidden="true" [icon]="icons[draft.type!] ?? ellipseOutline" />
          }
          <h3>{{ 'NewTriggerPage.actionNumber' | translate: { number } }}</h3>
          @if (actions().length > 1) {
            <ion-button color="danger" fill="clear" (click)="deleteAction($index)">{{
              'common.delete' | translate
            }}</ion-button>
          }
          @if (!draft.isOpen) {
            <ion-button fill="clear" (click)="change($index, { isOpen: true })">{{
              'common.edit' | translate
            }}</ion-button>
          }
        </header>
        @if (draft.isOpen) {
          <workflows-action-form
            [home]="home()"
            [highlighted]="highlighted()"
            [draft]="draft"
            (draftChange)="change($index, $event)"
          />
        } @else {
          <workflows-action-sentence [draft]="draft" [home]="home()" />
        }
      </section>
    }
  `,
  styles: `
    .section-heading {
      color: var(--text-quiet);
    }
    .section-heading ion-button {
      width: var(--touch);
      margin-inline-end: -10px;
      ion-icon {
        font-size: 24px;
      }
    }
    section {
      margin-bottom: var(--gap-tiles);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      overflow: hidden;
    }
    header {
      display: flex;
      align-items: center;
      min-height: 52px;
      padding-inline: var(--space-4) var(--space-2);
      font-size: 22px;
      color: var(--text-quiet);
    }
    h3 {
      flex: 1;
      margin: 0 var(--space-3);
      font: var(--type-label);
      font-weight: 600;
      color: var(--text);
    }
    workflows-action-sentence {
      display: block;
      padding: 0 var(--space-4) var(--space-4);
    }
  `,
})
export class ActionList {
  readonly actions = model.required<readonly ActionDraft[]>();
  readonly home = input.required<HomeIndex>();
  /** The group's room, preselected for new actions. */
  readonly roomId = input('');
  /** Flashes the type field of open actions to show the next step. */
  readonly highlighted = input(false);

  protected readonly add = add;
  protected readonly ellipseOutline = ellipseOutline;
  protected readonly icons = icons;
  protected readonly glyphs = glyphs;

  /**
   * Appends at the end, so the indexes of the existing sections stay valid. No type is passed, so
   * the user begins with that field.
   */
  protected addAction = () =>
    this.actions.update((actions) => [...actions, newActionDraft(this.roomId())]);

  /**
   * The template offers deletion only while there is more than one action, which keeps the list
   * from running empty; the method itself does not check. Sections are tracked by index: when the
   * first of three goes, the first two sections are reused for the remaining drafts and the third
   * is removed.
   */
  protected deleteAction = (index: number) =>
    this.actions.update((actions) => actions.filter((_, i) => i !== index));

  /**
   * Takes a few fields or a whole draft. A key that is present with the value undefined still
   * overwrites, and that is how a stored cleared by the form gets through. The other drafts remain
   * the same objects, so nothing is recomputed for their sections.
   */
  protected change = (index: number, changes: Partial<ActionDraft>) =>
    this.actions.update((actions) =>
      actions.map((draft, i) => (i === index ? { ...draft, ...changes } : draft)),
    );
}
