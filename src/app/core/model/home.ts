export interface HomeMember {
  _id: string;
  name: string;
  email?: string;
  phone?: string;
}

export interface Home {
  _id: string;
  display_name: string;
  /** Only full records have it; the application never sets it. */
  name?: string;
  lati?: string;
  longi?: string;
  prim_user?: HomeMember;
  other_users?: HomeMember[];
  wifi_details?: unknown[];
  away_mode?: boolean;
  /** Only the read of a single home carries it. */
  mqttPassword?: string;
  /** Set by the home list, never sent. */
  isDefault?: boolean;
}

export interface JoinRequest {
  _id: string;
  home: { _id: string };
  user: HomeMember;
  status: 'pending' | 'confirm' | 'deleted';
}

export interface Room {
  _id: string;
  name: string;
  room_type: string;
}

/** One home's entry in the list of all rooms. */
export interface HomeRoomGroup {
  home_id: string;
  name: string;
  rooms: Room[];
}
