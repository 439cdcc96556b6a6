/** A camera that the user added by its address, with the user name and password of its stream. */
export interface Camera {
  _id: string;
  name: string;
  room_id?: { _id: string; name: string } | null;
  /** Who added it. */
  owner?: string;
  /** The ids of those who may see it. */
  accessable_users?: string[];
  meta?: { brand?: string; model?: string; model_number?: string };
  /** One of `CAMERA_TYPES`. */
  camera_type?: number;
  /** One of `CAMERA_CONNECTIVITY_TYPES`. */
  connectivity_type?: number;
  protocol: string;
  /** Its address on the home network. */
  url: string;
  udp_offline_port: number;
  http_offline_port?: number;
  /** Whether it is reached from outside, too. */
  use_online?: boolean;
  /** The port that the home's router forwards to the stream. */
  udp_online_port?: number;
  http_online_port?: number;
  udp_auth_username?: string;
  udp_auth_password?: string;
  /** A device of the home, whose public address leads to the camera from outside. */
  paired_device?: { _id: string; p_ip?: string } | null;
}
