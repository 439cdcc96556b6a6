/** Settings that differ between brands. The brand lacks a page whose link is empty. */
export interface BrandRecord {
  /** Credentials for the demo entry of the sign-in page. */
  DEMO_LOGIN: { email: string; password: string; partner: string | null };
  /**
   * Both are empty for a record with a partner.
   */
  store_links: { android: string; ios: string };
  privacy_policy_link: string;
  terms_conditions_link: string;
  legal_link: string;
  wubo_buy_now_link: string;
  tutorials_link: string;
  alexa_instructions: string;
  alexa_app_android: string;
  alexa_app_ios: string;
  google_homecontrol_video: string;
  google_ulmar_video: string;
  remote_adding_video: string;
  facebook_page: string;
  instagram_page: string;
  youtube_channel: string;
  twitter_page: string;
  /** Additional rows on the settings tab. */
  cta_urls?: { url: string; placeholder: string }[];
  disable_faq?: boolean;
}

const createRecord = (site: string, partner: string | null): BrandRecord => ({
  DEMO_LOGIN: { email: 'demo@debrom.example', password: DEMO_PASSWORD, partner },
  store_links: partner
    ? { android: '', ios: '' }
    : { android: `${site}/android`, ios: `${site}/ios` },
  privacy_policy_link: `${site}/privacy`,
  terms_conditions_link: `${site}/terms`,
  legal_link: '',
  wubo_buy_now_link: `${site}/shop`,
  tutorials_link: `${site}/tutorials`,
  alexa_instructions: '',
  alexa_app_android: '',
  alexa_app_ios: '',
  google_homecontrol_video: '',
  google_ulmar_video: '',
  remote_adding_video: '',
  facebook_page: `${site}/facebook`,
  instagram_page: `${site}/instagram`,
  youtube_channel: `${site}/youtube`,
  twitter_page: `${site}/twitter`,
});

/**
 * Both records are built at load, though one is used. The key type demands an entry for each
 * brand.
 */
const records: Record<typeof BRAND, BrandRecord> = {
  Debrom: createRecord('https://debrom.example', 'debrom'),
  WUBO: createRecord('https://wubo.example', null),
};

/**
 * Chosen once at load. AppConstants spreads it last, so a key added to the record can replace a
 * common constant.
 */
export const brandRecord = records[BRAND];
