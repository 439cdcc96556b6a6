/*
 * Maps the names of the schedule pages to imports that load their code on demand.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const schedulesPages = lazyPages({
  DisplaySchedulePage: () => import('./display-schedule.page'),
  CreateSchedulePage: () => import('./create-schedule.page'),
  ScheduleDetailsPage: () => import('./schedule-details.page'),
  EditSchedulePage: () => import('./edit-schedule.page'),
});
