import { DestroyRef, inject, InjectionToken, Injector, InputSignal, Type } from '@angular/core';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { modalCloser, modalOpener } from '../../core/dialogs/modal-opener';
import { getTransition } from '../../core/utils/transitions';

/** "REFRESH" tells the page that started the setup to reload its lists; "DIE" also closes the step below. */
export type SetupResult = 0 | 'REFRESH' | 'DIE' | undefined;

type ValueOf<Input> = Input extends InputSignal<infer Value> ? Value : never;
type InputsOf<Page> = {
  [Name in keyof Page as Page[Name] extends InputSignal<infer _> ? Name : never]: ValueOf<
    Page[Name]
  >;
};
/** The page's inputs as an argument, or no argument if it has none. */
type PageInputs<Page> = keyof InputsOf<Page> extends never ? [] : [inputs: InputsOf<Page>];

/** The open pages of one setup, from the first to the last. */
interface SetupStack {
  /** Stays the same when the user switches to another home. */
  homeId: string;
  steps: SetupStep[];
}
export const SETUP_STACK = new InjectionToken<SetupStack>('setup stack');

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
      // The phone's back button does the same as the one in the header.
      canDismiss: (_result?: unknown, role?: string) => {
        if (role === 'backdrop') stack.steps.at(-1)?.onBackKey();
        return Promise.resolve(role !== 'backdrop');
      },
      ...getTransition('CONFIGURATION'),
    });
}

/** Starts a setup with its first page; resolves to the result of the setup. */
export function setupStarter() {
  const open = stepOpener();
  return <Page extends object>(homeId: string, page: Type<Page>, ...inputs: PageInputs<Page>) =>
    open({ homeId, steps: [] }, page, inputs[0]);
}

/**
 * One page of a setup. Setup pages are modals on top of each other, which close together at the
 * end. Each page creates its own step and passes it to `ui-setup-frame`.
 */
export class SetupStep {
  private readonly stack = inject(SETUP_STACK);
  private readonly open = stepOpener();
  private readonly ask = confirmDialog();
  /** Starts with 1. */
  readonly number = this.stack.steps.push(this);
  readonly homeId = this.stack.homeId;
  /** Set by `SetupFrame`. */
  onBackKey: () => unknown = () => undefined;

  constructor() {
    const { steps } = this.stack;
    inject(DestroyRef).onDestroy(() => steps.splice(steps.indexOf(this), 1));
  }

  /** Covered pages receive no event, so they have to ask. */
  isOnTop = () => this.stack.steps.at(-1) === this;

  /**
   * Opens the next page and resolves to its result. Does nothing if the user has left this page or
   * gone on meanwhile.
   */
  async openNext<Page extends object>(page: Type<Page>, ...inputs: PageInputs<Page>) {
    if (!this.isOnTop()) return undefined;
    return this.open(this.stack, page, inputs[0]);
  }

  /** Closes this page only. */
  readonly back: (result?: SetupResult) => Promise<void> = modalCloser();

  /** Offers to leave the setup. `leave` runs when the user confirms; by default it closes all pages. */
  async confirmExit(
    head = 'common.exitSetup',
    text = 'common.exitSetupText',
    leave: () => unknown = () => this.closeAll(),
  ) {
    if (await this.ask({ head, text, cancel: 'common.continue', ok: 'common.exit' })) await leave();
  }

  /** Closes all pages of the setup, the last one first. */
  async closeAll(result?: SetupResult) {
    for (const step of this.stack.steps.toReversed()) await step.back(result);
  }
}
