/*
 * Maps the page names used for navigation, such as 'FaqCategoriesPage', to their imports. Each
 * import sits in a function, so listing a page here does not load its code.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const supportPages = lazyPages({
  SupportMainPage: () => import('./support-main.page'),
  ContactUsPage: () => import('./contact-us.page'),
  TicketsListPage: () => import('./tickets-list.page'),
  CreateTicketPage: () => import('./create-ticket.page'),
  FaqCategoriesPage: () => import('./faq-categories.page'),
  FaqsPage: () => import('./faqs.page'),
  FeedbackPage: () => import('./feedback.page'),
  SurveyFormListPage: () => import('./survey-form-list.page'),
  FillSurveyFormPage: () => import('./fill-survey-form.page'),
  AboutPage: () => import('./about.page'),
});
