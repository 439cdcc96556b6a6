/*
 * Builds the enter and leave animations of modals and looks them up by kind; an unknown kind
 * yields an empty object. The animations are functions, so the modal's elements and the text
 * direction are read when one runs, not when the module loads.
 */
import type { AnimationBuilder } from '@ionic/angular';
import { createAnimation } from '@ionic/core/components';

interface Transition {
  enterAnimation?: AnimationBuilder;
  leaveAnimation?: AnimationBuilder;
}

/**
 * These parts sit in the modal's shadow root, which a query on the document would not reach.
 */
const backdrop = (modal: HTMLElement) =>
  createAnimation().addElement(modal.shadowRoot!.querySelectorAll('ion-backdrop'));
const wrapper = (modal: HTMLElement) =>
  createAnimation().addElement(modal.shadowRoot!.querySelectorAll('.modal-wrapper, .modal-shadow'));

/** Beyond the edge at which lines of text end. */
const offScreen = () => `translateX(${document.dir === 'rtl' ? '-' : ''}100%)`;

const slide: Transition = {
  // Only the position is animated, so the opacity is set beforehand; a wrapper hidden by its
  // styles would otherwise stay invisible.
  enterAnimation: (modal: HTMLElement) =>
    wrapper(modal)
      .duration(500)
      .easing('cubic-bezier(.1, .7, .1, 1)')
      .beforeStyles({ opacity: 1 })
      .fromTo('transform', offScreen(), 'translateX(0)'),
  // Zero duration makes the modal vanish at once.
  leaveAnimation: (modal: HTMLElement) =>
    wrapper(modal).duration(0).fromTo('transform', 'translateX(0)', offScreen()),
};

const zoom: Transition = {
  enterAnimation: (modal: HTMLElement) =>
    createAnimation()
      .duration(500)
      .easing('cubic-bezier(0.36, 0.66, 0.04, 1)')
      .addAnimation([
        backdrop(modal).fromTo('opacity', 0.01, 0.4),
        wrapper(modal).fromTo('opacity', 0, 1).fromTo('transform', 'scale(0.1)', 'scale(1)'),
      ]),
  // Starts from the values at which entering ended, so nothing jumps. Both parts take duration and
  // easing from the parent animation.
  leaveAnimation: (modal: HTMLElement) =>
    createAnimation()
      .duration(400)
      .easing('ease-out')
      .addAnimation([
        backdrop(modal).fromTo('opacity', 0.4, 0),
        wrapper(modal).fromTo('opacity', 1, 0).fromTo('transform', 'scale(1)', 'scale(0.1)'),
      ]),
};

const transitions: Record<string, Transition> = {
  CONFIGURATION: slide,
  PROGRAM_DETAILS: zoom,
  COLOR_PICKER_PAGE: zoom,
};

/** Animations for a kind of modal, to be merged into its options. */
export const getTransition = (kind: string): Transition => transitions[kind] ?? {};
