import { isSignedInMode } from '../../auth/common/selectors';
import { rfEnv } from '../../environment/common/environment';
import { DocProcessorError } from '../../errors/common/namedErrors';
import { ok } from '../../errors/common/result';
import type { AppStore } from '../../store/common/createAppStore';
import { isProbe } from './endpoint';
import type { WordServices } from './wordServices';

/** The program while nothing connects it to Word: no document is open and no command arrives. */
export function createServicesWithoutWord(store: AppStore): WordServices {
  const getDocProcessor = () => {
    throw new DocProcessorError('No document is open');
  };
  return {
    handleWordRequest(request, response) {
      request.resume();
      if (!isProbe(request)) return void response.end();
      response.writeHead(200, { 'Content-Type': 'application/json' });
      response.end(JSON.stringify({ signedInMode: isSignedInMode(store.getState()), rfEnv }));
    },
    runWordMacro: async () => ok({ message: 'word-no-instance-running' }),
    restartWord() {},
    getCurrentDocProcessor: getDocProcessor,
    getDocProcessor,
    findCurrentDocProcessor: () => null,
    getLastDocProcessor: () => null,
    getAllDocProcessors: () => [],
    removeClosedDocProcessors: async () => {},
  };
}
