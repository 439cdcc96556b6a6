import { buildApp } from '../tools/build-app.ts';
import { test } from './app.ts';

test('the application is built', async ({ brand }) => {
  test.setTimeout(0);
  if (!process.env.APP) await buildApp(brand);
});
