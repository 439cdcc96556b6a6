/*
 * Checks that a selection made for one appliance leaves the groups of another alone, even when
 * both have a key of the same name.
 */
import { signal } from '@angular/core';
import { KeyGroup } from '../../core/model/infrared';
import { customRemoteSelection } from './key-selection';

it('keeps keys of the same name apart that belong to different appliances', async () => {
  const menu = { name: 'MENU' };
  const power = { name: 'POWER' };
  const groups = signal<KeyGroup[]>([{ irapp: 'tv', keys: [menu] }]);
  const box = customRemoteSelection(groups, 'box');
  expect(box.isSelected('MENU')).toBe(false);

  // No group exists for `box` yet, so this must append one and leave the group of `tv` in place.
  await box.setSelected('POWER', true, ['POWER', 'MENU']);
  expect(groups()).toEqual([
    { irapp: 'tv', keys: [menu] },
    { irapp: 'box', keys: [power] },
  ]);
  expect(customRemoteSelection(groups, 'tv').isSelected('POWER')).toBe(false);

  await box.setSelected('MENU', true, ['POWER', 'MENU']);
  // `box` holds POWER and MENU by now; taking POWER away must leave MENU in both groups.
  await box.setSelected('POWER', false, ['POWER', 'MENU']);
  expect(groups()).toEqual([
    { irapp: 'tv', keys: [menu] },
    { irapp: 'box', keys: [menu] },
  ]);
});
