import { pages } from '../core/pages/pages';

export const shellPages = pages({
  TabsPage: () => import('./tabs.page'),
  LoginPage: () => import('./login.page'),
  SignupPage: () => import('./signup.page'),
  ForgotPasswordPage: () => import('./forgot-password.page'),
  ForgotPasswordDetailsPage: () => import('./forgot-password-details.page'),
  ProfilePage: () => import('./profile.page'),
  ProfileSettingsPage: () => import('./profile-settings.page'),
  DisplayProfilePage: () => import('./display-profile.page'),
  EditProfilePage: () => import('./edit-profile.page'),
  ChangePasswordPage: () => import('./change-password.page'),
  NotificationSettingsPage: () => import('./notification-settings.page'),
  LanguagesPage: () => import('./languages.page'),
});
