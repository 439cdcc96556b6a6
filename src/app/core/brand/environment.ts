import { inject, InjectionToken } from '@angular/core';

/** Where this build's cloud lives and whose brand it carries. */
export interface Environment {
  /** Ends in "/". */
  BASE_URL: string;
  MQTT_HOST: string;
  MQTT_PORT: number;
  MQTT_PATH: string;
  MQTT_SECURED: boolean;
  /** Where devices find the cloud; they speak plain HTTP. Without a "/" at its end. */
  DEVICE_SERVER: string;
  /** A white-label partner's build, not the maker's own. */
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
  /** Under which usage analytics collects this build. */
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

/** Who publishes the builds that carry no partner's brand. */
export const maker = { full_name: 'WUBO', location: 'India' };

/** What this build is called, and whose devices it commands. */
export function brandNames() {
  const { partner_meta } = inject(ENVIRONMENT);
  return {
    app: partner_meta?.app_name ?? maker.full_name,
    owner: partner_meta?.name ?? maker.full_name,
  };
}

/** How the cloud knows this build's brand; the maker's own build has no such id. */
export const partnerId = () => inject(ENVIRONMENT).partner_meta?.partner_id ?? null;
