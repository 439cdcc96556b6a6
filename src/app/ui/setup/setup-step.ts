import { DestroyRef, inject, InjectionToken, Injector, InputSignal, Type } from '@angular/core';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { modalCloser, modalOpener } from '../../core/dialogs/modal-opener';
import { getTransition } from '../../core/utils/transitions';

/**
 * How a step ended: "REFRESH" asks whoever began the setup to read its lists again, "DIE" that the
 * step under it closes too, 0 or nothing for nothing.
 */
export type SetupResult = 0 | 'REFRESH' | 'DIE' | undefined;

type ValueOf<Input> = Input extends InputSignal<infer Value> ? Value : never;
type InputsOf<Page> = {
  [Name in keyof Page as Page[Name] extends InputSignal<infer _> ? Name : never]: ValueOf<
    Page[Name]
  >;
};
/** What a page is opened with: each of its inputs, when it has any. */
type PageInputs<Page> = keyof InputsOf<Page> extends never ? [] : [inputs: InputsOf<Page>];

/** The open pages of one setup, the first at the bottom. */
interface SetupStack {
  /** The home that is set up, whichever comes into use meanwhile. */
  homeId: string;
  steps: SetupStep[];
}
export const SETUP_STACK = new InjectionToken<SetupStack>('setup chain');

function stepOpener() {
  const open = modalOpener();
  const parent = inject(Injector);
  return <Page extends object>(
    stack: SetupStack,
    component: Type<Page>,
    componentProps: object = {},
  ) =>
    open<SetupResult>({
      component,
      componentProps,
      cssClass: 'setup-step',
      injector: Injector.create({ parent, providers: [{ provide: SETUP_STACK, useValue: stack }] }),
      // The phone's back key does what the header's button does.
      canDismiss: (_result?: unknown, role?: string) => {
        if (role === 'backdrop') stack.steps.at(-1)?.onBackKey();
        return Promise.resolve(role !== 'backdrop');
      },
      ...getTransition('CONFIGURATION'),
    });
}

/** Begins a setup in a home with its first page, and ends with what the setup hands back. */
export function setupStarter() {
  const open = stepOpener();
  return <Page extends object>(homeId: string, page: Type<Page>, ...inputs: PageInputs<Page>) =>
    open({ homeId, steps: [] }, page, inputs[0]);
}

/**
 * One page of a setup: a modal over the pages before it, which all close together at the end. A page
 * makes its own, `step = new SetupStep()`, and shows it in `ui-setup-frame`.
 */
export class SetupStep {
  private readonly stack = inject(SETUP_STACK);
  private readonly open = stepOpener();
  private readonly ask = confirmDialog();
  /** Counted from 1. */
  readonly number = this.stack.steps.push(this);
  readonly homeId = this.stack.homeId;
  /** Set by the frame. */
  onBackKey: () => unknown = () => undefined;

  constructor() {
    const { steps } = this.stack;
    inject(DestroyRef).onDestroy(() => steps.splice(steps.indexOf(this), 1));
  }

  /** Pages under others hear of nothing when they are covered. */
  isOnTop = () => this.stack.steps.at(-1) === this;

  /**
   * Opens the next page over this one, and answers how it ended. A late answer opens nothing any
   * more when the user has left this page, or gone on from it.
   */
  async openNext<Page extends object>(page: Type<Page>, ...inputs: PageInputs<Page>) {
    if (!this.isOnTop()) return undefined;
    return this.open(this.stack, page, inputs[0]);
  }

  /** Closes this page alone, which shows the one before it as it was. */
  readonly back: (result?: SetupResult) => Promise<void> = modalCloser();

  /** Asks whether to leave the setup, and closes all its pages when the user agrees, unless `leave` does less. */
  confirmExit = (
    head = 'common.exitSetup',
    text = 'common.exitSetupText',
    leave: () => unknown = () => this.closeAll(),
  ) => this.ask({ head, text, cancel: 'common.continue', ok: 'common.exit' }, leave);

  /** Closes all pages of the setup, the last one first, and hands back the result. */
  async closeAll(result?: SetupResult) {
    for (const step of this.stack.steps.toReversed()) await step.back(result);
  }
}
