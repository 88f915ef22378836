// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { cleanMarkup } from './cleanMarkup';

test.each([
  ['a <b>bold</b> <i>name</i><br>H<sub>2</sub>O', 'a <b>bold</b> <i>name</i><br>H<sub>2</sub>O'],
  ['<a href="https://example.org">help</a>', '<a href="https://example.org">help</a>'],
  ['<a href="javascript:alert(1)" onclick="alert(1)">help</a>', '<a>help</a>'],
  ['<img src=x onerror=alert(1)><script>alert(1)</script>Darwin', 'Darwin'],
  ['If a<b then <i>c</i>', 'If a&lt;b then <i>c</i>'],
  ['<p style="position:fixed" data-tip="Sign in again">1 < 2</p>', '<p>1 &lt; 2</p>'],
])('%s', (text, cleaned) => {
  expect(cleanMarkup(text)).toBe(cleaned);
});
