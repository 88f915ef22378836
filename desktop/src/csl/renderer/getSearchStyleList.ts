import { listStyles, prepareSearchStyleList, type SearchStyleEntry, type StyleList } from '@reflorium/shared';
import { backendClient } from '../../api/renderer/backendClient';
import { CitationStylesError } from '../../errors/common/namedErrors';
import { createStylesApi } from '../common/stylesApi';

const { getCustomStyles } = createStylesApi(backendClient);

async function loadCustomStyles(apiKey?: string): Promise<StyleList | null> {
  const list = apiKey ? await getCustomStyles(apiKey, 1000) : null;
  return list ?? doVuvudud.csl.styles.readLocalStyleList('custom');
}

/** The citation styles to choose from, in order of display. With an account key the user's own are up to date. */
export async function getSearchStyleList(apiKey?: string): Promise<SearchStyleEntry[]> {
  const [common, custom] = await Promise.all([
    doVuvudud.csl.styles.readLocalStyleList('common'),
    loadCustomStyles(apiKey),
  ]);
  if (!common) throw new CitationStylesError('Could not load citation styles');
  return prepareSearchStyleList([common, custom].flatMap((list) => (list ? listStyles(list) : [])));
}
