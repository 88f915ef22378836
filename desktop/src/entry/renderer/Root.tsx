import { dialogTheme, Shortcuts } from '@reflorium/ui';
import { type FunctionComponent, type ReactNode, useEffect } from 'react';
import { getDocumentName } from '../../activeDocument/common/selectors';
import { SuccessFromAnonymousScreen, SuccessScreen } from '../../auth/renderer/SuccessScreens';
import { WelcomeScreen } from '../../auth/renderer/WelcomeScreen';
import { welcomeTheme } from '../../auth/renderer/welcomeTheme';
import { Notice } from '../../messages/renderer/NotificationBar';
import { type PhraseKey, phrase } from '../../phrases/common/phrase';
import { SearchBoxScreen } from '../../search/renderer/SearchBoxScreen';
import { isAuthenticated } from '../../session/common/selectors';
import { SettingsScreen } from '../../settings/renderer/SettingsScreen';
import { useAppDispatch, useAppSelector } from '../../store/renderer/store';
import { assertUnreachable } from '../../utils/common/assertUnreachable';
import { changeViewAction } from '../../view/common/actions';
import { getView } from '../../view/common/selectors';
import type { SettingsViewName, ViewName } from '../../view/common/state';
import { closeWindowAction } from '../../window/common/actions';
import { getViewWidth } from '../../window/common/sizes';
import { letKeysThrough } from '../../window/renderer/BaseModal';
import { type FrameOptions, Screen } from '../../window/renderer/Screen';

interface View<V extends ViewName> {
  /** Views that share their content tell from `view` what to show. */
  Content: FunctionComponent<{ view: V }>;
  frame?: FrameOptions;
  /** In place of the usual notification bar; null where the view has one itself. */
  notice?: ReactNode;
  /** Esc closes the window, since nothing in the view could be lost. */
  closesOnEsc?: boolean;
  /** Of the title bar. Views without it draw their own buttons, or need none. */
  title?(documentName: string): string;
}

const settings: View<SettingsViewName> = {
  Content: SettingsScreen,
  notice: null,
  closesOnEsc: true,
  title: () => phrase('settings.general.title'),
};
const documentSettings = (title: PhraseKey): View<SettingsViewName> => ({
  ...settings,
  title: (documentName) => `${phrase(title)} - ${documentName}`,
});

/** Every view of the main window, and how it is framed. */
const views: { readonly [V in ViewName]: View<V> } = {
  welcome: {
    Content: WelcomeScreen,
    frame: {
      backgroundColor: welcomeTheme.backgroundColor,
      borderless: true,
    },
    notice: <Notice $background={welcomeTheme.notificationBackgroundColor} />,
    closesOnEsc: true,
  },
  'search-box': {
    Content: SearchBoxScreen,
    frame: { backgroundColor: dialogTheme.backgroundColor },
    notice: null,
  },
  success: { Content: SuccessScreen },
  'success-from-anonymous': { Content: SuccessFromAnonymousScreen },
  'general-settings': settings,
  'word-plugin-settings': settings,
  'sources-settings': settings,
  'document-settings': documentSettings('settings.document.title'),
  'citation-style-settings': documentSettings('settings.citationStyle.title'),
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
  const { Content, frame, notice = <Notice />, closesOnEsc, title } = views[shownView] as View<ViewName>;
  const esc = () => {
    if (closesOnEsc) dispatch(closeWindowAction('MAIN'));
  };
  return (
    <Screen
      {...frame}
      windowType="MAIN"
      width={getViewWidth(view)}
      nativeTitle={title?.(documentName)}
      notice={notice}
    >
      <Shortcuts global disableWrapper shortcuts={{ esc }} stopMiddleware={letKeysThrough} />
      <Content view={shownView} />
    </Screen>
  );
}
