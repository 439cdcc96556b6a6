/**
 * Every screen there is and the way there, in English words whatever the language:
 *
 *     Name            taps what is called so; "Fan…" whatever begins so, "…Fan" whatever ends so
 *     Fan / Settings  taps what is called "Settings" in the tile or row of the fan
 *     Name = Study    types into a field
 *     Room : Study    chooses from a select
 *     /app/home       opens an address
 *     localStorage.x = y    sets what the phone remembers
 *     @leo            signs somebody else in, "@" nobody; it comes first
 *     !phone {...}    tells the local platform something
 *
 * The name of another screen stands for the way there.
 */
export const screens: Record<string, string> = {
  // Accounts
  slides: '@ > /slides',
  login: '@ > /login',
  'login-refused': 'login > Email/Phone = nobody > Password = nothing > Login',
  'sign-up': 'login > Create New Account',
  'forgot-password': 'login > Forgot Password',
  'forgot-password-code': 'forgot-password > Email/Phone = noor@debrom.example > Submit',
  setup: '@noor > /setup',
  'join-home': 'setup > Join Home > email or phone = ravi@debrom.example > Search',
  'first-home': 'setup > New Home',

  // Home
  home: '/app/home',
  'home-empty': '@leo > /app/home',
  'home-choice': 'home > Lake House…',
  'turned-on': 'home > …Turned On',
  'scene-shortcuts': 'home > Add Scene Shortcuts',
  'switch-shortcuts': 'home > Add Switch Shortcuts',
  'remote-shortcuts': 'home > Add Remote Shortcuts',
  energy: "home > Today's Power Consumption",
  notifications: 'home > Notifications…',
  'home-locked': 'home > Lock',
  offline: 'home > !power {"cloud":false} > !phone {"network":true}',

  // Devices
  rooms: '/app/rooms',
  'rooms-reorder': 'rooms > Reorder Rooms',
  'room-off': 'rooms > Living Room / Switch Off',
  'living-room': 'rooms > Living Room,…',
  bedroom: 'rooms > Bedroom,…',
  kitchen: 'rooms > Kitchen,…',
  garden: 'rooms > Garden,…',
  'switches-reorder': 'living-room > Reorder Switches',
  'sensor-day': 'kitchen > …Temperature',
  'door-sensor': 'kitchen > Kitchen Door',
  'door-sensor-notifications': 'door-sensor > Notification Settings',
  'door-sensor-history': 'door-sensor > History',
  thermostat: 'bedroom > Thermostat',
  pump: 'devices > Garden > Garden Pump… > Edit > Room : None > Update Details > /app/rooms > Garden Pump',
  switch: 'living-room > Settings Ceiling Light',
  'switch-timer': 'switch > Set Auto Turn-Off Timer',
  'switch-history': 'switch > Switch toggle history for today',
  'switch-history-day': 'switch-history > Date…',
  'switch-type': 'switch > Appliance Type…',
  'switch-tag': '!phone {"platform":"android"} > switch > Add Switch to NFC…',
  schedules: 'garden > Settings Porch Light > Schedule…',
  'schedule-new': 'schedules > Create Schedule',
  'schedule-time': 'schedule-new > Schedule Time…',
  schedule: 'schedules > …Porch Light…',
  'schedule-edit': 'schedule > Edit',
  'schedule-history': 'schedule > Schedule History',

  // Lights
  light: 'bedroom > Bedside Light',
  'light-white': 'light > White',
  'light-colours': 'light > Color',
  'light-pattern-new': 'light-colours > Create new Pattern',
  'light-mood': 'light-colours > Add Mood',
  groups: 'rooms > Group Control',
  'group-new': 'groups > …Create a group',
  group:
    'group-new > Group Name = Evening > Switch Type : ON/OFF > Ceiling Light > Fan > Save > Evening',

  // Locks
  lock: 'rooms > Back Door',
  'lock-unlocked': 'lock > Unlock',
  'lock-settings': 'lock > Lock Settings',
  'lock-other-settings': 'lock-settings > Other Settings',
  'lock-auto': 'lock-other-settings > Set Auto Lock Time',
  'lock-sound': 'lock-other-settings > Lock Sound',
  'lock-remote-unlock': 'lock-other-settings > Remote Unlock',
  'lock-passage': 'lock-other-settings > Set Passage Mode',
  'lock-passcodes': 'lock-settings > Passcodes',
  'lock-passcode': 'lock-passcodes > Cleaner',
  'lock-passcode-new': 'lock-passcodes > Add Passcode',
  'lock-fingerprints': 'lock-settings > Fingerprints',
  'lock-fingerprint-new': 'lock-fingerprints > Add Fingerprint',
  'lock-cards': 'lock-settings > Key Cards',
  'lock-card-new': 'lock-cards > Add Key Card',
  'lock-history': 'lock-other-settings > Operation History',
  'lock-dongle': 'rooms > Front Door',
  'lock-bluetooth': 'rooms > Shed Door',
  'lock-calibrate': 'lock-other-settings > Calibrate Lock',

  // Cameras
  'camera-notifications':
    'devices > Garden > Garden Camera… > Edit > Room : None > Update Details > /app/rooms > Garden Camera / Notifications',
  'camera-picture': 'camera-notifications > Picture Somebody rings',

  // Scenes
  scenes: '/app/scenes',
  'scene-add': 'scenes > Add',
  'scene-card': 'scenes > Movie Night…',
  scene: 'scene-card > View',
  'scene-edit': 'scene > Edit',
  'scene-appliances': 'scene-edit > Edit Appliances',
  'scene-room': 'scene-appliances > Living Room…',
  'scene-new': 'scene-add > Scene',
  routine: 'scenes > Wake Up… > View',
  'routine-edit': 'routine > Edit',
  'routine-history': 'routine > Routine History',
  'routine-new': 'scene-add > Routine',
  workflows: 'scenes > Workflows',
  workflow: 'workflows > Hot Days…',
  'workflow-edit': 'workflow > Edit',
  'workflow-history': 'workflow > Workflow Execution History',
  'workflow-trigger': 'workflow > Add Trigger',
  'workflow-value': 'workflow-trigger > Temperature > above',
  'workflow-action': 'workflow-value > Okay',
  'workflow-new': 'workflows > Add',

  // Remotes
  remotes: '/app/remotes',
  'remote-tv': 'remotes > Living Room TV / Living Room TV',
  'remote-digits': 'remote-tv > Number Pad',
  'remote-all-buttons': 'remote-tv > All Buttons',
  'remote-air-conditioner': 'remotes > Living Room AC / Living Room AC',
  'remote-timer': 'remote-air-conditioner > Schedule',
  'remote-custom': 'remotes > Custom Remote / Custom Remote',
  'remote-custom-keys': 'remote-custom > Living Room TV…',
  'remote-new': 'remotes > Add Remote',
  'remote-new-name': 'remote-new > Projector > Next',
  'remote-new-device': 'remote-new-name > Device to Pair',
  'remote-new-brand':
    'remote-new-name > Room… > Living Room > Device to Pair > Living Room Blaster > Appliance Name = Beamer > Next',
  'remote-brands': 'remote-new-brand > Brand',
  'remote-trial': 'remote-brands > Search your Brand = Epson > Epson',

  // Programme guide
  guide: 'remotes > localStorage.wubo_epg_langs = English > Set Top Box / Set Top Box',
  'guide-later': 'guide > LATER',
  'guide-channels': 'guide > GUIDE',
  'guide-favourites': 'guide > FAV',
  'guide-remote': 'guide > Remote',
  'guide-digits': 'guide > Number Pad',
  'guide-filters': 'guide > Filters',
  'guide-now': 'guide > View More',
  'guide-channel-list': 'guide-digits > Channel Guide',
  'guide-channel': 'guide-favourites > Reel One…',
  'guide-programme': 'notifications > City Quiz…',

  // Settings
  settings: '/app/settings',
  'settings-more': '/app/settings/ProfileSettingsPage',
  logout: 'settings > Logout',
  profile: '/app/settings/DisplayProfilePage',
  'profile-edit': 'profile > Edit',
  password: '/app/settings/ChangePasswordPage',
  'notification-settings': '/app/settings/NotificationSettingsPage',
  'default-remotes': '/app/settings/DefaultsSettingsPage',
  languages: '/app/settings/LanguagesPage',
  homes: '/app/settings/RegisterHomePage',
  'home-new': '/app/settings/CreateHomePage',
  'home-details': 'homes > Lake House…',
  'home-edit': 'home-details > Edit',
  'home-users': 'home-details > Users',
  'home-user': 'home-users > Ravi Kumar…',
  'home-user-prime': 'home-users > Asha Menon…',
  'home-user-pending': 'home-users > Noor Haddad…',
  'rooms-list': '/app/settings/DisplayRoomsPage',
  'room-new': '/app/settings/CreateRoomPage',
  'room-details': 'rooms-list > Kitchen…',
  'room-edit': 'room-details > Edit',
  'remotes-list': '/app/settings/DisplayIrAppsPage',
  'remote-details': 'remotes-list > Living Room TV…',
  'remote-edit': 'remote-details > Edit',
  voice: '/app/settings/AllAccountsPage',
  'voice-google': 'voice > Google Assistant',
  'voice-google-instructions': '/app/settings/InstructionsGooglePage',
  'voice-alexa': 'voice > Amazon Alexa',
  'voice-alexa-instructions': '/app/settings/InstructionsAlexaPage',
  'voice-alexa-names': '/app/settings/ConfigureAlexaPage',
  updates: '/app/settings/UpdatesPage',
  about: '/app/settings/AboutPage',

  // Support
  help: '/app/settings/SupportMainPage',
  questions: '/app/settings/FaqCategoriesPage',
  contact: '/app/settings/ContactUsPage',
  feedback: '/app/settings/FeedbackPage',
  surveys: '/app/settings/SurveyFormListPage',
  tickets: '/app/settings/TicketsListPage',
  'ticket-new': '/app/settings/CreateTicketPage',
  ticket: 'tickets > No Notifications…',
  'ticket-message': 'ticket > Send New Message',
  'ticket-feedback': 'notifications > Feedback',

  // Devices' settings
  devices: '/app/settings/SboardListPage',
  device: 'devices > Living Room Board…',
  'device-edit': 'device > Edit',
  'device-health': 'device > Device Health',
  'device-features': 'device > Additional Settings',
  'device-networks': 'device > Saved Wi-Fi Networks',
  'device-warranty': 'device > Device warranty…',
  'device-outputs': 'device > Hide Switches',
  'device-delete': 'device > Delete Device',
  'device-sensors': 'devices > Kitchen > Kitchen Sensors… > Configure Sensors',
  'device-messages': 'devices > Garden > Garden Pump… > Manage SMS Access',
  'device-configuration': 'devices > Other > Water Heater… > Configure Device',
  'lock-pairing': 'devices > Other > Shed Door… > Pair with Dongle',
  camera: 'devices > Garden > Gate…',
  'camera-edit': 'camera > Edit',
  'camera-users': 'camera > Manage Access',
  'devices-wifi': 'devices > Change Wi-Fi',
  'devices-wifi-choice':
    'devices-wifi > WiFi Name = Lake House 2 > Password = new-sesame > Next > Confirm Password',

  // New devices
  catalogue: 'devices > Add Device',
  'new-camera': 'catalogue > Search Device Types = cctv > CCTV Camera > Next',
  'new-device-id': 'catalogue > Door Lock 2 > Next',
  'new-device-id-typed': 'new-device-id > Enter Device ID Manually',
  'new-curtain': 'catalogue > Touch Curtain > Next',
  'new-curtain-standard': 'new-curtain > Goto Standard Mode',
  'new-curtain-wifi': 'new-curtain > Next > Yes',
  'new-plug': 'catalogue > Heavy Plug > Next > Skip',
  'new-bluetooth':
    'catalogue > One Switch US > Next > Enter Device ID Manually > Device ID = a4cf12000107 > Ok > Next',
  'new-pump': 'catalogue > Pump Controller > Next',
  'new-pump-name':
    'new-pump > Enter Device ID and PIN > Device ID = a4cf12000104 > Device PIN = 8765 > Ok',
  'new-gateway': 'catalogue > Search Device Types = gateway > Lock Gateway > Next',
  'new-lock': 'catalogue > Door Lock Pro > Next',

  // Above all pages
  'update-offered':
    '@ > !phone {"platform":"android"} > !fault {"path":"ping/meta","times":9,"status":200,"body":{"android_app_version":"2.100.0"}} > /login',
  'update-required':
    '@ > !phone {"platform":"ios"} > !fault {"path":"ping/meta","times":9,"status":200,"body":{"ios_app_version":"2.100.0","update_mandate_ios":1}} > /login',
  maintenance:
    '@ > !fault {"path":"ping/meta","times":9,"status":200,"body":{"server_maintenance":1}} > /login',
};
