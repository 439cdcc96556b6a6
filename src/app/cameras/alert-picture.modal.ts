/*
 * Shows one camera alert as a picture with its time below. The alert arrives as a required input:
 * its picture URL fills the image, its type text serves as both the header title and the
 * alternative text, and its time passes through toAlertTime before the pipe formats it.
 */
import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TimePipe } from '../core/language/localized-time';
import { ModalHeader } from '../ui/modal-header';
import { CameraAlert, toAlertTime } from './alerts';

/** The picture of an alert in full size. */
@Component({
  selector: 'page-alert-picture',
  imports: [IonContent, ModalHeader, TimePipe],
  template: `
    <ui-modal-header [title]="alert().msgTypeContent" />
    <ion-content>
      <figure>
        <img [src]="alert().attachPics" [alt]="alert().msgTypeContent" />
        <figcaption>{{ toAlertTime(alert()) | time: 'cameraAlert' }}</figcaption>
      </figure>
    </ion-content>
  `,
  styles: `
    figure {
      display: flex;
      flex-direction: column;
      justify-content: center;
      min-height: 100%;
      margin: 0;
    }
    img {
      width: 100%;
      max-height: 75vh;
      object-fit: contain;
    }
    figcaption {
      padding: var(--space-3);
      font: var(--type-small);
      color: var(--text-quiet);
      text-align: center;
    }
  `,
})
export class AlertPicturePage {
  readonly alert = input.required<CameraAlert>();
  /**
   * Templates can only reach members of the class, so the imported function is exposed here.
   */
  protected readonly toAlertTime = toAlertTime;
}
