/*
 * Checks which power key is sent at once and when the user gets a choice, and how key names are
 * sorted into groups.
 */
import { groupKeys, listTimerLabels } from './group-keys';
import { homeAutomationPowerKey, televisionPowerKey } from './remote-power';

/** The key that is sent at once, or those the user can choose from. */
const keysOf = (choice: ReturnType<typeof televisionPowerKey>) =>
  typeof choice === 'object' ? choice.map(({ key }) => key) : choice;

it.each([
  [['POWER', 'POWER ON'], 'POWER'],
  [
    ['POWER ON', 'POWER OFF'],
    ['POWER ON', 'POWER OFF'],
  ],
])('sends or offers for a television with %s: %s', (keys, sent) => {
  expect(keysOf(televisionPowerKey((key) => keys.includes(key)))).toEqual(sent);
});

// With ALL ON, ALL OFF and POWER ON, only POWER ON lacks its counterpart, so an on key is sent at
// once, and ALL ON is preferred to POWER ON. With all four, the POWER pair is offered, off first.
it.each([
  [
    ['ALL ON', 'ALL OFF', 'POWER ON', 'POWER OFF'],
    ['POWER OFF', 'POWER ON'],
  ],
  [['ALL OFF', 'POWER ON'], 'ALL OFF'],
  [['ALL ON', 'ALL OFF', 'POWER ON'], 'ALL ON'],
  [['POWER ON'], 'POWER ON'],
  [['POWER'], 'POWER'],
  [['LIGHT 1'], undefined],
])('sends or offers for a home-automation controller with %s: %s', (keys, sent) => {
  expect(keysOf(homeAutomationPowerKey((key) => keys.includes(key)))).toEqual(sent);
});

it('groups the keys of a home-automation controller', () => {
  const keys = 'LIGHT 1,LIGHT,FAN UP,FAN DOWN,FAN2 POWER,FAN11 UP,POWER ON,ALL OFF,MY LIGHT 2';
  // LIGHT lacks the trailing space that marks a light, and FAN11 is beyond the ten known fans, so
  // both end up among the others. toEqual ignores the undefined entries of absent fan keys.
  expect(groupKeys(keys.split(','))).toEqual({
    lights: ['LIGHT 1', 'MY LIGHT 2'],
    fans: [{ up: 'FAN UP', down: 'FAN DOWN' }, { power: 'FAN2 POWER' }],
    others: ['LIGHT', 'FAN11 UP', 'ALL OFF'],
  });
  expect(listTimerLabels(['TIMER 1H', 'TIMER 2H', 'FAN UP'])).toEqual(['1H', '2H']);
});
