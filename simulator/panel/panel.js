const call = async (path, body) => {
  const answer = await fetch(
    `/sim/${path}`,
    body && { method: 'POST', body: JSON.stringify(body) },
  );
  return answer.json();
};
const byId = (id) => document.getElementById(id);

/** Makes an element; texts from the world never become markup. */
function make(tag, props = {}, ...children) {
  const element = Object.assign(document.createElement(tag), props);
  element.append(...children);
  return element;
}
const row = (cells, tag = 'td') => make('tr', {}, ...cells.map((cell) => make(tag, {}, cell)));

const choicesOf = {
  lan: ['on', 'off', 'hang'],
  bluetooth: ['on', 'off', 'hang'],
  confirms: ['rightly', 'wrongly', 'never'],
  lock_trouble: [
    ...['none', 'configuring', 'ends', 'expires', 'drops', 'silent', 'mute', 'refuses'],
    ...['0x401', '0x1a'],
  ],
};

function road(device, name) {
  const change = async ({ target }) => {
    const value = { on: true, off: false }[target.value] ?? target.value;
    await call('power', { devices: { [device.wd_id]: { [name]: value } } });
  };
  const choices = choicesOf[name] ?? ['on', 'off'];
  const now = { true: 'on', false: 'off' }[device[name]] ?? device[name];
  const select = make('select', { onchange: change, ariaLabel: `${device.device_name}: ${name}` });
  select.append(...choices.map((choice) => new Option(choice, choice, false, choice === now)));
  return select;
}

/** The phone joins the home's Wi-Fi, a waiting device's own, or none. */
function showWifi(devices, phone) {
  const select = byId('wifi');
  if (document.activeElement === select) return;
  const now = phone.wifi?.ssid ?? '';
  const waiting = devices.filter((device) => device.access_point && device.address);
  const names = new Set([
    'Lake House',
    now,
    ...waiting.map((device) => `DEBROM-${device.wd_id}`),
    '',
  ]);
  select.replaceChildren(
    ...[...names].map((name) => new Option(name || 'none', name, false, name === now)),
  );
}

/** How a device takes its settings, while it waits for them; else it can be made to wait again. */
function setup(device) {
  const change = (what) => call('power', { devices: { [device.wd_id]: what } });
  if (!device.access_point)
    return make('button', { onclick: () => change({ access_point: true }) }, 'Hold its button');
  const select = make('select', {
    onchange: ({ target }) => change({ setup: target.value }),
    ariaLabel: `${device.wd_id}: set-up`,
  });
  const ways = {
    soon: 'joins soon',
    late: 'joins after two minutes',
    never: 'never joins',
    refuses: 'refuses its settings',
    blind: 'finds no network at first',
  };
  for (const [way, name] of Object.entries(ways))
    select.append(new Option(name, way, false, way === device.setup));
  return select;
}

/** A device in its box has a code on it, which the phone can be held to. */
function nameOf(device) {
  const { device_name, device_type, wd_id, device_pin } = device;
  if (device_name) return device_name;
  const scan = [wd_id, device_pin].filter(Boolean).join('__');
  const onclick = () => call('phone', { scan });
  const code = make('button', { onclick }, `Scan ${scan}`);
  return make('span', {}, `${device_type} `, code, ' proves itself ', road(device, 'confirms'));
}

/** What a device does now, as people say it. */
function doing({ switch_appliances: outputs, state }) {
  const { switch: board, color, curt, tmst, lock, sns = {}, HS } = state;
  const dimmers = outputs.filter(({ switch_type }) => switch_type === 'regulator');
  const levels = board?.dimmers ?? [board?.dimmer];
  const output = (one) => {
    const on = board.relays[one.switch_no - 1];
    const level = levels[dimmers.indexOf(one)];
    const text = !on ? 'off' : level === undefined ? 'on' : `on, ${level} %`;
    return outputs.length > 1 ? `${one.name || one.switch_no} ${text}` : text;
  };
  return [
    ...(board ? outputs.map(output) : []),
    ...(color
      ? [make('span', { className: 'colour', style: `background: ${color.c}` }), color.c]
      : []),
    ...(curt ? [`${curt.pos} % open`] : []),
    ...(tmst ? [`${tmst.p ? 'on' : 'off'}, ${tmst.t} °, room ${tmst.rt} °`] : []),
    ...(lock ? [lock.locked ? 'locked' : 'open'] : []),
    ...(HS === undefined ? [] : [{ 1: 'off', 2: 'pumps', 3: 'overload', 4: 'runs dry' }[HS]]),
    ...Object.entries(sns).flatMap(([sensor, values]) => values.map(({ v }) => `${sensor} ${v}`)),
  ];
}

/** With a point between them; a patch of colour belongs to the word behind it. */
const separated = (parts) =>
  parts.flatMap((part, at) => (at && !parts[at - 1].nodeType ? [' · ', part] : [part]));

/** The phone signs in as this person, as he would do it himself. */
async function signIn({ email, password }) {
  const frame = document.querySelector('iframe');
  const open = (address) =>
    new Promise((done) => {
      frame.onload = done;
      frame.src = address;
    });
  await open('about:blank');
  localStorage.clear();
  sessionStorage.clear();
  for (const { name } of await indexedDB.databases())
    await new Promise((done) => {
      const deletion = indexedDB.deleteDatabase(name);
      deletion.onsuccess = deletion.onerror = deletion.onblocked = done;
    });
  await open('/login');
  const field = (type) => frame.contentDocument.querySelector(`input[type="${type}"]`);
  while (!field('password')) await new Promise((later) => setTimeout(later, 100));
  const texts = [...frame.contentDocument.querySelectorAll('input')];
  for (const [input, value] of [
    [texts.find(({ type }) => type !== 'password'), email],
    [field('password'), password],
  ]) {
    input.value = value;
    input.dispatchEvent(new Event('input', { bubbles: true }));
    input.dispatchEvent(new Event('change', { bubbles: true }));
  }
  // The form opens when the application has seen what was typed.
  await new Promise((later) => setTimeout(later, 100));
  field('password').form.requestSubmit();
}

async function show() {
  const [world, power, phone] = await Promise.all([call('world'), call('power'), call('phone')]);
  byId('cloud').checked = power.cloud;
  byId('broker').checked = power.broker;
  byId('network').checked = phone.network;
  showWifi(world.devices, phone);
  const homes = (user) =>
    world.homes
      .filter((home) => home.prim_user === user._id || home.other_users.includes(user._id))
      .map((home) => home.display_name)
      .join(', ');
  byId('users').replaceChildren(
    row(['Name', 'Email', 'Password', 'Homes'], 'th'),
    ...world.users.map((user) =>
      row([
        make('button', { onclick: () => signIn(user), title: 'Sign the phone in' }, user.name),
        user.email,
        user.password,
        homes(user),
      ]),
    ),
    ...world.codes.map((code) => row(['Code sent', code.email, code.otp, code.purpose])),
  );
  const nameIn = (list, id) => list.find(({ _id }) => _id === id).name;
  byId('units').replaceChildren(
    row(['Room', 'Remote', 'State'], 'th'),
    ...world.ir_units.map(({ room, codeset, state }) =>
      row([nameIn(world.rooms, room), nameIn(world.codesets, codeset), JSON.stringify(state)]),
    ),
  );
  // A list that is being used is not pulled away from under the pointer.
  if (byId('devices').contains(document.activeElement)) return;
  byId('devices').replaceChildren(
    row(['Device', 'Broker', 'Home network or Bluetooth', 'Set-up or trouble', 'Now'], 'th'),
    ...world.devices
      .slice(0, 60)
      .map((device) =>
        row([
          nameOf(device),
          road(device, 'broker'),
          device.address
            ? road(device, 'lan')
            : device.inside || device.bluetooth
              ? road(device, 'bluetooth')
              : '',
          device.inside ? road(device, 'lock_trouble') : device.address ? setup(device) : '',
          make('span', { title: JSON.stringify(device.state) }, ...separated(doing(device))),
        ]),
      ),
  );
}

async function showLog() {
  const entries = await call('log?tail=25');
  byId('log').textContent = entries
    .reverse()
    .map(({ n, at, to, ...what }) => `${n} ${to} ${JSON.stringify(what)}`)
    .join('\n');
}

byId('cloud').onchange = (event) => call('power', { cloud: event.target.checked });
byId('broker').onchange = (event) => call('power', { broker: event.target.checked });
byId('network').onchange = (event) => call('phone', { network: event.target.checked });
byId('pause').onclick = () => call('phone', { pause: true });
byId('wifi').onchange = ({ target }) => {
  target.blur();
  return call('phone', { wifi: target.value ? { ssid: target.value } : null });
};
byId('resume').onclick = () => call('phone', { resume: true });
byId('tag').onclick = async () => {
  const written = (await call('log?since=0')).findLast(({ did }) => did === 'write-tag');
  return call('phone', { nfc: written?.record ?? {} });
};
byId('hour').onclick = () => call('clock', { advanceMs: 3_600_000 });
byId('reset').onclick = () => call('reset', {});

for (;;) {
  await Promise.all([show(), showLog()]).catch(() => undefined);
  await new Promise((later) => setTimeout(later, 1000));
}
