/** What the cloud says about the application itself. */
export interface AppMeta {
  /** The versions in the stores: three numbers separated by dots. */
  android_app_version?: string;
  ios_app_version?: string;
  update_mandate_android?: number;
  update_mandate_ios?: number;
  server_maintenance?: number;
  meta_const?: unknown;
  partner?: { google_home_deep_link?: string; [field: string]: unknown };
  display_colors?: string[];
}
