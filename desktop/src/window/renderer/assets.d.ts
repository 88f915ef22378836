/** A file as the text of a data address. */
declare module '*?inline' {
  const address: string;
  export default address;
}
