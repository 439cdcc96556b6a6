export type IssueType = 'software' | 'hardware' | 'operation' | 'other';

interface Issue {
  /** The title sent to the support desk. */
  title: string;
  priority: '1' | '2' | '3';
  /** Translation key of the title. */
  textKey: string;
}

const issue = (priority: Issue['priority'], title: string, textKey: string): Issue => ({
  title,
  priority,
  textKey,
});
const unreachable = issue('3', 'Device is unreachable', 'IssueTable.unreachable');
const notListed = issue('3', 'other', 'IssueTable.notListed');

/** The issues that can be chosen for each type of ticket. */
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

/** Default title of tickets of type "other". */
export const otherTitle = 'Other';

const textKeyByTitle = new Map([
  [otherTitle, 'IssueTable.other'],
  ...Object.values(IssueTable).flatMap((issues) =>
    issues.map(({ title, textKey }) => [title, textKey] as const),
  ),
]);

/** The translation key of a ticket's title, or the title itself if the user wrote it. */
export const titleText = (title: string) => textKeyByTitle.get(title) ?? title;
