import { basename, extname } from 'node:path';
import type { Readable } from 'node:stream';
import type { DocPub } from '@reflorium/shared';
import { isObject, isString } from '@reflorium/shared';
import type { ApiClient, ApiResult } from '../../api/common/ApiClient';
import { fail, ok, type Result } from '../../errors/common/result';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import { phrase } from '../../phrases/common/phrase';

/** Why the service gave nothing: it could not be reached, or it had no answer. */
export interface ServiceFailure {
  isOffline: boolean;
}

/** References by the names that stand in a document's links, "document/reference". */
export interface LinkedReferences {
  citations: Readonly<Record<string, DocPub>>;
  style?: Partial<DocSettings>;
}

/** A document that the service has made ready to take citations as links. */
export interface GoogleDocsConversion {
  docAlias: string;
  /** Under which the document is uploaded. */
  docId: string;
  /** By the references' library ids. */
  pubCiteAliases: ReadonlyMap<string, string>;
}

/** The last part of a path of either system, without its ending. */
function getDocumentName(filePath: string | undefined): string {
  const name = basename((filePath ?? '').replaceAll('\\', '/'));
  return basename(name, extname(name)) || phrase('settings.document.untitledDocument');
}

/** The service's part in conversions from and to Google Docs. */
export function createGoogleDocsService(client: ApiClient) {
  const explain = (result: ApiResult) => fail<ServiceFailure>({ isOffline: client.isFetchError(result) });

  return {
    async convertWordCitations(
      apiKey: string,
      citationKeys: readonly string[],
    ): Promise<Result<LinkedReferences, ServiceFailure>> {
      const body = { citations: citationKeys, api_key: apiKey };
      const result = await client.post<LinkedReferences>('api/convert/Word', body);
      const answer = client.getSuccessJsonOrNull(result);
      const citations = isObject(answer) ? answer.citations : undefined;
      return isObject(citations) && Object.keys(citations).length > 0 ? ok(answer!) : explain(result);
    },

    async createGoogleDocsConversion(
      apiKey: string,
      pubs: readonly DocPub[],
      { filePath, includeDoi, styleLocale: locale, styleId }: DocSettings,
    ): Promise<Result<GoogleDocsConversion, ServiceFailure>> {
      const body = {
        document_name: getDocumentName(filePath),
        documentStyle: { includeDoi, locale, styleId },
        pubs,
        api_key: apiKey,
      };
      const result = await client.post<Record<string, unknown>>('api/convert/GoogleDocs', body, { v: 3 });
      const { docAlias, docId, pubs: named } = client.getSuccessJsonOrNull(result) ?? {};
      if (!isString(docAlias) || !isString(docId) || !Array.isArray(named)) return explain(result);
      const pubCiteAliases = new Map<string, string>(
        named
          .filter(isObject)
          .map(({ source_id, citeAlias }) => [String(source_id), String(citeAlias ?? '')]),
      );
      // A work without a name would be missing from its citations.
      if (!pubs.every(({ source_id = '' }) => pubCiteAliases.get(source_id))) return explain(result);
      return ok({ docAlias, docId, pubCiteAliases });
    },

    /** Gives the address of the document in Google Docs. */
    async uploadDocxToGoogleDocs(docId: string, file: Readable, apiKey: string): Promise<string | null> {
      const path = `api/convert/GoogleDocs/${encodeURIComponent(docId)}`;
      const result = await client.post<{ webViewLink?: unknown }>(path, file, { api_key: apiKey });
      const link = client.getSuccessJsonOrNull(result)?.webViewLink;
      return isString(link) && link ? link : null;
    },
  };
}

export type GoogleDocsService = ReturnType<typeof createGoogleDocsService>;
