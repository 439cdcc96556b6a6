export interface WifiNetwork {
  ssid: string;
  /** Hardware address of the access point. */
  bssid: string;
}

/** The phone's Wi-Fi connection. Only the user can change it, in the phone's settings. */
export abstract class Wifi {
  /** The connected network. Rejects with "WIFI_NOT_ENABLED" if there is none. */
  abstract getCurrentNetwork(): Promise<WifiNetwork>;
  /**
   * Opens the phone's Wi-Fi settings. Where that is impossible, the error tells the user how to
   * open them.
   */
  abstract openSettings(): Promise<void>;
}
