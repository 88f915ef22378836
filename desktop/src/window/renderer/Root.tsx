import { type ComponentType, useEffect } from 'react';
import { isAuthenticated } from '../../auth/common/selectors';
import { getDocumentName } from '../../docSettings/common/selectors';
import { phrase } from '../../phrases/common/phrase';
import { useAppDispatch, useAppSelector } from '../../store/renderer/store';
import { assertUnreachable } from '../../utils/common/assertUnreachable';
import { changeViewAction } from '../../view/common/actions';
import { getView } from '../../view/common/selectors';
import type { ViewName } from '../../view/common/state';
import { getViewWidth } from '../common/sizes';
import { ViewNotBuilt } from './NotBuilt';
import { type FrameOptions, Screen } from './Screen';

interface View {
  Content: ComponentType;
  frame?: FrameOptions;
  /** Of the title bar. Views without it draw their own buttons, or need none. */
  title?(documentName: string): string;
}

const preferences = () => phrase('settings.general.title');

/** Every view of the main window, and how it is framed. */
const views: Readonly<Record<ViewName, View>> = {
  welcome: { Content: ViewNotBuilt },
  'search-box': { Content: ViewNotBuilt, frame: { hideNotification: true } },
  success: { Content: ViewNotBuilt },
  'success-from-anonymous': { Content: ViewNotBuilt },
  'general-settings': { Content: ViewNotBuilt, title: preferences },
  'word-plugin-settings': { Content: ViewNotBuilt, title: preferences },
  'sources-settings': { Content: ViewNotBuilt, title: preferences },
  'document-settings': {
    Content: ViewNotBuilt,
    title: (document) => `${phrase('settings.document.title')} - ${document}`,
  },
  'citation-style-settings': {
    Content: ViewNotBuilt,
    title: (document) => `${phrase('settings.citationStyle.title')} - ${document}`,
  },
};

/** How long a new view takes to settle before the window takes its size. */
const LAYOUT_TIME = 100;

/** What the main window shows. */
export function Root() {
  const dispatch = useAppDispatch();
  const view = useAppSelector(getView);
  const documentName = useAppSelector(getDocumentName);
  const isRefused = !useAppSelector(isAuthenticated) && view === 'search-box';
  const shownView = isRefused ? 'welcome' : view;

  useEffect(() => {
    if (isRefused) dispatch(changeViewAction('welcome'));
  }, [isRefused, dispatch]);
  useEffect(() => {
    setTimeout(() => doVuvudud.window.resizeMainToContentHeight(), LAYOUT_TIME);
  }, [shownView]);

  if (!Object.hasOwn(views, shownView)) {
    return assertUnreachable(shownView as never, `Root Component: Unknown shownView "${shownView}"`);
  }
  const { Content, frame, title } = views[shownView];
  return (
    <Screen {...frame} windowType="MAIN" width={getViewWidth(view)} nativeTitle={title?.(documentName)}>
      <Content />
    </Screen>
  );
}
