const modifiers: Record<string, string> = {
  alt: 'Alt',
  altgr: 'Alt',
  option: 'Alt',
  cmd: 'Meta',
  command: 'Meta',
  meta: 'Meta',
  super: 'Meta',
  control: 'Control',
  ctrl: 'Control',
  cmdorctrl: 'Control',
  commandorcontrol: 'Control',
  shift: 'Shift',
};

/** Key names of accelerators that keyboard events call otherwise. */
const keys: Record<string, string> = {
  plus: '+',
  space: ' ',
  esc: 'escape',
  return: 'enter',
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
};

/** One writing for accelerators that mean the same keys: modifiers in a fixed order, then the key in lower case. */
export function canonicalAccelerator(accelerator: string): string {
  const parts = accelerator.replace(/\+$/, 'Plus').split('+');
  const key = (parts.pop() ?? '').toLowerCase();
  const held = parts.map((part) => modifiers[part.toLowerCase()] ?? part).sort();
  return [...held, keys[key] ?? key].join('+');
}

type KeyPress = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'key' | 'code'>;

/** The accelerator of a key press, in the writing above. */
export function acceleratorOf({ altKey, ctrlKey, metaKey, shiftKey, key, code }: KeyPress): string {
  const held = [altKey && 'Alt', ctrlKey && 'Control', metaKey && 'Meta', shiftKey && 'Shift'];
  // With Shift or Alt held a letter or digit key gives another character.
  const plain = /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key;
  return [...held.filter(Boolean), plain.toLowerCase()].join('+');
}

/** Modifiers as menus write them, in their order. */
const written = { Control: 'Ctrl', Alt: 'Alt', Shift: 'Shift', Meta: 'Super' };

/** One writing for menus, whatever the program calls the keys: "Ctrl+Shift+P". */
export function writeAccelerator(accelerator: string): string {
  const held = canonicalAccelerator(accelerator).split('+');
  const names = Object.entries(written).flatMap(([name, label]) => (held.includes(name) ? [label] : []));
  const key = /[^+]*.$/.exec(accelerator)?.[0] ?? '';
  return [...names, key.charAt(0).toUpperCase() + key.slice(1)].join('+');
}
