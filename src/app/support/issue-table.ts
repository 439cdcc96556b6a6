export type IssueType = 'software' | 'hardware' | 'operation' | 'other';

interface Issue {
  /** What the support desk calls it. */
  title: string;
  priority: '1' | '2' | '3';
  /** The same for the user, as a key of the dictionary. */
  textKey: string;
}

const issue = (priority: Issue['priority'], title: string, textKey: string): Issue => ({
  title,
  priority,
  textKey,
});
const unreachable = issue('3', 'Device is unreachable', 'IssueTable.unreachable');
const notListed = issue('3', 'other', 'IssueTable.notListed');

/** What a ticket can be about: by type the usual issues, and how urgent each is. */
export const IssueTable: Record<IssueType, Issue[]> = {
  software: [
    issue('1', 'No Remote codeset', 'IssueTable.codeset'),
    issue('2', 'Reminders are not working', 'IssueTable.reminders'),
    issue('2', 'No Notifications', 'IssueTable.notifications'),
    issue('3', 'Device Configuration failed', 'IssueTable.configuration'),
    unreachable,
    issue('2', 'Schedule/Routine was not executed', 'IssueTable.schedule'),
    notListed,
  ],
  hardware: [
    unreachable,
    issue('3', 'Device could not connect to Wi-Fi', 'IssueTable.wifi'),
    issue('2', 'LED Light issues', 'IssueTable.light'),
    issue('2', 'Sensor issues', 'IssueTable.sensor'),
    issue('2', 'Factory Reset issue', 'IssueTable.reset'),
    issue('3', 'Unable to change Wi-Fi or Configure', 'IssueTable.changeWifi'),
    notListed,
  ],
  operation: [
    issue('1', 'Reinstalltion/moving the device', 'IssueTable.moving'),
    issue('2', 'Installation issues', 'IssueTable.installation'),
    issue('2', 'Fuse Replacement', 'IssueTable.fuse'),
    notListed,
  ],
  other: [],
};
export const issueTypes: IssueType[] = ['software', 'hardware', 'operation', 'other'];

/** The title of a ticket that is about nothing in the table, unless the user gives it another one. */
export const otherTitle = 'Other';

const textKeyByTitle = new Map([
  [otherTitle, 'IssueTable.other'],
  ...Object.values(IssueTable).flatMap((issues) =>
    issues.map(({ title, textKey }) => [title, textKey] as const),
  ),
]);

/** A ticket's title for the user: a key of the dictionary, or his own words. */
export const titleText = (title: string) => textKeyByTitle.get(title) ?? title;
