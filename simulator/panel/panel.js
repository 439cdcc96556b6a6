/**
 * @import { Device, User, World } from '../world.ts'
 * @import { LogEntry } from '../platform.ts'
 */

/**
 * Calls the control API; with a body by POST.
 * @param {string} path
 * @param {object} [body]
 * @returns {Promise<unknown>}
 */
async function callSim(path, body) {
  const request = body && { method: 'POST', body: JSON.stringify(body) };
  const response = await fetch(`/sim/${path}`, request);
  return response.json();
}

/** @typedef {{ network: boolean, wifi: { ssid: string } | null }} Phone */
const getWorld = () => /** @type {Promise<World>} */ (callSim('world'));
const getPower = () =>
  /** @type {Promise<{ cloud: boolean, broker: boolean }>} */ (callSim('power'));
const getPhone = () => /** @type {Promise<Phone>} */ (callSim('phone'));
const getLog = (/** @type {string} */ query) =>
  /** @type {Promise<LogEntry[]>} */ (callSim(`log?${query}`));

/**
 * The element of index.html with this id.
 * @template {HTMLElement} Type
 * @param {string} id
 * @param {new () => Type} type
 */
function getElement(id, type) {
  const element = document.getElementById(id);
  if (!(element instanceof type)) throw new Error(`index.html has no ${type.name} "${id}"`);
  return element;
}
const cloud = getElement('cloud', HTMLInputElement);
const broker = getElement('broker', HTMLInputElement);
const network = getElement('network', HTMLInputElement);
const wifi = getElement('wifi', HTMLSelectElement);
const users = getElement('users', HTMLTableElement);
const devices = getElement('devices', HTMLTableElement);
const irUnits = getElement('units', HTMLTableElement);
const log = getElement('log', HTMLPreElement);

/**
 * Creates an element; strings are added as text, never as HTML.
 * @template {keyof HTMLElementTagNameMap} Tag
 * @param {Tag} tag
 * @param {Partial<HTMLElementTagNameMap[Tag]>} properties
 * @param {(string | Node)[]} children
 * @returns {HTMLElementTagNameMap[Tag]}
 */
function createElement(tag, properties, ...children) {
  const element = document.createElement(tag);
  Object.assign(element, properties);
  element.append(...children);
  return element;
}

/**
 * @param {(string | Node)[]} cells
 * @param {'td' | 'th'} [tag]
 */
const createRow = (cells, tag = 'td') =>
  createElement('tr', {}, ...cells.map((cell) => createElement(tag, {}, cell)));

/**
 * @param {string} label
 * @param {[value: string, text: string][]} options
 * @param {string} selected
 * @param {(value: string) => unknown} onSelect
 */
function createSelect(label, options, selected, onSelect) {
  const select = createElement('select', { ariaLabel: label });
  select.onchange = () => onSelect(select.value);
  select.append(
    ...options.map(([value, text]) => new Option(text, value, false, value === selected)),
  );
  return select;
}

/** Properties of a device that can be changed here, with their values. */
const switchableProperties = {
  broker: ['on', 'off'],
  lan: ['on', 'off', 'hang'],
  bluetooth: ['on', 'off', 'hang'],
  confirms: ['rightly', 'wrongly', 'never'],
  lock_trouble: [
    ...['none', 'configuring', 'ends', 'expires', 'drops', 'silent', 'mute', 'refuses'],
    ...['0x401', '0x1a'],
  ],
};

/**
 * @param {Device} device
 * @param {keyof typeof switchableProperties} name
 */
function createPropertySelect(device, name) {
  const value = device[name];
  const selected = typeof value === 'boolean' ? (value ? 'on' : 'off') : (value ?? 'none');
  return createSelect(
    `${device.device_name}: ${name}`,
    switchableProperties[name].map((option) => [option, option]),
    selected,
    (option) => {
      const newValue = option === 'on' || (option !== 'off' && option);
      return callSim('power', { devices: { [device.wd_id]: { [name]: newValue } } });
    },
  );
}

/**
 * Offers the home's Wi-Fi, the access points of new devices, or none.
 * @param {Device[]} allDevices
 * @param {Phone} phone
 */
function showWifi(allDevices, phone) {
  if (document.activeElement === wifi) return;
  const current = phone.wifi?.ssid ?? '';
  const accessPoints = allDevices
    .filter((device) => device.access_point && device.address)
    .map((device) => `DEBROM-${device.wd_id}`);
  const names = new Set(['Lake House', current, ...accessPoints, '']);
  wifi.replaceChildren(
    ...[...names].map((name) => new Option(name || 'none', name, false, name === current)),
  );
}

/**
 * How a new device takes its settings; others can be put back into set-up mode.
 * @param {Device} device
 */
function createSetupControl(device) {
  const change = (/** @type {object} */ changes) =>
    callSim('power', { devices: { [device.wd_id]: changes } });
  if (!device.access_point)
    return createElement(
      'button',
      { onclick: () => change({ access_point: true }) },
      'Hold its button',
    );
  return createSelect(
    `${device.wd_id}: set-up`,
    [
      ['soon', 'joins soon'],
      ['late', 'joins after two minutes'],
      ['never', 'never joins'],
      ['refuses', 'refuses its settings'],
      ['blind', 'finds no network at first'],
    ],
    device.setup,
    (setup) => change({ setup }),
  );
}

/**
 * The device's name; a new one has a code instead, which the phone can scan.
 * @param {Device} device
 */
function createDeviceLabel(device) {
  const { device_name, device_type, wd_id, device_pin } = device;
  if (device_name) return device_name;
  const scan = [wd_id, device_pin].filter(Boolean).join('__');
  return createElement(
    'span',
    {},
    `${device_type} `,
    createElement('button', { onclick: () => callSim('phone', { scan }) }, `Scan ${scan}`),
    ' proves itself ',
    createPropertySelect(device, 'confirms'),
  );
}

const pumpStates = ['', 'off', 'pumps', 'overload', 'runs dry'];

/**
 * A device's state in words.
 * @param {Device} device
 * @returns {(string | HTMLElement)[]}
 */
function describeState({ switch_appliances: outputs, state }) {
  const { switch: switchState, color, curt, tmst, lock, sns = {}, HS } = state;
  const dimmers = outputs.filter(({ switch_type }) => switch_type === 'regulator');
  const levels = switchState?.dimmers ?? [switchState?.dimmer];
  const describeOutput = (/** @type {(typeof outputs)[0]} */ output) => {
    const isOn = switchState?.relays[output.switch_no - 1];
    const level = levels[dimmers.indexOf(output)];
    const text = !isOn ? 'off' : level === undefined ? 'on' : `on, ${level} %`;
    return outputs.length > 1 ? `${output.name || output.switch_no} ${text}` : text;
  };
  const sensors = Object.entries(sns).flatMap(([sensor, values]) =>
    values.map(({ v }) => `${sensor} ${v}`),
  );
  return [
    ...(switchState ? outputs.map(describeOutput) : []),
    ...(color ? [createColour(color.c)] : []),
    ...(curt ? [`${curt.pos} % open`] : []),
    ...(tmst ? [`${tmst.p ? 'on' : 'off'}, ${tmst.t} °, room ${tmst.rt} °`] : []),
    ...(lock ? [lock.locked ? 'locked' : 'open'] : []),
    ...(HS === undefined ? [] : [pumpStates[HS] ?? '']),
    ...sensors,
  ];
}

/** @param {string} colour */
function createColour(colour) {
  const patch = createElement('span', { className: 'colour' });
  patch.style.background = colour;
  return createElement('span', {}, patch, colour);
}

/**
 * Signs the application in as this user, through its own form.
 * @param {User} user
 */
async function signIn({ email, password }) {
  const frame = /** @type {HTMLIFrameElement} */ (document.querySelector('iframe'));
  const open = (/** @type {string} */ address) =>
    new Promise((resolve) => {
      frame.onload = resolve;
      frame.src = address;
    });
  await open('about:blank');
  localStorage.clear();
  sessionStorage.clear();
  for (const { name = '' } of await indexedDB.databases())
    await new Promise((resolve) => {
      const deletion = indexedDB.deleteDatabase(name);
      deletion.onsuccess = resolve;
      deletion.onerror = resolve;
      deletion.onblocked = resolve;
    });

  await open('/login');
  const findInputs = () => [...(frame.contentDocument?.querySelectorAll('input') ?? [])];
  const findPassword = () => findInputs().find(({ type }) => type === 'password');
  while (!findPassword()) await wait(100);
  const fill = (/** @type {HTMLInputElement | undefined} */ input, /** @type {string} */ value) => {
    if (!input) return;
    input.value = value;
    input.dispatchEvent(new Event('input', { bubbles: true }));
    input.dispatchEvent(new Event('change', { bubbles: true }));
  };
  fill(
    findInputs().find(({ type }) => type !== 'password'),
    email,
  );
  fill(findPassword(), password);
  // The form can be submitted once Angular has processed the input.
  await wait(100);
  findPassword()?.form?.requestSubmit();
}

const wait = (/** @type {number} */ ms) => new Promise((resolve) => setTimeout(resolve, ms));

/** @param {World} world */
function showUsers(world) {
  const listHomes = (/** @type {User} */ user) =>
    world.homes
      .filter((home) => home.prim_user === user._id || home.other_users.includes(user._id))
      .map((home) => home.display_name)
      .join(', ');
  users.replaceChildren(
    createRow(['Name', 'Email', 'Password', 'Homes'], 'th'),
    ...world.users.map((user) => {
      const onclick = () => signIn(user);
      const button = createElement('button', { onclick, title: 'Sign the phone in' }, user.name);
      return createRow([button, user.email, user.password, listHomes(user)]);
    }),
    ...world.codes.map((code) => createRow(['Code sent', code.email, code.otp, code.purpose])),
  );
}

/** @param {World} world */
function showIrUnits({ ir_units, rooms, codesets }) {
  irUnits.replaceChildren(
    createRow(['Room', 'Remote', 'State'], 'th'),
    ...ir_units.map(({ room, codeset, state }) => {
      const roomName = rooms.find(({ _id }) => _id === room)?.name ?? room;
      const remoteName = codesets.find(({ _id }) => _id === codeset)?.name;
      return createRow([roomName, String(remoteName), JSON.stringify(state)]);
    }),
  );
}

/** @param {Device} device */
function createDeviceRow(device) {
  const isLock = !!device.inside;
  const hasBluetooth = isLock || !!device.bluetooth;
  const localTransport = device.address ? 'lan' : hasBluetooth ? 'bluetooth' : undefined;
  const state = describeState(device).flatMap((part, index) => (index ? [' · ', part] : [part]));
  return createRow([
    createDeviceLabel(device),
    createPropertySelect(device, 'broker'),
    localTransport ? createPropertySelect(device, localTransport) : '',
    isLock
      ? createPropertySelect(device, 'lock_trouble')
      : device.address
        ? createSetupControl(device)
        : '',
    createElement('span', { title: JSON.stringify(device.state) }, ...state),
  ]);
}

/** @param {World} world */
function showDevices(world) {
  // Replacing the list would close a menu that is open in it.
  if (devices.contains(document.activeElement)) return;
  devices.replaceChildren(
    createRow(['Device', 'Broker', 'Home network or Bluetooth', 'Set-up or trouble', 'Now'], 'th'),
    ...world.devices.slice(0, 60).map(createDeviceRow),
  );
}

async function showState() {
  const [world, power, phone] = await Promise.all([getWorld(), getPower(), getPhone()]);
  cloud.checked = power.cloud;
  broker.checked = power.broker;
  network.checked = phone.network;
  showWifi(world.devices, phone);
  showUsers(world);
  showIrUnits(world);
  showDevices(world);
}

async function showLog() {
  const entries = await getLog('tail=25');
  log.textContent = entries
    .reverse()
    .map(({ n, at: _at, to, ...details }) => `${n} ${to} ${JSON.stringify(details)}`)
    .join('\n');
}

/**
 * @param {string} id
 * @param {() => unknown} onClick
 */
const handleClick = (id, onClick) => {
  getElement(id, HTMLButtonElement).onclick = onClick;
};

cloud.onchange = () => callSim('power', { cloud: cloud.checked });
broker.onchange = () => callSim('power', { broker: broker.checked });
network.onchange = () => callSim('phone', { network: network.checked });
wifi.onchange = () => {
  wifi.blur();
  return callSim('phone', { wifi: wifi.value ? { ssid: wifi.value } : null });
};
handleClick('pause', () => callSim('phone', { pause: true }));
handleClick('resume', () => callSim('phone', { resume: true }));
handleClick('tag', async () => {
  const written = (await getLog('since=0')).findLast(({ did }) => did === 'write-tag');
  return callSim('phone', { nfc: written?.record ?? {} });
});
handleClick('hour', () => callSim('clock', { advanceMs: 3_600_000 }));
handleClick('reset', () => callSim('reset', {}));

for (;;) {
  await Promise.all([showState(), showLog()]).catch(() => undefined);
  await wait(1000);
}
