/** A camera that has joined the network, as the platform knows it. */
export interface PairedCamera {
  mac: string;
  deviceName: string;
  deviceId: string;
}

/** Times are texts: seconds on an iPhone, milliseconds on others. */
export interface AlertQuery {
  devId: string;
  startTime: string;
  endTime: string;
  limit: number;
  offset: number;
}

/** What the live view shows and in which colours; `dpConfig` is the JSON of its settings. */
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

/** The phone SDK of the outside platform for cameras and door bells. */
export abstract class CameraVendorSdk {
  abstract readonly isAvailable: boolean;
  abstract isLoggedIn(): Promise<boolean>;
  /** Answers the id of the account's home on the platform. */
  abstract signIn(account: { username: string; password: string }): Promise<string>;
  abstract signOut(): Promise<void>;
  abstract initHome(home: string): Promise<void>;
  /** Lets the platform's pushes come to this phone. */
  abstract registerPushes(token: string): Promise<void>;
  abstract renameDevice(device: { devId: string; deviceName: string }): Promise<void>;
  /** Shows a code for the camera to read, and answers when the camera has joined. */
  abstract pairCamera(
    network: { ssid: string; pass: string; homeId: string },
    show: (code: string) => void,
  ): Promise<PairedCamera>;
  abstract stopPairing(): Promise<void>;
  abstract listDevices(home: string): Promise<void>;
  abstract removeDevice(devId: string): Promise<void>;
  /** Answers the platform's record of the device as JSON. */
  abstract deviceData(device: { devId: string; homeId: string }): Promise<string>;
  /** `dps` is the JSON of the new values by their data points. */
  abstract setDeviceDps(change: { devId: string; dps: string }): Promise<void>;
  /** Shows what the camera sees, on a screen of the platform's own. */
  abstract openLiveView(view: LiveView): Promise<void>;
  /** What a camera has noticed: a list on an iPhone, on others the JSON of a record with it. */
  abstract alerts(query: AlertQuery): Promise<unknown>;
  /** The ring that opened the application, and each one while it is open. One handler hears them. */
  abstract onRing(handler: (devId: string) => void): void;
}
