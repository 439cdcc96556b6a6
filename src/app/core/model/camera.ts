/** An IP camera that the user added by its address. */
export interface Camera {
  _id: string;
  name: string;
  room_id?: { _id: string; name: string } | null;
  /** Id of the user who added it. */
  owner?: string;
  /** Ids of the users who can see it. */
  accessable_users?: string[];
  meta?: { brand?: string; model?: string; model_number?: string };
  /** One of `CAMERA_TYPES`. */
  camera_type?: number;
  /** One of `CAMERA_CONNECTIVITY_TYPES`. */
  connectivity_type?: number;
  protocol: string;
  /** Address on the LAN. */
  url: string;
  udp_offline_port: number;
  http_offline_port?: number;
  /** Whether it can also be reached from the internet. */
  use_online?: boolean;
  /** Port that the home's router forwards to the stream. */
  udp_online_port?: number;
  http_online_port?: number;
  udp_auth_username?: string;
  udp_auth_password?: string;
  /** A device of the home. Its public IP address is also that of the camera. */
  paired_device?: { _id: string; p_ip?: string } | null;
}
