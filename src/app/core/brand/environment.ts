import { inject, InjectionToken } from '@angular/core';

/** Servers and brand of this build. */
export interface Environment {
  /** Ends with "/". */
  BASE_URL: string;
  MQTT_HOST: string;
  MQTT_PORT: number;
  MQTT_PATH: string;
  MQTT_SECURED: boolean;
  /** The cloud's address for devices, which use plain HTTP. Does not end with "/". */
  DEVICE_SERVER: string;
  /** True for builds of a white-label partner. */
  partner: boolean;
  prod: 0 | 1;
  partner_meta?: {
    partner_id: string;
    name: string;
    app_name: string;
    full_name: string;
    location: string;
  };
  onesignal_meta: { appId: string };
  /** Id of this build in the usage analytics. */
  analytics_id: string;
}

function addresses() {
  const cloud = new URL(CLOUD || '/cloud/', location.origin);
  const secured = cloud.protocol === 'https:';
  return {
    BASE_URL: cloud.href,
    MQTT_HOST: cloud.hostname,
    MQTT_PORT: Number(cloud.port) || (secured ? 443 : 80),
    MQTT_PATH: '/mqtt',
    MQTT_SECURED: secured,
    DEVICE_SERVER: `http://${cloud.host}`,
  };
}

const brands: Record<typeof BRAND, () => Environment> = {
  Debrom: () => ({
    ...addresses(),
    partner: true,
    prod: 0,
    partner_meta: {
      partner_id: 'debrom',
      name: 'Debrom',
      app_name: 'Debrom',
      full_name: 'Debrom Smart Living',
      location: 'Hyderabad, India',
    },
    onesignal_meta: { appId: 'debrom-push' },
    analytics_id: 'debrom',
  }),
  WUBO: () => ({
    ...addresses(),
    partner: false,
    prod: 0,
    onesignal_meta: { appId: 'wubo-push' },
    analytics_id: 'wubo',
  }),
};

export const ENVIRONMENT = new InjectionToken<Environment>('environment', {
  factory: () => brands[BRAND](),
});

/** Publisher of the builds without a partner's brand. */
export const maker = { full_name: 'WUBO', location: 'India' };

/** The names of the application and of the company behind it. */
export function brandNames() {
  const { partner_meta } = inject(ENVIRONMENT);
  return {
    app: partner_meta?.app_name ?? maker.full_name,
    owner: partner_meta?.name ?? maker.full_name,
  };
}

/** The brand's id in the cloud; null for builds without a partner. */
export const partnerId = () => inject(ENVIRONMENT).partner_meta?.partner_id ?? null;
