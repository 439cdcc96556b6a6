/*
 * Runs scenarios in which a home's data changes in one place while a page showing it is already
 * open elsewhere, and checks that the open page catches up and that no save undoes another
 * person's change. Usually Ravi or Asha acts through the screens, `home` moves time on or wakes a
 * page, and `platform` gives the stored data or the requests sent. The home outlives an entry: the
 * second needs the switch name and type left by the first. For that reason many entries end by
 * putting back names, codes or states that others look up.
 */
import {
  answerDialog,
  button,
  choose,
  dismissLoader,
  expect,
  segment,
  shown,
  tabButton,
  tapInModal,
  tile,
  title,
  toast,
} from '../app.ts';
import { guideRow } from '../guide.ts';
import { openRoomSection } from '../device-setup.ts';
import { row } from './household.ts';
import type { Scenario } from './household.ts';

/** Screens show the home's current data, whoever has changed it. */
export const records: Scenario[] = [
  {
    day: 1,
    title: 'Ravi changes a switch’s type, and keeps the name that Asha sets meanwhile',
    run: async (home) => {
      const { asha, ravi } = home;
      // Both pages load the form before either person edits, so Ravi's copy still holds the name
      // Fan when Asha saves Cooler.
      await home.both(async (page) => {
        await home.openRoom(page, 'Living Room');
        await tile(page, 'Fan').getByRole('button', { name: 'Settings' }).click();
        await expect(title(page)).toHaveText('Fan Settings');
      });
      await row(ravi, 'Appliance Type').click();
      await button(ravi, 'Air Conditioner').click();
      // The locator matches an enabled text box, so the text is not typed before the form can be
      // edited.
      await shown(asha)
        .getByRole('textbox', { name: 'Appliance Name', disabled: false })
        .fill('Cooler');
      await button(asha, 'Update Switch').click();
      // Waiting for Asha's new title puts her save before Ravi's. If his went first, the entry
      // would not show that his older form leaves her name alone.
      await expect(title(asha)).toHaveText('Cooler Settings');
      await button(ravi, 'Update Switch').click();
      await expect(title(ravi)).toHaveText('Cooler Settings');
      const { switch_appliances } = await home.findDevice('Living Room Board');
      // Index 1 is the switch that both have edited. The name comes from Asha's save and the type
      // from Ravi's, so a save that wrote back a whole form as it was loaded would fail here. The
      // switch is left like this because the next entry opens Cooler and its remote.
      expect(switch_appliances[1]).toMatchObject({
        name: 'Cooler',
        appliance_type: 'Air Conditioner',
      });
    },
  },
  {
    day: 1,
    title:
      'Asha changes the air conditioner in its room, and the remote in the other tab is updated',
    run: async (home) => {
      const { asha, platform } = home;
      // The space before the degree sign is optional, so 19 matches both "19°C" and "19 °C". The
      // locator is built anew at each call, which lets the same check serve the Remotes tab and
      // the room.
      const expectTemperature = (degrees: number) =>
        expect(shown(asha).locator('remotes-air-conditioner section')).toContainText(
          new RegExp(`${degrees}\\s*°C`),
        );
      await home.openTab(asha, 'Remotes');
      await tile(asha, 'Living Room AC').getByRole('button').click();
      await expectTemperature(19);
      await home.openRoom(asha, 'Living Room');
      await tile(asha, 'Cooler').getByRole('button', { name: 'Remote' }).click();
      // The first press must show 20 before the second is made, so that the second counts up from
      // 20 to 21.
      for (const degrees of [20, 21]) {
        await button(asha, 'Warmer').click();
        await expectTemperature(degrees);
      }
      await tabButton(asha, 'Remotes').click();
      // This tab was left showing 19, and the two presses were made in the room. It must show 21
      // before the next press, which then gives 22; a remote still counting from 19 would send 20.
      await expectTemperature(21);
      await button(asha, 'Warmer').click();
      await expect
        .poll(() => platform.applianceState('codeset-ac'))
        .toMatchObject({ temp_set: 22 });
      const { switch_appliances } = await home.findDevice('Living Room Board');
      // Gives the switch its former name and type again, since other scenarios look for a switch
      // called Fan on this board.
      const fan = { id: switch_appliances[1]!._id, name: 'Fan', appliance_type: 'Ceiling Fans' };
      await platform.ask('asha', 'userdevices/switch', fan);
    },
  },
  {
    day: 2,
    title: 'Ravi changes the television’s codes, and Asha’s open remote uses them',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      await home.openTab(asha, 'Remotes');
      await tile(asha, 'Living Room TV').getByRole('button').click();
      await button(asha, 'Volume Up').click();
      // Reads the newest key press recorded by the platform, or undefined if there is none yet.
      const lastKeyPress = async () => (await platform.sent('cloud', 'ircustom')).at(-1)?.body;
      // Shows that Asha's remote works with the old codes before Ravi replaces them, so the
      // different body expected later must come from the change.
      await expect.poll(lastKeyPress).toMatchObject({ protocol: 2 });

      await home.openSettingsList(ravi, 'Remotes');
      await row(ravi, 'Living Room TV').click();
      await button(ravi, 'Change Remote').click();
      await button(ravi, 'Remove codes').click();
      await row(ravi, 'Remote').click();
      await button(ravi, 'Next Remote').click();
      await expect(shown(ravi)).toContainText('2 / 2');
      // `all()` takes the buttons present at that moment and does not wait for more, so the second
      // set has to be on screen first, which the "2 / 2" check ensures. A key must be marked as
      // pressed before the next one is tried.
      for (const key of await shown(ravi).locator('ui-remote-layout button').all()) {
        await key.click();
        await expect(key).toHaveAttribute('aria-pressed', 'true');
      }
      await button(ravi, 'Okay, Save this Remote').click();
      await button(ravi, 'Save').click();
      await expect(title(ravi)).toHaveText('Living Room TV');
      await home.wake(asha);
      // The press is repeated in each attempt, because one made before the open remote has its new
      // codes would still send the old ones. Polling the last key press alone would then wait for
      // a change that cannot come.
      await expect(async () => {
        await button(asha, 'Volume Up').click();
        expect(await lastKeyPress()).toMatchObject({ freq: 38 });
      }).toPass();
      // Puts the former code set back on the television, which later entries open again.
      const old = { id: 'tv', remote_codeset: 'codeset-tv' };
      await platform.ask('ravi', 'ir_appliances/myapps', old);
    },
  },
  {
    day: 3,
    title: 'Ravi renames and deletes remotes that Asha has open',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // Starts from the remote's own page and returns once the new name is its title, so the
      // change is visible to Ravi before Asha's page is woken or the next rename begins.
      const rename = async (name: string) => {
        await button(ravi, 'Edit').click();
        await shown(ravi).getByRole('textbox', { name: 'IR Appliance Name' }).fill(name);
        await button(ravi, 'Update IR Appliance').click();
        await expect(title(ravi)).toHaveText(name);
      };
      await home.openTab(asha, 'Remotes');
      await tile(asha, 'Living Room TV').getByRole('button').click();
      await home.openSettingsList(ravi, 'Remotes');
      await row(ravi, 'Living Room TV').click();
      await rename('Projector');
      await home.wake(asha);
      await expect(title(asha)).toHaveText('Projector');
      // The name has to be restored before the stored record is looked up by it below; otherwise
      // `find` gives undefined and taking the fields out of it throws.
      await rename('Living Room TV');
      const { ir_appliances } = await platform.world();
      // Separates the id from the other fields, so that the copy is posted without it. Ravi can
      // then delete Old TV while the real television stays for later entries.
      const { _id, ...tv } = ir_appliances.find(({ name }) => name === 'Living Room TV')!;
      expect(_id).toBeTruthy();
      await platform.ask('ravi', 'ir_appliances/new', { ...tv, name: 'Old TV' });
      await home.openTab(asha, 'Remotes');
      // Old TV was added by a direct request and not through a screen, so Asha's page is woken to
      // pick it up before she opens it.
      await home.wake(asha);
      await tile(asha, 'Old TV').getByRole('button').click();
      await home.openSettingsList(ravi, 'Remotes');
      await row(ravi, 'Old TV').click();
      await button(ravi, 'Delete Remote').click();
      await answerDialog(ravi, 'Delete', 'Are you sure');
      await home.wake(asha);
      // Asha has the deleted remote open at this point. She must be told why it closes and end up
      // on the list, not on a page for a record that has gone.
      await expect(toast(asha, 'This remote is no longer in the home.')).toBeVisible();
      await expect(title(asha)).toHaveText('Remotes');
    },
  },
  {
    day: 3,
    title: 'the set-top box is replaced, and Asha’s favourite channel uses the new one',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // Reads the stored data at each call, since the box found at the end has another id than the
      // one found at the start.
      const findSetTopBoxes = async () =>
        (await platform.world()).ir_appliances.filter(({ type }) => type === 'Set Top Box');
      // Plays the favourite from the Home tab and returns the body of the newest channel request.
      // The toast is awaited before that request is read, and the dialog is closed so that a
      // further call can start from the same screen.
      const playChannel = async () => {
        await button(asha, 'News Seven').click();
        await button(asha, 'Watch Now').click();
        await expect(toast(asha, 'Now playing')).toBeVisible();
        await button(asha, 'Close').click();
        return (await platform.sent('cloud', 'switch_to_channel$')).at(-1)?.body;
      };
      // The cast tells the type checker that there is a first box; with an empty list this line
      // would throw. `box` keeps the fields without the id, ready for creating the replacement.
      const [{ _id, ...box }] = (await findSetTopBoxes()) as [
        Awaited<ReturnType<typeof findSetTopBoxes>>[0],
      ];
      // Makes this box Asha's default, and the first play proves that the channel request names
      // it. After the replacement nothing here sets the default again, so it still holds the old
      // id.
      await platform.ask('asha', 'users/me', { default_appliances: { stb: _id } }, 'PUT');
      await home.openTab(asha, 'Home');
      await home.wake(asha);
      expect(await playChannel()).toMatchObject({ ir_app: _id });

      await home.openSettingsList(ravi, 'Remotes');
      await row(ravi, 'Set Top Box').click();
      await button(ravi, 'Delete Remote').click();
      await answerDialog(ravi, 'Delete', 'Are you sure');
      await expect(title(ravi)).toHaveText('Remotes');
      await platform.ask('ravi', 'ir_appliances/new', box);
      await home.advanceHours(1);
      // Both the play and the lookup are repeated until the request carries the new box's id.
      // Index 0 is the replacement, because the old box has been deleted by then.
      await expect(async () => {
        expect(await playChannel()).toMatchObject({ ir_app: (await findSetTopBoxes())[0]!._id });
      }).toPass();
    },
  },
  {
    day: 4,
    title: 'Ravi changes to his cottage, and his open device page closes',
    run: async (home) => {
      const { ravi } = home;
      await home.openSettingsList(ravi, 'Devices');
      await openRoomSection(ravi, 'Living Room');
      await row(ravi, 'Living Room Board').click();
      await expect(title(ravi)).toHaveText('Living Room Board');
      // The home changes while the device page is still open in the Settings tab. Returning to
      // that tab must show the notice and the Devices list, as the Living Room Board is not in the
      // cottage.
      await home.changeHome(ravi, 'Hill Cottage');
      await tabButton(ravi, 'Settings').click();
      await expect(toast(ravi, 'Another home is in use now.')).toBeVisible();
      await expect(title(ravi)).toHaveText('Devices');
      // Opening a room of the cottage shows that the list has been filled again for the new home,
      // and that more than the page title has changed.
      await openRoomSection(ravi, 'Hall');
      await expect(row(ravi, 'Cottage Board')).toBeVisible();
      // Returns to the home that the other entries use.
      await home.changeHome(ravi, 'Lake House');
    },
  },
  {
    day: 4,
    title: 'Ravi renames a group, and keeps a lamp that his phone does not know',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // The failing answers set up below leave this message in the log, so it is announced before
      // the first of them can occur.
      platform.expectLog(/status of 500.*mydevices/);
      const list = /userdevices\/mydevices/;
      // Fails the device list for Ravi's page alone. Asha's page and the direct requests still get
      // real answers, so the new lamp can be added without his page learning of it.
      await ravi.route(list, (route) => route.fulfill({ status: 500 }));
      const { devices } = await platform.world();
      const { wd_id: device, cs } = devices.find(({ device_type }) => device_type === 'QUEX_1_US')!;
      const place = { home: 'lake-house', room: 'study' };
      await platform.ask('asha', 'userdevices/new', { device, cs, name: 'New Lamp', ...place });
      await home.openTab(asha, 'Home');
      await home.wake(asha);
      await home.openTab(asha, 'Devices');
      await button(asha, 'Group Control').click();
      await button(asha, '+ Create a group').click();
      await shown(asha).getByRole('textbox', { name: 'Group Name' }).fill('Evening');
      await choose(asha, 'Switch Type', 'ON/OFF');
      for (const name of ['Switch 1', 'Ceiling Light'])
        await shown(asha).getByRole('checkbox', { name }).click();
      await button(asha, 'Save').click();
      await expect(button(asha, 'Evening')).toBeVisible();

      await home.openTab(ravi, 'Devices');
      await button(ravi, 'Group Control').click();
      await button(ravi, 'Edit').click();
      await button(ravi, 'Edit Evening').click();
      await shown(ravi).getByRole('textbox', { name: 'Group Name' }).fill('Late');
      await button(ravi, 'Save').click();
      await expect(button(ravi, 'Late')).toBeVisible();
      const groups = (await platform.world()).group_controls;
      // An array pattern must match in length too, so this demands one group with exactly two
      // devices. A save that kept just the devices known to Ravi's page would leave fewer than
      // two.
      expect(groups).toMatchObject([{ name: 'Late', devices: [{}, {}] }]);
      await ravi.unroute(list);
    },
  },
  {
    day: 5,
    title: 'Ravi pauses a schedule while Asha edits it, and it stays paused',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // Finds the schedule by its id and reads it afresh at each call, so it can be polled while
      // either person changes it.
      const schedule = async () =>
        (await platform.world()).schedules.find(({ _id }) => _id === 'porch-at-dusk');
      await home.both(async (page) => {
        await home.openRoom(page, 'Garden');
        await tile(page, 'Porch Light').getByRole('button', { name: 'Settings' }).click();
        await row(page, 'Switch can be scheduled').click();
        await expect(title(page)).toHaveText('All Schedules');
      });
      await shown(asha).getByText('6:30 PM').click();
      await button(asha, 'Edit').click();
      // Asha's form is already open and was loaded while the schedule was active. The poll after
      // this makes sure that the pause is stored before she saves.
      await shown(ravi).getByRole('switch').click();
      await expect.poll(schedule).toMatchObject({ isActive: false });
      await shown(asha).getByRole('checkbox', { name: 'Sunday' }).click();
      await button(asha, 'Save Schedule').click();
      await expect(toast(asha, 'It is off and will not run until')).toBeVisible();
      // Unticking Sunday leaves days 1 to 6. Finding that together with `isActive: false` shows
      // that her save changed the days without sending back the active state her form was opened
      // with.
      expect(await schedule()).toMatchObject({ isActive: false, days: [1, 2, 3, 4, 5, 6] });
      await shown(ravi).getByRole('switch').click();
      await expect.poll(schedule).toMatchObject({ isActive: true });
    },
  },
  {
    day: 7,
    title:
      'Asha renames a room twice, and Ravi sees the last name although the first is saved late',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      const path = 'rooms/myroom';
      // The pattern is anchored at both ends, so requests to longer paths that contain this one
      // are not counted. The result is compared with `before`, since earlier requests may have
      // been recorded.
      const sent = async () => (await platform.sent('cloud', `^${path}$`)).length;
      const before = await sent();
      const rename = async (name: string) => {
        await button(asha, 'Edit').click();
        await shown(asha).getByRole('textbox').first().fill(name);
        await button(asha, 'Update Room').click();
      };
      await home.openSettingsList(asha, 'Rooms');
      await row(asha, 'Study').click();
      // The hold is set just before the first rename, so that Den is still waiting when Library is
      // entered.
      await platform.post('fault', { path, holdMs: 3000 });
      await rename('Den');
      // Makes sure that the first request has left before its loader is dismissed. The dialog must
      // then be closed by hand, because the held answer has not closed it.
      await expect.poll(sent).toBe(before + 1);
      await dismissLoader(asha);
      await tapInModal(asha, 'Close');
      await rename('Library');
      await expect(toast(asha, 'Successfully Edited')).toBeVisible();
      // Two renames must make exactly two requests. A third would mean that one of them was sent
      // again.
      expect(await sent()).toBe(before + 2);
      await home.openTab(ravi, 'Devices');
      await home.wake(ravi);
      // Opens the room by its last name, which fails if the late saving of Den has replaced
      // Library.
      await home.openRoom(ravi, 'Library');
      // Restores the name Study, by which this entry found the room.
      await platform.ask('ravi', path, { room: 'study', name: 'Study', room_type: 'study' });
    },
  },
  {
    day: 9,
    title: 'Asha’s new complaint and favourite programme appear in their lists',
    run: async (home) => {
      const { asha } = home;
      // Waits until the action sheet has gone, because the next call uses the same locator and
      // could otherwise reach the sheet that is closing.
      const pick = async (name: RegExp, choice: string) => {
        await shown(asha).getByRole('button', { name }).click();
        await asha.locator('ion-action-sheet').getByRole('button', { name: choice }).click();
        await expect(asha.locator('ion-action-sheet')).toHaveCount(0);
      };
      await home.openTab(asha, 'Settings');
      await button(asha, 'Support').click();
      await button(asha, 'Raise a Complaint').click();
      await button(asha, 'New Complaint').click();
      await pick(/^Issue Type/, 'Hardware related');
      // The lookahead leaves out "Issue Type", which also starts with "Issue"; without it the name
      // would match two buttons.
      await pick(/^Issue(?! Type)/, 'Sensor issues');
      await pick(/^Device/, 'Kitchen Door in Kitchen');
      await shown(asha).getByLabel('Description').fill('It is open all day');
      await button(asha, 'Submit').click();
      await expect(shown(asha).locator('ion-item').last()).toContainText(/Sensor issues.*#\d+/);

      await home.openGuide(asha);
      const card = guideRow(asha, 'TV Shows').locator('guide-card').first();
      // The name is read from the card, not written here, so the check in the favourites list
      // follows whichever programme the guide shows first.
      const name = await card.locator('p').innerText();
      await card.getByRole('button').click();
      await card.getByRole('button', { name: 'MORE' }).click();
      await button(asha, 'Favourite').click();
      // Waits until the button is marked as pressed, so the dialogs are not closed before the
      // favourite has been accepted.
      await expect(button(asha, 'Favourite')).toHaveAttribute('aria-pressed', 'true');
      await home.closeModals(asha);
      await segment(asha, 'FAV').click();
      await button(asha, 'PROGRAMS').click();
      await expect(shown(asha).locator('guide-programme-entry', { hasText: name })).toBeVisible();
    },
  },
];
