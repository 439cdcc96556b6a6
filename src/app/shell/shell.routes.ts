/*
 * Maps page names to dynamic imports, so the code of a page is fetched when its loader runs rather
 * than at startup. Keys such as LoginPage and TabsPage are the same strings that pages here pass
 * to NavService.navigateRoot, so renaming one breaks those calls.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const shellPages = lazyPages({
  TabsPage: () => import('./tabs.page'),
  LoginPage: () => import('./account/login.page'),
  SignupPage: () => import('./account/signup.page'),
  ForgotPasswordPage: () => import('./account/forgot-password.page'),
  ForgotPasswordDetailsPage: () => import('./account/forgot-password-details.page'),
  ProfilePage: () => import('./settings/profile.page'),
  ProfileSettingsPage: () => import('./settings/profile-settings.page'),
  DisplayProfilePage: () => import('./account/display-profile.page'),
  EditProfilePage: () => import('./account/edit-profile.page'),
  ChangePasswordPage: () => import('./account/change-password.page'),
  NotificationSettingsPage: () => import('./settings/notification-settings.page'),
  LanguagesPage: () => import('./settings/languages.page'),
});
