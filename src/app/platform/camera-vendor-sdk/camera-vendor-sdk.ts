/** A newly paired camera. */
export interface PairedCamera {
  mac: string;
  deviceName: string;
  deviceId: string;
}

/** Times are strings: seconds on iOS, milliseconds on other platforms. */
export interface AlertQuery {
  devId: string;
  startTime: string;
  endTime: string;
  limit: number;
  offset: number;
}

/** Controls and colours of the live view. `dpConfig` is a JSON text. */
export interface LiveView {
  devId: string;
  dpConfig: string;
  bgColor: string;
  primaryColor: string;
  itemBgColor: string;
  textColor1: string;
  textColor2: string;
  lightTheme: string;
}

/** The vendor's SDK for cameras and doorbells. */
export abstract class CameraVendorSdk {
  abstract readonly isAvailable: boolean;
  abstract isLoggedIn(): Promise<boolean>;
  /** Returns the id of the account's home on the vendor's platform. */
  abstract signIn(account: { username: string; password: string }): Promise<string>;
  abstract signOut(): Promise<void>;
  abstract initHome(home: string): Promise<void>;
  /** Registers this phone for the vendor's push messages. */
  abstract registerPushes(token: string): Promise<void>;
  abstract renameDevice(device: { devId: string; deviceName: string }): Promise<void>;
  /**
   * Calls `show` with a code for the camera to scan. Resolves when the camera has joined the
   * network.
   */
  abstract pairCamera(
    network: { ssid: string; pass: string; homeId: string },
    show: (code: string) => void,
  ): Promise<PairedCamera>;
  abstract stopPairing(): Promise<void>;
  abstract listDevices(home: string): Promise<void>;
  abstract removeDevice(devId: string): Promise<void>;
  /** Returns the device's record as JSON. */
  abstract deviceData(device: { devId: string; homeId: string }): Promise<string>;
  /** `dps` is a JSON text with the new values by data point. */
  abstract setDeviceDps(change: { devId: string; dps: string }): Promise<void>;
  /** Opens the vendor's own screen with the camera's live picture. */
  abstract openLiveView(view: LiveView): Promise<void>;
  /**
   * Events detected by a camera: a list on iOS, elsewhere the JSON of an object that contains it.
   */
  abstract alerts(query: AlertQuery): Promise<unknown>;
  /**
   * Reports each ring of a doorbell, including the one that opened the application. Replaces the
   * previous handler.
   */
  abstract onRing(handler: (devId: string) => void): void;
}
