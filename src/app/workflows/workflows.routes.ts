import { pages } from '../core/pages/pages';

export const workflowsPages = pages({
  CreateWorkflowPage: () => import('./create-workflow.page'),
  ConfigWorkflowPage: () => import('./config-workflow.page'),
  EditWorkflowPage: () => import('./edit-workflow.page'),
});
