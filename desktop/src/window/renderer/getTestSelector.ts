/** The id by which automated checks find an element. */
export const getTestSelector = (name: string) => `test-${name}`;
