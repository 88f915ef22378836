import { once } from 'node:events';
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
    async handleWordRequest(request, response) {
      // An answer that comes before the end of a long request breaks it off.
      await once(request.resume(), 'end');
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
