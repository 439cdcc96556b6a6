/** Settings of the build, filled in by `define` in angular.json. */
declare const BRAND: 'Debrom' | 'WUBO';
/** Address of the cloud for builds that run on a phone; empty where the cloud serves the application itself. */
declare const CLOUD: string;
/** Whether a phone's build has the maker's google-services.json: registering for pushes ends one without. */
declare const GOOGLE_SERVICES: boolean;
/** Opens the demo account; the address is part of the brand's record. */
declare const DEMO_PASSWORD: string;
/**
 * SHA-256 of the certificate with which the Google assistant's application is signed, in hexadecimal
 * digits. Here it is that of the local platform's assistant; on phones nothing can ask for links yet.
 */
declare const ASSISTANT_CERTIFICATE: string;

/** A drawing as text. */
declare module 'ionicons/svg/*.svg' {
  const drawing: string;
  export default drawing;
}
