import { Service } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { AccountLink, Caller, isAssistant } from './account-link';

interface Plugin {
  /** Who started the application to have accounts linked, by the phone's own word. */
  getCaller(): Promise<Caller>;
  handBack(answer: { value: unknown }): Promise<void>;
}

/** Without its native part, which this build lacks, each call is refused with a word about that. */
const plugin = registerPlugin<Plugin>('AccountLink');

@Service()
export class PhoneAccountLink implements AccountLink {
  isRequested = async () => isAssistant(await plugin.getCaller());
  handBack = (value: unknown) => plugin.handBack({ value });
}
