/*
 * Registers the workflow pages by name, each with a function importing its code on demand.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const workflowsPages = lazyPages({
  CreateWorkflowPage: () => import('./create-workflow.page'),
  ConfigWorkflowPage: () => import('./config-workflow.page'),
  EditWorkflowPage: () => import('./edit-workflow.page'),
});
