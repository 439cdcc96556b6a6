/** The cloud's settings for the application. */
export interface AppMeta {
  /** Latest versions in the stores, such as "2.3.10". */
  android_app_version?: string;
  ios_app_version?: string;
  update_mandate_android?: number;
  update_mandate_ios?: number;
  server_maintenance?: number;
  meta_const?: unknown;
  partner?: { google_home_deep_link?: string; [field: string]: unknown };
  display_colors?: string[];
}
