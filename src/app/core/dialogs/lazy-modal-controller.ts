import { Service } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';

/** Ionic's own is no service that can be loaded when it is needed. */
@Service()
export class LazyModalController extends ModalController {}
