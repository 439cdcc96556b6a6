/** Settings of the build, filled in by `define` in angular.json. */
declare const BRAND: 'Debrom' | 'WUBO';
/** Address of the cloud for builds that run on a phone; empty where the cloud serves the application itself. */
declare const CLOUD: string;
/** Opens the demo account; the address is part of the brand's record. */
declare const DEMO_PASSWORD: string;
