export interface Coordinates {
  latitude: number;
  longitude: number;
}

/** Codes as in browsers: 1 permission denied, 2 position unavailable, 3 timeout. */
export interface GeolocationFailure {
  code?: number;
  message?: string;
}

/**
 * The phone's approximate position. Android also requires this permission for Wi-Fi names and
 * Bluetooth scans.
 */
export abstract class Geolocation {
  /** Rejects if the permission cannot be determined. */
  abstract hasPermission(): Promise<boolean>;
  /** Asks the user and returns whether they agreed. */
  abstract requestPermission(): Promise<boolean>;
  /** Rejects with a `GeolocationFailure`. */
  abstract getCurrentPosition(timeoutMs?: number): Promise<Coordinates>;
}
