/*
 * Runs findRoomNameError over a table of names, where undefined means valid.
 */
import { findRoomNameError } from './room-name-validator';

// A name of spaces alone must give nameError, not noSpecial, because the blank check comes first.
// The title is cut to 20 characters for the sake of the very long name.
it.each([
  ['Living Room', undefined],
  ['TV/Hall', undefined],
  ['a'.repeat(10_000), undefined],
  ['', 'CreateRoomPage.nameError'],
  ['  ', 'CreateRoomPage.nameError'],
  ['Room 1', 'CreateRoomPage.noSpecial'],
  ["Kids' Room", 'CreateRoomPage.noSpecial'],
  ['Sun-room', 'CreateRoomPage.noSpecial'],
  ['Café', undefined],
  ['వంటగది', undefined],
  ['غرفة النوم', undefined],
  ['അടുക്കള ൧', 'CreateRoomPage.noSpecial'],
  ['Study 📚', 'CreateRoomPage.noSpecial'],
  ['Hall\n', 'CreateRoomPage.noSpecial'],
])('validates the room name "%.20s"', (name, error) => {
  expect(findRoomNameError(name)).toBe(error);
});
