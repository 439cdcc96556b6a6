export interface Coordinates {
  latitude: number;
  longitude: number;
}

/** Why the phone does not say where it is: 1 no permission, 2 it cannot know, 3 it took too long. */
export interface GeolocationFailure {
  code?: number;
  message?: string;
}

/** Where the phone is, roughly; Android tells of Wi-Fi networks and Bluetooth only to who may know it. */
export abstract class Geolocation {
  /** Whether the application may know the place; rejects when that cannot be said. */
  abstract hasPermission(): Promise<boolean>;
  /** Asks the user, and answers whether he agrees. */
  abstract requestPermission(): Promise<boolean>;
  /** Rejects with a `GeolocationFailure`; without a time limit the phone's own counts. */
  abstract getCurrentPosition(timeoutMs?: number): Promise<Coordinates>;
}
