/** "Mar 05 2024, 02:07 PM", by the phone's clock. */
export function dayText(instant: Date): string {
  // Formats each part separately, so the order and the punctuation between them are set here, not
  // by the locale.
  const part = (options: Intl.DateTimeFormatOptions) => instant.toLocaleString('en-US', options);
  const time = part({ hour: '2-digit', minute: '2-digit', hour12: true });
  return `${part({ month: 'short' })} ${part({ day: '2-digit' })} ${instant.getFullYear()}, ${time}`;
}
