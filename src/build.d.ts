/** Build settings, replaced by `define` in angular.json. */
declare const BRAND: 'Debrom' | 'WUBO';
/** The cloud's URL for builds that run on a phone. Empty if the cloud serves the application. */
declare const CLOUD: string;
/**
 * Whether the build contains google-services.json. Without it, registering for push messages
 * crashes the application.
 */
declare const GOOGLE_SERVICES: boolean;
/** Password of the demo account. Its email address is part of the brand's record. */
declare const DEMO_PASSWORD: string;
/**
 * SHA-256 of Google Assistant's signing certificate, in hexadecimal digits. Currently that of the
 * simulated assistant.
 */
declare const ASSISTANT_CERTIFICATE: string;

/** The SVG source of an icon. */
declare module 'ionicons/svg/*.svg' {
  const drawing: string;
  export default drawing;
}
