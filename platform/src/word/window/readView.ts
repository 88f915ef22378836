import { basename } from 'node:path';
import { isBibliography } from '../docx/bibliography';
import type { OpenDocument } from '../docx/OpenDocument';
import { readStyles } from '../docx/runs';
import type { Story } from '../docx/Story';
import type { Citation } from '../docx/WordDocument';
import { exampleName } from '../example';
import type { Word } from '../Word';
import type { ParagraphView, WindowView } from './protocol';

function readStory(
  story: Story,
  citations: readonly Citation[],
  numbers: readonly number[],
): ParagraphView[] {
  const own = citations.flatMap((one, index) => (one.story === story ? [{ ...one.field, index }] : []));
  let next = 0;
  const citationAt = (position: number): number | undefined => {
    while (own[next] && own[next]!.end <= position) next++;
    return own[next] && own[next]!.start < position ? own[next]!.index : undefined;
  };
  let note = 0;
  return story.paragraphs.map(({ start, element, pieces }) => {
    const style = element.find('w:pPr')?.find('w:pStyle')?.attribute('w:val') ?? '';
    const spans = pieces.map((piece) => {
      const citation = citationAt(piece.start);
      return {
        offset: piece.start - start,
        text: piece.isNote ? String(numbers[note++] ?? '') : piece.text,
        styles: readStyles(piece.run),
        citation,
        isCorrupt: (citation !== undefined && citations[citation]?.corrupt !== undefined) || undefined,
        isNoteNumber: piece.isNote || undefined,
      };
    });
    const holder = element.parent?.parent;
    const isEntry = holder !== undefined && isBibliography(holder);
    const kind = isEntry ? 'entry' : /^(Heading|Title)/.test(style) ? 'heading' : 'text';
    return { start, kind, spans };
  });
}

function readDocument(document: OpenDocument): Pick<WindowView, 'stories' | 'cursor'> {
  const { body, citations, notes, cursor } = document;
  const numbers = notes.map(({ number }) => number);
  const stories = [{ story: body, number: 0 }, ...notes];
  return {
    stories: stories.map(({ story, number }) => ({
      number,
      paragraphs: readStory(story, citations, number === 0 ? numbers : []),
    })),
    cursor: {
      story: Math.max(
        0,
        stories.findIndex(({ story }) => story === cursor.story),
      ),
      position: cursor.mark.position,
    },
  };
}

export function readView(word: Word): Omit<WindowView, 'number' | 'hasFileDialogs'> {
  const { documents, front, template, focused, message } = word;
  return {
    documents: documents.map((one, index) => ({
      name: basename(one.path) || `Document ${index + 1}`,
      isFront: one === front,
      isTouched: one.touched,
      hasFile: one.path !== '',
      isExample: basename(one.path) === exampleName,
    })),
    ...(front ? readDocument(front) : { stories: [], cursor: { story: 0, position: 0 } }),
    hasTemplate: word.hasTemplate,
    canCommand: word.hasTemplate && template.busy !== 'formatting',
    message,
    focused,
  };
}
