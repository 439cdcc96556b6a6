/*
 * Draws the toolbar at the top of a page or modal and decides what a click on its back button
 * does. The inputs feed the template, while a click listener on the host element sees clicks
 * before the button itself. It takes over if the parent gave `backAction` or the user came from
 * another tab; otherwise Ionic's button handles the click with its `defaultHref`.
 */
import { Component, ElementRef, inject, input } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { setModalLabel } from '../core/dialogs/modal-opener';
import { NavService } from '../core/pages/nav.service';

/**
 * Header of a page or modal: back button if there is a way back, title, and projected buttons. An
 * element with the attribute "page-title" replaces the title.
 */
@Component({
  selector: 'ui-page-header',
  imports: [IonBackButton, IonButtons, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        @if (back()) {
          <ion-buttons slot="start">
            <!-- It reads its label only once, so a change of language needs a new one. -->
            @for (name of [('common.back' | translate).toLowerCase()]; track name) {
              <ion-back-button
                text=""
                [attr.aria-label]="name"
                [defaultHref]="navCtrl.isFromOtherTab() ? '/' : backTo()"
              />
            }
          </ion-buttons>
        }
        <ion-title role="heading" aria-level="1" [class.root]="isTabRoot()">
          <ng-content select="[page-title]"
            ><bdi>{{ title() }}</bdi></ng-content
          >
        </ion-title>
        @if (subtitle(); as text) {
          <p>
            <bdi>{{ text }}</bdi>
          </p>
        }
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-title {
      position: static;
      padding-inline: var(--space-2);
      font: var(--type-page);
      text-align: start;

      &.root {
        font: var(--type-title);
      }
    }
    ion-title:has(+ p) {
      padding-top: var(--space-2);
    }
    p {
      margin: 0 0 var(--space-2);
      padding-inline: var(--space-2);
      font: var(--type-small);
      color: var(--text-quiet);
      white-space: nowrap;
    }
    /* Text in another direction is cut at its own end and starts where the title does. */
    bdi {
      display: block;
      width: fit-content;
      max-width: 100%;
      overflow: hidden;
      text-overflow: ellipsis;
    }
    /* Large text may need a second line. */
    ion-title bdi {
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: var(--title-lines, 2);
      white-space: normal;
      line-height: var(--title-line, 1.4);
      /* Some scripts have letters taller than the line, which would be cut. */
      max-width: calc(100% + var(--reach, 0px));
      margin-inline: calc(-1 * var(--reach, 0px));
      padding: var(--reach, 0);
      overflow-wrap: anywhere;
    }
  `,
})
export class PageHeader {
  /**
   * Needed even when a "page-title" element is projected, because the constructor also passes it
   * on as the modal's label.
   */
  readonly title = input('');
  /**
   * When empty, the paragraph is not rendered at all, and the title loses its extra padding at the
   * top.
   */
  readonly subtitle = input('');
  /** The first page of a tab has a larger title. */
  readonly isTabRoot = input(false);
  /**
   * With false there is no back button in the header, so `backAction` and `backTo` have no effect.
   */
  readonly back = input(true);
  /** Target of the back button after a reload, when there is no page to return to. */
  readonly backTo = input<string>();
  /** Replaces what the back button does. */
  readonly backAction = input<() => unknown>();
  protected readonly navCtrl = inject(NavService);

  constructor() {
    // Ionic's back button knows only its own tab. The capturing listener runs before it.
    const interceptBack = (event: Event) => {
      // The listener sits on the whole header, so clicks on the title and on projected buttons
      // arrive here too and must go on untouched.
      if (!(event.target as Element).closest('ion-back-button')) return;
      // `backAction` wins over the tab rule. Both are read at the click, so an input that changed
      // after construction counts.
      const leave =
        this.backAction() ?? (this.navCtrl.isFromOtherTab() ? () => this.navCtrl.pop() : undefined);
      // Without a replacement the event travels on to Ionic's button.
      if (!leave) return;
      // This is still the capturing phase on an ancestor, so stopping here keeps the click from
      // ever reaching the button; otherwise both would navigate.
      event.stopPropagation();
      event.preventDefault();
      leave();
    };
    const header = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The host exists before its template is rendered, so this works in the constructor, and it
    // also covers back buttons that are made anew after a change of language.
    header.addEventListener('click', interceptBack, { capture: true });
    // Hands over the signal, not its value: inputs are not set yet in the constructor, and
    // `title()` would still be empty.
    setModalLabel(this.title);
  }
}
