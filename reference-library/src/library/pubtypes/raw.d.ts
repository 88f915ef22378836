/** A file as its text, for data that is read when somebody asks for it. */
declare module '*?raw' {
  const text: string;
  export default text;
}
