const ideographs = /[\u2e80-\u2fd5\u3190-\u319f\u3400-\u4dbf\u4e00-\u9fcc\uf900-\ufaad]/;

/** How much a text says, to compare with the least that is searched for: one ideograph is as good as three letters. */
export const getStringByteSize = (text: string): number =>
  ideographs.test(text) ? new TextEncoder().encode(text).length : text.length;
