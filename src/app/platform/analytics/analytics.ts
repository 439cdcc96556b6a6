/** Usage statistics. */
export abstract class Analytics {
  abstract start(trackerId: string): Promise<void>;
  abstract setUser(id: string): Promise<void>;
  abstract setAppVersion(version: string): Promise<void>;
  /**
   * The browser implementation reports the index under the name `dimension`, beside the value.
   */
  abstract addDimension(index: number, value: string): Promise<void>;
  abstract trackView(url: string): Promise<void>;
}
