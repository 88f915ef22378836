import '../bugsnag/renderer/bugsnagClient';
import { connectHost } from '@reflorium/reference-library/host';
import { createHtmlSanitizer, sanitizer } from '@reflorium/shared';
import DOMPurify from 'dompurify';
import { createRoot } from 'react-dom/client';
import { answerKeyboardLayoutQuestions } from '../globalShortcut/renderer/getRealKeyFromKeyboardLayout';
import { libraryHost } from '../library/common/libraryHost';
import { logger } from '../logger/common/logger';
import { connectLogger } from '../logger/renderer/connectLogger';
import { initMixpanel } from '../mixpanel/renderer/initMixpanel';
import { initStore } from '../store/renderer/store';
import { reconnectLiveConnection, startLiveConnection } from '../sync/renderer/liveConnection';
import { App } from '../window/renderer/App';
import { ModalWindow } from '../window/renderer/ModalWindow';
import { Root } from '../window/renderer/Root';
import { RENDERER_WINDOW_TYPE } from '../window/renderer/windowType';

/** What the page of the main window does for the whole program. */
function startServices() {
  initMixpanel();
  startLiveConnection();
  const handleOnlineStatus = () => {
    const online = navigator.onLine;
    logger.log.verbose(`Online status changed: ${online ? 'online' : 'offline'}`);
    if (online) reconnectLiveConnection();
  };
  window.addEventListener('online', handleOnlineStatus);
  window.addEventListener('offline', handleOnlineStatus);
}

/** Both windows load this page; its address says which one it is in. */
function renderReactWindow() {
  connectLogger(doVuvudud.logger.log);
  connectHost(libraryHost);
  sanitizer.clean = createHtmlSanitizer(DOMPurify);
  initStore();
  answerKeyboardLayoutQuestions();
  const isMain = RENDERER_WINDOW_TYPE === 'MAIN';
  if (isMain) startServices();
  logger.log.info(`Render ${isMain ? 'Root' : 'Modal'} component`);
  createRoot(document.getElementById('app')!).render(
    <App windowType={RENDERER_WINDOW_TYPE}>{isMain ? <Root /> : <ModalWindow />}</App>,
  );
}

renderReactWindow();
