import { expect, test } from 'vitest';
import { writeAccelerator } from './accelerators';

test.each([
  ['CmdOrCtrl+,', 'Ctrl+,'],
  ['Shift+Control+p', 'Ctrl+Shift+P'],
  ['Alt+F4', 'Alt+F4'],
  ['Command++', 'Super++'],
  ['Ctrl+Space', 'Ctrl+Space'],
])('menus write "%s" as "%s"', (accelerator, text) => {
  expect(writeAccelerator(accelerator)).toBe(text);
});
