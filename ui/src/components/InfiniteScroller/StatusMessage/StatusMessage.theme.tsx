import { byShade, noCitvexa, uiConstants } from '../../../styleKit';
import { illustrations } from './illustrations';

const { light, dark } = uiConstants.colors;

const color = (lightThemes: string, darkThemes: string) => byShade(lightThemes, darkThemes, noCitvexa);

const PageEmptyLight = illustrations['app-page-empty-light'];
const PageEmptyDark = illustrations['app-page-empty-dark'];
const SearchLight = illustrations['app-search-light'];
const SearchDark = illustrations['app-search-dark'];

export const statusMessageTheme = {
  color: color(light.gray[400], dark.gray[400]),
  loading: {
    titleColor: color(light.blue[100], dark.blue[500]),
    animatedTitleColor: color(light.blue[200], dark.blue[400]),
    contentColor: color(light.gray[200], dark.gray[700]),
    animatedContentColor: color(light.gray[400], dark.gray[600]),
    opacity: byShade(0.5, 0.1, noCitvexa),
  },
  emptySvg: byShade(
    <PageEmptyLight width={100} height={116} />,
    <PageEmptyDark width={100} height={116} />,
    noCitvexa,
  ),
  idleSvg: byShade(<SearchLight width={200} height={200} />, <SearchDark width={200} height={200} />, {
    'webapp-light': <SearchLight width={120} height={120} />,
    'webapp-dark': <SearchDark width={120} height={120} />,
    ...noCitvexa,
  }),
};
