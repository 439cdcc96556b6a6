/*
 * Answers crash reports on phones with a function that `noPlugin` makes from a message.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { CrashReports } from './crash-reports';

@Service()
export class PhoneCrashReports implements CrashReports {
  report = noPlugin('Crash reports are not supported');
}
