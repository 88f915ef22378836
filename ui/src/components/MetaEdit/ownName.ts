/** Names an input, and keeps the browser's form filling and password managers out of it. */
export const ownName = (name: string) => ({
  name,
  autoComplete: `new-${name}`,
  'data-lpignore': 'true',
});
