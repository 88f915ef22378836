import { sharedLibrary } from '@reflorium/reference-library';
import { type CiteOptions, type DocPub, isObject } from '@reflorium/shared';
import { fail, ok, type Result } from '../../errors/common/result';
import { readDocPub } from '../../library/main/readDocPub';
import { convertCitaviCitations } from './citavi/convertCitaviCitations';
import { collectWorks, convertCslCitation } from './convertCslCitation';
import { readCslFieldText } from './cslFieldText';
import { pairEndNoteCitations, readEndNoteRecords } from './endNoteCitations';
import type { GoogleDocsService, LinkedReferences, ServiceFailure } from './googleDocsService';
import type { ConvertedCitations, MarkAsLibraryPub, PubCache } from './shareReferences';

/** What each of several fields cites, by the field. */
export type ConvertedFields = ReadonlyMap<string, ConvertedCitations>;

/** A citation's link, as references to ask the service for and how each is cited. */
function parseLink(link: string): { key: string; options: CiteOptions }[] {
  const { docAlias, citations } = sharedLibrary.write.Utils.parseCitationUrl(link);
  return citations.map(({ citeAlias, noauthor, prefix, suffix, locator, locator_label }) => ({
    key: `${docAlias}/${citeAlias}`,
    options: {
      no_author: String(noauthor) === '1',
      prefix,
      suffix,
      locator,
      locator_label: locator_label || 'page',
    },
  }));
}

/**
 * Reads the citations of other programs for one action in a document. A work that several fields cite becomes one
 * reference.
 */
export function createCitationConverter(markAsLibraryPub: MarkAsLibraryPub) {
  let citaviPubs: PubCache = new Map();
  let cslPubs: PubCache = new Map();

  return {
    /** From the data that a field holds. Fails when they can't be read; those of a work may stand in a later field. */
    async convertField(source: 'citavi' | 'mendeley' | 'zotero', data: string): Promise<ConvertedCitations> {
      if (source !== 'citavi') {
        const citation = readCslFieldText(data);
        try {
          const converted = convertCslCitation(citation, cslPubs, markAsLibraryPub);
          cslPubs = converted.pubCache;
          return converted;
        } catch (error) {
          cslPubs = collectWorks(citation, cslPubs, markAsLibraryPub);
          throw error;
        }
      }
      const converted = await convertCitaviCitations(data, citaviPubs, markAsLibraryPub);
      citaviPubs = converted.pubCache;
      return converted;
    },

    /** From the texts that EndNote's citations have while they are unformatted, and the records that go with them. */
    async convertEndNote(texts: ReadonlyMap<string, string>, records: string): Promise<ConvertedFields> {
      const pubs = await readEndNoteRecords(records, markAsLibraryPub);
      return new Map(Array.from(texts, ([id, text]) => [id, pairEndNoteCitations(text, pubs)]));
    },

    /** From links, which the service can read. */
    async convertLinks(
      links: ReadonlyMap<string, string>,
      askService: (keys: string[]) => ReturnType<GoogleDocsService['convertWordCitations']>,
    ): Promise<Result<{ fields: ConvertedFields; style: LinkedReferences['style'] }, ServiceFailure>> {
      const parsed = Array.from(links, ([id, link]) => [id, parseLink(link)] as const);
      const answer = await askService(parsed.flatMap(([, cited]) => cited.map(({ key }) => key)));
      if (answer.type === 'error') return fail(answer.error);
      const pubs = new Map(Object.entries(answer.value.citations));
      const readPub = (key: string): DocPub[] => {
        const pub = pubs.get(key);
        return isObject(pub) ? [{ _id: key, ...readDocPub(pub) }] : [];
      };
      const fields = parsed.map(([id, cited]): [string, ConvertedCitations] => {
        // How a missing work was cited must not go to the next one.
        const found = cited.flatMap(({ key, options }) => readPub(key).map((pub) => ({ pub, options })));
        const citeOptions = found.map(({ pub, options }) => ({ ...options, id: pub._id }));
        const isPartial = found.length < cited.length;
        // Nothing tells what the user has typed into a link, but its text.
        return [id, { pubs: found.map(({ pub }) => pub), citeOptions, isPartial, isHandwritten: true }];
      });
      return ok({ fields: new Map(fields), style: answer.value.style });
    },
  };
}

export type CitationConverter = ReturnType<typeof createCitationConverter>;
