import { test as base } from '../app.ts';
import { buildForPhones } from '../../tools/build-app.ts';
import { Phone } from './phone.ts';
import type { PhoneKind } from './plugins.ts';
import { cloudUrl, userAgents } from './web-view.ts';

const folder = 'dist/test-phone';

/** Builds the application for phones if needed. */
export const build = () =>
  buildForPhones('Debrom', { cloud: cloudUrl, folder, googleServices: true });

interface Fixtures {
  kind: PhoneKind;
  phone: Phone;
}

/** A phone on which the application runs for the first time. */
export const test = base.extend<Fixtures>({
  kind: ['android', { option: true }],
  userAgent: ({ kind }, use) => use(userAgents[kind]),
  phone: async ({ context, kind, platform }, use) => {
    const phone = new Phone(kind, platform, context, `${folder}/browser`);
    await phone.open();
    await use(phone);
    phone.expectOnlySupportedCalls();
  },
});
