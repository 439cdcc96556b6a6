import { Service } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';

/** Ionic's controller as a service that can be loaded on demand. */
@Service()
export class LazyModalController extends ModalController {}
