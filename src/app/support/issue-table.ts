export type IssueType = 'software' | 'hardware' | 'operation' | 'other';

interface Issue {
  title: string;
  priority: '1' | '2' | '3';
}

const issue = (priority: Issue['priority'], title: string): Issue => ({ title, priority });

/** What a ticket can be about: by type the usual issues, and how urgent each is. */
export const IssueTable: {
  types: { key: IssueType; text: string }[];
  queries: Record<IssueType, Issue[]>;
} = {
  types: [
    { key: 'software', text: 'Mobile App related' },
    { key: 'hardware', text: 'Hardware related' },
    { key: 'operation', text: 'Installation related' },
    { key: 'other', text: 'Other' },
  ],
  queries: {
    software: [
      issue('1', 'No Remote codeset'),
      issue('2', 'Reminders are not working'),
      issue('2', 'No Notifications'),
      issue('3', 'Device Configuration failed'),
      issue('3', 'Device is unreachable'),
      issue('2', 'Schedule/Routine was not executed'),
      issue('3', 'other'),
    ],
    hardware: [
      issue('3', 'Device is unreachable'),
      issue('3', 'Device could not connect to Wi-Fi'),
      issue('2', 'LED Light issues'),
      issue('2', 'Sensor issues'),
      issue('2', 'Factory Reset issue'),
      issue('3', 'Unable to change Wi-Fi or Configure'),
      issue('3', 'other'),
    ],
    operation: [
      issue('1', 'Reinstalltion/moving the device'),
      issue('2', 'Installation issues'),
      issue('2', 'Fuse Replacement'),
      issue('3', 'other'),
    ],
    other: [],
  },
};
