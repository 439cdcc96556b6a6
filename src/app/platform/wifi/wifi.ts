export interface WifiNetwork {
  ssid: string;
  /** Which of the network's access points it is. */
  bssid: string;
}

/** The phone's Wi-Fi. Which network the phone joins is up to the user, in the phone's own settings. */
export abstract class Wifi {
  /** The network that the phone is on; fails with "WIFI_NOT_ENABLED" when there is none. */
  abstract getCurrentNetwork(): Promise<WifiNetwork>;
  /** Opens the phone's Wi-Fi settings; where it cannot, the failure says how the user gets there. */
  abstract openSettings(): Promise<void>;
}
