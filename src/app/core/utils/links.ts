/*
 * Builds outside URLs by joining bases from AppConstants with search terms or ids. HelpService
 * turns each key of `links` into a method that opens the result, so renaming a key renames that
 * method too. `streamingApps` leads from an app's id to such a key through `open`, which
 * HelpService calls with the id of the programme.
 */
import { AppConstants } from '../brand/app-constants';

const encoded = encodeURIComponent;

/** The URLs behind the methods of `HelpService` with the same names. */
export const links = {
  // Functions without parameters, so that HelpService can call these entries like the others; the
  // text it passes is ignored.
  goToPrivacyPolicy: () => AppConstants.privacy_policy_link,
  goToTerms: () => AppConstants.terms_conditions_link,
  goToLegal: () => AppConstants.legal_link,
  goToWuboBuyNow: () => AppConstants.wubo_buy_now_link,
  goTOTutorialsPage: () => AppConstants.tutorials_link,
  goToRemoteAddingVideo: () => AppConstants.remote_adding_video,
  goToFbPage: () => AppConstants.facebook_page,
  goToInstaPage: () => AppConstants.instagram_page,
  goToYtubeChannel: () => AppConstants.youtube_channel,
  goToTwitterPage: () => AppConstants.twitter_page,

  // Turns 'Tom & Jerry #1' into Tom%20%26%20Jerry%20%231; a bare & or # would end the search term
  // early.
  goToGoogleSearch: (text: string) => AppConstants.google_search_deep_link + encoded(text),
  goToYoutubeSearch: (text: string) => AppConstants.youtube_search_deep_link + encoded(text),
  goToImdbSearch: (text: string) => AppConstants.imdb_search_link + encoded(text),
  goToImdbPage: (id: string) => AppConstants.imdb_page_link + encoded(id),
  goToWikiSearch: (text: string) => AppConstants.wikipedia_link + encoded(text),
  goToWikiPage: (name: string) => AppConstants.wikipedia_link + encoded(name),

  // Not encoded, as these ids can be paths.
  goToOzee: (id: string) => AppConstants.ozee_deep_link + id,
  // An id such as shows/12 keeps its slash, which encoding would turn into %2F.
  goToZee5: (id: string) => AppConstants.zee5_deep_link + id,
  goToHotstar: (id: string) => AppConstants.hotstar_deep_link + id,
  goToErosNow: (id: string) => AppConstants.eros_now_deep_link + id,
  goToYouTube: (id: string) => AppConstants.youtube_deep_link + id,
  goToSonyLiv: (id: string) => AppConstants.sony_liv_deep_link + id,
  goToSunNxt: (id: string) => AppConstants.sun_nxt_deep_link + id,
  goToDittoTv: (id: string) => AppConstants.ditto_tv_deep_link + id,
  goToVoot: (id: string) => AppConstants.voot_deep_link + id,
  goToSpuul: (id: string) => AppConstants.spuul_deep_link + id,
  goToYuppTv: (id: string) => AppConstants.yupp_tv_deep_link + id,
  goToBoxTv: (id: string) => AppConstants.box_tv_deep_link + id,
};

/** Streaming services by their id in the programme guide, with the method that opens them. */
export const streamingApps = {
  ozee: { name: 'Ozee', open: 'goToOzee' },
  zee5: { name: 'Zee5', open: 'goToZee5' },
  hotstar: { name: 'Hotstar', open: 'goToHotstar' },
  erosnow: { name: 'Eros Now', open: 'goToErosNow' },
  YouTube: { name: 'YouTube', open: 'goToYouTube' },
  sonyliv: { name: 'Sony Liv', open: 'goToSonyLiv' },
  sunnxt: { name: 'Sun Nxt', open: 'goToSunNxt' },
  dittotv: { name: 'Ditto TV', open: 'goToDittoTv' },
  voot: { name: 'Voot', open: 'goToVoot' },
  spuul: { name: 'Spuul', open: 'goToSpuul' },
  yupptv: { name: 'Yupp TV', open: 'goToYuppTv' },
  boxtv: { name: 'Box TV', open: 'goToBoxTv' },
} as const;
/**
 * The `as const` above keeps each `open` as a literal name, which lets HelpService use it as a
 * method key.
 */
export type StreamingApp = keyof typeof streamingApps;
/**
 * Own keys only, as `in` would also accept 'toString'. The case counts: 'YouTube' is listed,
 * 'youtube' is not.
 */
export const isStreamingApp = (app: string): app is StreamingApp =>
  Object.hasOwn(streamingApps, app);

/** URL of a video's thumbnail. */
export const getVideoPicture = (id: string) =>
  `${AppConstants.video_pictures_base}${encoded(id)}/0.jpg`;
