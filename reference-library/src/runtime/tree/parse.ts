import { type ChildNode, type Document, DomHandler, isTag } from 'domhandler';
import { Parser } from 'htmlparser2';

/** Browsers, too, put what is nested deeper beside the element that it stands in. */
const deepest = 512;

/** So many elements are open only in a text that closes none, and each one more takes longer. */
const mostOpen = 10_000;

/** How much text is read before the open elements are counted again. */
const portion = 50_000;

class TreeBuilder extends DomHandler {
  get openElements(): number {
    return this.tagStack.length;
  }

  protected override addNode(node: ChildNode): void {
    const open = this.tagStack;
    if (isTag(node) && open.length > deepest) this.tagStack = open.slice(0, deepest);
    super.addNode(node);
    this.tagStack = open;
  }

  /**
   * Nobody reads comments and instructions. They would be a fifth and a sixth class of nodes, from which on the
   * engine makes each node of any class fifteen times as slowly.
   */
  override oncomment(): void {}
  override oncommentend(): void {}
  override onprocessinginstruction(): void {}
}

function parse(text: string, xmlMode: boolean): Document {
  const builder = new TreeBuilder(undefined, { xmlMode });
  const parser = new Parser(builder, { xmlMode });
  for (let at = 0; at < text.length && builder.openElements < mostOpen; at += portion)
    parser.write(text.slice(at, at + portion));
  parser.end();
  return builder.root;
}

/** An XML text as a tree. Names stay as they are written; what is not well-formed is read as far as it goes. */
export const parseXml = (text: string): Document => parse(text.replace(/^\uFEFF/, ''), true);

/** A page's text as a tree of the same kind, the names of its elements and attributes in lower case. */
export const parseHtml = (text: string): Document => parse(text, false);

const isPageDocument = (input: object): input is XMLDocument =>
  'documentElement' in input && input.documentElement !== null;

/** What an XML reader is given as a tree: a text, a tree, or a document that a browser has parsed. */
export function toXmlTree(input: unknown): Document | undefined {
  if (typeof input === 'string') return parseXml(input);
  if (typeof input !== 'object' || input === null) return undefined;
  if (isPageDocument(input)) return parseXml(input.documentElement.outerHTML);
  return 'children' in input && 'type' in input ? (input as Document) : undefined;
}
