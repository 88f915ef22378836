/** Decodes what is percent-encoded. Escapes of another encoding than UTF-8 stay as they are. */
export const decodePercent = (value: string) =>
  value.replace(/(?:%[\da-f]{2})+/gi, (escapes) => {
    try {
      return decodeURIComponent(escapes);
    } catch {
      return escapes.replace(/%[0-7][\da-f]/gi, decodeURIComponent);
    }
  });
