/** Frequently asked questions; "{{CODE}}" stands for a device type's name. */
export const faqEntries = [
  ['Homes', 'How do I let my family in?', 'Add them in <b>Home Users</b> by email or phone.'],
  ['Homes', 'Can I belong to several homes?', 'Yes. Enter the one that you want to see.'],
  ['Homes', 'What does locking a home do?', 'It keeps its switches from being used.'],
  ['Devices', 'How do I add a device?', 'Tap the plus sign in the list of devices.'],
  ['Devices', 'A device shows as offline', 'Check its power and whether the Wi-Fi has internet.'],
  [
    'Devices',
    'How do I reset a {{SW_3_REL}} ?',
    'Turn its first switch on and off <b>7 times</b>.',
  ],
  ['Devices', 'How do I change the Wi-Fi?', 'Tap the Wi-Fi sign in the list of devices.'],
  ['Devices', 'Does it work without internet?', 'At home, yes: your phone speaks to the device.'],
  ['{{WUBO_QIR}}', 'Where should the {{WUBO_QIR}} stand?', 'Where it sees your appliances.'],
  ['{{WUBO_QIR}}', 'My remote is missing', 'Try the other remotes of the same brand.'],
  ['Scenes', 'What is a scene?', 'Several actions that you start with one tap.'],
  ['Scenes', 'What is a routine?', 'A scene that starts by itself at a time of day.'],
  ['Scenes', 'Why did my routine not run?', 'Its history tells: a device may have been offline.'],
].map(([group, question, answer]) => ({ group, question, answer }));

/** The types of notifications that users can turn off. */
export const notificationTypes = [
  { key: 'Schedules', value: 'SCHEDULE' },
  { key: 'Reminders', value: 'REMINDER' },
  { key: 'Security', value: 'SECURITY' },
  { key: 'Door bell', value: 'DOOR_BELL' },
  { key: 'Support', value: 'SUPPORT' },
];

/**
 * `choices` is one comma-separated text, so a choice cannot itself contain a comma.
 */
const surveyQuestion = (title: string, field_type: string, choices = '', is_required = false) => {
  // Empty pieces are dropped, so that a question for free text, a date or a time has an empty list
  // of options instead of a blank one.
  const options = choices.split(',').flatMap((option) => (option ? { option } : []));
  return { title, field_type, is_required, options };
};
/**
 * The first question is the only one in the survey that must be answered.
 */
const applicationQuestions = [
  surveyQuestion('How do you like it?', 'multiplechoice', 'Very much,It is fine,Not much', true),
  surveyQuestion('What do you use?', 'checkbox', 'Switches,Scenes,Remotes,TV Guide'),
  surveyQuestion('What should be better?', 'longanswer'),
];
const homeQuestions = [
  surveyQuestion('How many rooms?', 'dropdown', '1,2,3,More'),
  surveyQuestion('Your city', 'shortanswer'),
  surveyQuestion('When did you move in?', 'date'),
  surveyQuestion('When do you come home?', 'time'),
];
/**
 * Just the second section has a description, so whoever reads a section has to cope with its
 * absence.
 */
export const surveys = [
  {
    _id: 'first-month',
    title: 'Your first month',
    description: 'Tell us how your home is doing',
    survey_sections: [
      { title: 'The application', questions: applicationQuestions },
      { title: 'Your home', description: 'Only if you like', questions: homeQuestions },
    ],
  },
];

/**
 * Here `type` is the position in the list, and the number sent is one higher: Temperature 1,
 * Motion 2, Gas 3. Reordering the names or inserting one before the end renumbers the sensors
 * after it.
 */
const sensors = ['Temperature', 'Motion', 'Gas'].map((name, type) => {
  // Repeats the sensor's number as the value to write when it is chosen. "type_setting", like
  // "presence_settings" below, is a key of `all_settings` in sensorSettings, where it leads to a
  // name pattern with a place for the slot. Renaming one side alone breaks that link.
  const mandate_settings = [{ name: 'type_setting', value: type + 1 }];
  return { name, type: type + 1, presence_settings_name: 'presence_settings', mandate_settings };
});
/** Sensors for the slots of a device, with the names of their settings. */
export const sensorSettings = {
  supported_sensors: [1, 2].map((slot) => ({ slot_name: `Slot ${slot}`, sensors })),
  all_settings: { presence_settings: 's{slotId}_on', type_setting: 's{slotId}_type' },
};
