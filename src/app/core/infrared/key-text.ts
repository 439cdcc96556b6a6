/**
 * The keys of remotes that have a meaning, by the names that codesets give them: those in the dictionary
 * section "KeyName". A number in a name stands for any.
 */
const keyTexts: Record<string, string | undefined> = {
  POWER: 'KeyName.power',
  'POWER ON': 'KeyName.powerOn',
  'POWER OFF': 'KeyName.powerOff',
  'ALL ON': 'KeyName.allOn',
  'ALL OFF': 'KeyName.allOff',
  INPUT: 'KeyName.input',
  MENU: 'KeyName.menu',
  EXIT: 'KeyName.exit',
  BACK: 'KeyName.back',
  MUTE: 'KeyName.mute',
  'VOLUME MUTE': 'KeyName.volumeMute',
  SMART: 'KeyName.smart',
  'VOLUME UP': 'KeyName.volumeUp',
  'VOLUME DOWN': 'KeyName.volumeDown',
  'CHANNEL UP': 'KeyName.channelUp',
  'CHANNEL DOWN': 'KeyName.channelDown',
  UP: 'KeyName.up',
  DOWN: 'KeyName.down',
  LEFT: 'KeyName.left',
  RIGHT: 'KeyName.right',
  ENTER: 'KeyName.enter',
  OK: 'KeyName.ok',
  DASH: 'KeyName.dash',
  'BRIGHTNESS UP': 'KeyName.brightnessUp',
  'BRIGHTNESS DOWN': 'KeyName.brightnessDown',
  'OPEN/CLOSE': 'KeyName.openClose',
  PREV: 'KeyName.prev',
  NEXT: 'KeyName.next',
  REV: 'KeyName.rev',
  FWD: 'KeyName.fwd',
  PLAY: 'KeyName.play',
  PAUSE: 'KeyName.pause',
  STOP: 'KeyName.stop',
  RECORD: 'KeyName.record',
  LIGHT: 'KeyName.light',
  REVERSE: 'KeyName.reverse',
  SCENE: 'KeyName.scene',
  'FAN UP': 'KeyName.fanUp',
  'FAN DOWN': 'KeyName.fanDown',
  'FAN POWER': 'KeyName.fanPower',
  'FAN# UP': 'KeyName.fanNoUp',
  'FAN# DOWN': 'KeyName.fanNoDown',
  'FAN# POWER': 'KeyName.fanNoPower',
  'LIGHT #': 'KeyName.lightNo',
  'SET SPEED #': 'KeyName.setSpeed',
  'TIMER #H': 'KeyName.timerHours',
  'TEMP UP': 'KeyName.tempUp',
  'TEMP DOWN': 'KeyName.tempDown',
  'MODE AUTO': 'KeyName.modeAuto',
  'MODE COOL': 'KeyName.modeCool',
  'MODE DRY': 'KeyName.modeDry',
  'MODE FAN': 'KeyName.modeFan',
  'MODE HEAT': 'KeyName.modeHeat',
};

/** What a key is called on the screen: a text of the dictionary, or else the codeset's own name for it. */
export function keyText(name: string): { label: string; values?: object } {
  const [number] = /\d+/.exec(name) ?? [];
  const label = keyTexts[number ? name.replace(number, '#') : name];
  return label ? { label, ...(number && { values: { number } }) } : { label: name };
}
