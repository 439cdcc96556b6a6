/*
 * Shows five introductory slides and then leads to the login page. One signal, currentIndex, is
 * shared with the slide component by two-way binding, and the template derives the faint logo, the
 * skip button and the state of the last slide from it. Both the skip button and the button on the
 * last slide end in startApp, which remembers that the introduction was seen once the navigation
 * has succeeded.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowForward } from 'ionicons/icons';
import { ENVIRONMENT, maker } from '../core/brand/environment';
import { NavService } from '../core/pages/nav.service';
import { Logo } from '../ui/logo';
import { MarkedText } from '../ui/marked-text';
import { Slides } from '../ui/slides';

/**
 * With index 2, 2 % 4 is 2, so the background logo shows and the skip button is present. With
 * index 4, 4 % 4 is 0, so the logo fades out, the skip button is removed and the last section
 * stops being inert. Until then inert keeps its button out of the keyboard order while another
 * slide is in view.
 */
@Component({
  selector: 'ib-page-slider',
  imports: [IonButton, IonContent, IonIcon, Logo, MarkedText, Slides, TranslatePipe],
  template: `
    <ion-content [scrollY]="false">
      <ui-logo class="background" aria-hidden="true" [class.shown]="currentIndex() % 4" />
      <ui-slides [(index)]="currentIndex">
        <section>
          <ui-logo />
          <h1>
            <ui-marked-text [text]="'SliderPage.welcome' | translate: { app: app_name }" />
          </h1>
        </section>
        <section>
          <img src="assets/img/slide-control.svg" [alt]="'SliderPage.control' | translate" />
        </section>
        <section>
          <img src="assets/img/slide-rooms.svg" [alt]="'SliderPage.rooms' | translate" />
        </section>
        <section>
          <img src="assets/img/slide-times.svg" [alt]="'SliderPage.times' | translate" />
        </section>
        <section [inert]="currentIndex() < 4">
          <img src="assets/img/slide-welcome.svg" alt="" />
          <h1>{{ 'SliderPage.jump' | translate }}</h1>
          <ion-button expand="block" (click)="startApp()">
            {{ 'SliderPage.continue' | translate }}
            <ion-icon slot="end" aria-hidden="true" [flipRtl]="true" [icon]="forwardIcon" />
          </ion-button>
        </section>
      </ui-slides>
      @if (currentIndex() < 4) {
        <ion-button
          fill="clear"
          class="skip"
          [class.right]="rightSideSkip[currentIndex()]"
          (click)="startApp()"
          >{{ 'SliderPage.skip' | translate }}</ion-button
        >
      }
    </ion-content>
  `,
  styles: `
    ion-content {
      --padding-start: 0;
      --padding-end: 0;
      --padding-bottom: 0;
    }
    ui-slides {
      height: 100%;
      padding-bottom: env(safe-area-inset-bottom);
      box-sizing: border-box;
    }
    section {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: 24px;
      padding: 64px 24px 24px;
      text-align: center;
    }
    section ui-logo {
      font-size: 72px;
    }
    img {
      width: min(100%, 440px);
      min-height: 0;
      object-fit: contain;
    }
    h1 {
      margin: 0;
      font: var(--type-title);
      font-weight: 500;
    }
    section ion-button {
      width: min(100%, 440px);
    }
    .background {
      position: absolute;
      inset-block-start: calc(20px + env(safe-area-inset-top));
      inset-inline: 0;
      justify-content: center;
      opacity: 0;
      transition: opacity 0.3s;
    }
    .background.shown {
      opacity: 0.2;
    }
    .skip {
      position: absolute;
      inset-block-start: calc(12px + env(safe-area-inset-top));
      inset-inline-start: 12px;
    }
    .skip.right {
      inset-inline: auto 12px;
    }
  `,
})
export class SliderPage {
  protected readonly forwardIcon = arrowForward;
  protected readonly currentIndex = signal(0);
  /**
   * Indexed by slide: 1 moves the skip button to the end side, as on slides 0 and 1, and 0 leaves
   * it at the start side, as on slides 2 and 3.
   */
  protected readonly rightSideSkip = [1, 1, 0, 0, 1];
  protected readonly app_name = appName();
  private readonly navCtrl = inject(NavService);

  protected async startApp() {
    // The flag is written only after navigateRoot reports success; otherwise the user stays on the
    // slides and the introduction does not count as seen.
    if (await this.navCtrl.navigateRoot('LoginPage'))
      localStorage.setItem('hasSeenTutorial', 'true');
  }
}

/**
 * Has to run while the component is being constructed, as the field initializer does, because
 * inject() throws outside an injection context.
 */
function appName() {
  const { partner, partner_meta } = inject(ENVIRONMENT);
  if (!partner) return maker.full_name;
  // A partner brand without a name stops the page from being created, instead of welcoming the
  // user to an application with a blank name.
  if (!partner_meta?.app_name) throw new Error('APP NAME NOT MENTIONED, SEE ENV');
  return partner_meta.app_name;
}
