/**
 * Selects the store name and package id of the brand being built, once, when the module loads. The
 * four environments share that one object, so they cannot differ.
 */
interface Identity {
  name: { android: string; ios: string };
  packagename: { android: string; ios: string };
}

/**
 * Keyed by the type of BRAND, so a further brand does not compile without an entry.
 */
const identities: Record<typeof BRAND, Identity> = {
  Debrom: {
    name: { android: 'Debrom', ios: 'Debrom' },
    packagename: { android: 'com.Debrom.smart', ios: 'com.Debrom.smart' },
  },
  WUBO: {
    name: { android: 'WUBO', ios: 'WUBO' },
    packagename: { android: 'com.wubo.smart', ios: 'com.wubo.smart' },
  },
};
const identity = identities[BRAND];

/** The application's name and id in the stores for each environment, and the brand's colours. */
export const AppIdentity = {
  dev: identity,
  prod: identity,
  staging: identity,
  local: identity,
  theme: {
    light: 0,
    gold: '#4e844e',
    gold_rgb: '78,132,78',
    gold_tint: '#4e844e',
    gold_shade: '#4e844e',
    orange: '#e79427',
    orange_rgb: '231,148,39',
    orange_tint: '#e79427',
    orange_shade: '#e79427',
  },
} as const;
