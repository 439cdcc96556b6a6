/** What rooms are, as the cloud knows it, with the text that says it. */
type RoomTypes = Readonly<Record<string, string>>;

/** What a new room can be. */
export const newRoomTypes: RoomTypes = {
  Kitchen: 'CreateRoomPage.kitchen',
  Bathroom: 'CreateRoomPage.bathroom',
  Bedroom: 'CreateRoomPage.bedroom',
  'Living Room': 'CreateRoomPage.livingRoom',
  other: 'CreateRoomPage.other',
};
/** What a room can be changed to. */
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

/** The text for a type; one that only the cloud knows stands for itself. */
export const roomTypeText = (type: string): string => newRoomTypes[type] ?? roomTypes[type] ?? type;
