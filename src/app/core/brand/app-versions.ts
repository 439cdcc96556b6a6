export interface AppVersion {
  version: string;
  build: number;
  /** In milliseconds since the epoch. */
  build_date: number;
}

type Versions = Readonly<Record<'Android' | 'iOS', AppVersion>>;

/** Version of the white-label application that this build is based on. */
export const AppVersions: Versions = {
  Android: { version: '2.3.10', build: 74, build_date: 1640089467257 },
  iOS: { version: '2.3.10', build: 34, build_date: 1641207342615 },
};

/** The brand's own version number. */
export const PartnerAppVersions: Versions = {
  Android: { version: '2.2.20', build: 3, build_date: 1644053345862 },
  iOS: { version: '2.2.17', build: 1, build_date: 1615211144919 },
};
