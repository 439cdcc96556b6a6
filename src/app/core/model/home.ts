export interface HomeMember {
  _id: string;
  name: string;
  email?: string;
  phone?: string;
}

export interface Home {
  _id: string;
  display_name: string;
  /** Only in complete records. Never set by the application. */
  name?: string;
  lati?: string;
  longi?: string;
  prim_user?: HomeMember;
  other_users?: HomeMember[];
  wifi_details?: unknown[];
  away_mode?: boolean;
  /** Only in the response for a single home. */
  mqttPassword?: string;
  /** Set by the application, never sent. */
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

/** The rooms of one home, in the list of all rooms. */
export interface HomeRoomGroup {
  home_id: string;
  name: string;
  rooms: Room[];
}
