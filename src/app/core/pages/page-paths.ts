/** Pages whose path is one of these, followed by the page's name. */
const pagesByParent = {
  '/app/settings/': [
    'ProfileSettingsPage',
    'DisplayProfilePage',
    'ChangePasswordPage',
    'EditProfilePage',
    'NotificationSettingsPage',
    'DefaultsSettingsPage',
    'CreateHomePage',
    'RegisterHomePage',
    'HomeDetailsPage',
    'EditHomePage',
    'HomeUsersPage',
    'PrimeUserDetailsPage',
    'PendingUserDetailsPage',
    'OtherUserDetailsPage',
    'CreateRoomPage',
    'DisplayRoomsPage',
    'RoomDetailsPage',
    'CreateIrAppPage',
    'AllAccountsPage',
    'InstructionsGooglePage',
    'InstructionsAlexaPage',
    'ConfigureAlexaPage',
    'SupportMainPage',
    'FaqCategoriesPage',
    'FaqsPage',
    'LanguagesPage',
    'UpdatesPage',
    'AboutPage',
    'ContactUsPage',
    'FeedbackPage',
    'SurveyFormListPage',
    'FillSurveyFormPage',
    'TicketsListPage',
    'CreateTicketPage',
    'DisplayIrAppsPage',
    'IrAppDetailsPage',
    'EditIrAppPage',
    'SetUpRemotePage',
    'ConfigureRemotePage',
    'SboardListPage',
    'SwitchBoardDisplayPage',
    'CameraDetailsPage',
    'PairLockPage',
    'ManageSmsAccessPage',
    'ManageDeviceWifiPage',
  ],
  '/app/rooms/': [
    'SwitchesInRoomPage',
    'SwitchHistoryPage',
    'DisplaySchedulePage',
    'CreateSchedulePage',
    'ScheduleDetailsPage',
    'SwitchStatsPage',
    'EditSchedulePage',
    'MotorSwitchesPage',
    'GroupControlPage',
    'TyNotificationsPage',
    'RealRemotePage_X',
  ],
  '/app/rooms/SwitchesInRoomPage/': ['ThermostatPage'],
  '/app/remotes/': [
    'RealRemotePage',
    'RemotesListPage',
    'CustomRemotePage',
    'ExtraButtonsPage',
    'EpgMainPage',
    'DisplaySchedulePage_X',
    'ScheduleDetailsPage_X',
    'EditSchedulePage_X',
    'CreateIrAppPage_X',
    'ConfigureRemotePage_X',
    'SetUpRemotePage_X',
  ],
  '/app/scenes/': [
    'CreateScenePage',
    'CreateWorkflowPage',
    'EditWorkflowPage',
    'ConfigWorkflowPage',
    'SceneDetailsPage',
    'EditScenePage',
    'RoomListPage',
  ],
  '/app/home/': ['RemotesListPage_X'],
  '/': ['CreateHomePage_X'],
} as const;

/**
 * Pages whose path does not end in their own name, so each is written out in full. A key added
 * here joins `PageName` and `pagePaths` by itself. The paths are taken over unchanged, including
 * `app`, which has no leading slash.
 */
const otherPaths = {
  TabsPage: 'app',
  HomePage: '/app/home',
  RoomsPage: '/app/rooms',
  ProfilePage: '/app/settings',
  ScenesPage: '/app/scenes',
  RemotePage: '/app/remotes',
  LoginPage: '/login',
  SignupPage: '/signup',
  ForgotPasswordPage: '/forgot-password',
  ForgotPasswordDetailsPage: '/forgot-password-details',
  SetupPage: '/setup',
} as const;

/** The ending "_X" stands for a second path of the same page. */
export type PageName =
  keyof typeof otherPaths | (typeof pagesByParent)[keyof typeof pagesByParent][number];
/**
 * The names without the ending: `RealRemotePage_X` drops out, `RealRemotePage` stays.
 */
export type PageClass = Exclude<PageName, `${string}_X`>;

/**
 * Takes off the ending only where it closes the name, so other names come back unchanged.
 * `replace` returns a plain string; the cast holds as long as each name with `_X` is also listed
 * without it.
 */
export const pageClassOf = (page: PageName) => page.replace(/_X$/, '') as PageClass;

/**
 * `RemotesListPage` leads to `/app/remotes/RemotesListPage`, and `RemotesListPage_X` to
 * `/app/home/RemotesListPage`. The key keeps the ending while the path loses it. A name listed
 * twice without the ending would keep just the later path, because a map overwrites equal keys.
 * `Object.entries` widens the keys to strings, hence the cast for the first group and the typed
 * tuple for the second.
 */
export const pagePaths = new Map<PageName, string>([
  ...(Object.entries(otherPaths) as [PageName, string][]),
  ...Object.entries(pagesByParent).flatMap(([parent, pages]) =>
    pages.map((page): [PageName, string] => [page, parent + pageClassOf(page)]),
  ),
]);

/** Whether the router has failed because no route matches the URL. */
export const isUnknownRoute = (failure: unknown) =>
  (Object(failure) as { code?: number }).code === 4002;
