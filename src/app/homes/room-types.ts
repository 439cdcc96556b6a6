/** Dictionary keys by the cloud's name of the type. */
type RoomTypes = Readonly<Record<string, string>>;

/** Types offered for a new room. */
export const newRoomTypes: RoomTypes = {
  Kitchen: 'CreateRoomPage.kitchen',
  Bathroom: 'CreateRoomPage.bathroom',
  Bedroom: 'CreateRoomPage.bedroom',
  'Living Room': 'CreateRoomPage.livingRoom',
  other: 'CreateRoomPage.other',
};
/** Types offered when a room is edited. */
export const roomTypes: RoomTypes = {
  kitchen: 'EditRoomPage.kitchen',
  bathroom: 'EditRoomPage.bathroom',
  bedroom: 'EditRoomPage.bedroom',
  hall: 'EditRoomPage.hall',
  livingroom: 'EditRoomPage.livingRoom',
  sittingroom: 'EditRoomPage.sittingRoom',
  study: 'EditRoomPage.study',
  other: 'EditRoomPage.other',
};

/** The dictionary key of a type; an unknown type is shown as it is. */
export const roomTypeText = (type: string): string => newRoomTypes[type] ?? roomTypes[type] ?? type;
