export interface Place {
  latitude: number;
  longitude: number;
}

/** Why the phone does not say where it is: 1 no permission, 2 it cannot know, 3 it took too long. */
export interface GeolocationFailure {
  code?: number;
  message?: string;
}

/** Where the phone is, roughly. */
export abstract class Geolocation {
  /** Rejects with a `GeolocationFailure`; without a time limit the phone's own counts. */
  abstract getCurrentPosition(timeoutMs?: number): Promise<Place>;
}
