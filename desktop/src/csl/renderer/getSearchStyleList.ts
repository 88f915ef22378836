import {
  listStyles,
  prepareSearchStyleList,
  type SearchStyleEntry,
  type StyleList,
  sleep,
} from '@reflorium/shared';
import { backendClient } from '../../api/renderer/backendClient';
import { CitationStylesError } from '../../errors/common/namedErrors';
import { createStylesApi } from '../common/stylesApi';

const { getCustomStyles } = createStylesApi(backendClient);

/** How long the user waits for news of their own styles, in ms. Without them the list is the one of the last look. */
const NEWS_LIMIT = 2000;

async function loadCustomStyles(apiKey?: string): Promise<StyleList | null> {
  const list = apiKey ? await Promise.race([getCustomStyles(apiKey, 1000), sleep(NEWS_LIMIT)]) : null;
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
