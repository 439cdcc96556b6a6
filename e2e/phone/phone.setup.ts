/*
 * Builds the phone application as a test without time limit.
 */
import { test } from '@playwright/test';
import { build } from './fixture.ts';

test('the application for phones is built', async () => {
  test.setTimeout(0);
  await build();
});
