/** Questions by category; "{{CODE}}" stands for the name of a device type. */
const answers: Record<string, [question: string, answer: string][]> = {
  Homes: [
    ['How do I let my family in?', 'Open <b>Home Users</b> and add them by email or phone.'],
    ['Can I belong to several homes?', 'Yes. Enter the one that you want to see.'],
    ['What does locking the home do?', 'It keeps the switches of the home from being used.'],
  ],
  Devices: [
    ['How do I add a device?', 'Tap the plus sign in the list of devices and follow the steps.'],
    ['The device shows as offline', 'Check its power and whether the Wi-Fi has internet.'],
    ['How do I reset a {{SW_3_REL}} ?', 'Turn its first switch on and off <b>7 times</b>.'],
    ['How do I change the Wi-Fi?', 'Tap the Wi-Fi sign in the list of devices.'],
    ['Does it work without internet?', 'At home, yes: your phone then speaks to the device itself.'],
  ],
  '{{WUBO_QIR}}': [
    ['Where should the {{WUBO_QIR}} stand?', 'Where it sees your appliances.'],
    ['My remote is missing', 'Try the other remotes of the same brand.'],
  ],
  Scenes: [
    ['What is a scene?', 'Several actions that you start with one tap.'],
    ['What is a routine?', 'A scene that starts by itself at a time of day.'],
    ['Why did my routine not run?', 'Look into its history: a device may have been offline.'],
  ],
};
export const questions = Object.entries(answers).flatMap(([group, list]) =>
  list.map(([question, answer]) => ({ group, question, answer })),
);

const question = (title: string, field_type: string, is_required = false, options = '') => ({
  title,
  field_type,
  is_required,
  options: options.split(',').flatMap((option) => (option ? [{ option }] : [])),
});
export const surveys = [
  {
    _id: 'first-month',
    title: 'Your first month',
    description: 'Tell us how your home is doing',
    survey_sections: [
      {
        title: 'The application',
        questions: [
          question('How do you like it?', 'multiplechoice', true, 'Very much,It is fine,Not much'),
          question('What do you use?', 'checkbox', false, 'Switches,Scenes,Remotes,TV Guide'),
          question('What should be better?', 'longanswer'),
        ],
      },
      {
        title: 'Your home',
        description: 'Only if you like',
        questions: [
          question('How many rooms?', 'dropdown', false, '1,2,3,More'),
          question('Your city', 'shortanswer'),
          question('When did you move in?', 'date'),
          question('When do you come home?', 'time'),
        ],
      },
    ],
  },
];

/** What can be plugged into a slot of a sensor hub, and the names of its settings. */
const sensor = (name: string, type: number) => ({
  name,
  type,
  presence_settings_name: 'presence_settings',
  mandate_settings: [{ name: 'type_setting', value: type }],
});
const sensors = [sensor('Temperature', 1), sensor('Motion', 2), sensor('Gas', 3)];
export const sensorSettings = {
  supported_sensors: [1, 2].map((slot) => ({ slot_name: `Slot ${slot}`, sensors })),
  all_settings: { presence_settings: 's{slotId}_on', type_setting: 's{slotId}_type' },
};
