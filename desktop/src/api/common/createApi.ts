import { logoutStartAction } from '../../auth/common/actions';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import type { CrossFetch } from '../../crossFetch/common/crossFetch';
import { apiUrl, vexaUrl } from '../../environment/common/environment';
import type { AppDispatch } from '../../store/common/createAppStore';
import { ApiClient, type ApiError } from './ApiClient';

/** Refusals that tell of a fault in the program or the service, not of the user or the network. */
function reportServerFailure(error: ApiError): void {
  const { status, msg } = error;
  if (status === 500 || (typeof msg === 'string' && msg.startsWith('Query failed schema validation'))) {
    logToBugsnag(new Error(JSON.stringify(error)));
  }
}

/** The clients of a process. The pages use the first only. */
export function createApi({ fetch, dispatch }: { fetch: CrossFetch; dispatch: AppDispatch }) {
  const backendClient = new ApiClient({
    fetch,
    baseUrl: apiUrl,
    clientType: 'BACKEND',
    attributesToSanitize: ['api_key'],
    onApiError(error) {
      if (error.status === 403 && error.msg === 'API key not valid') {
        dispatch(logoutStartAction({ invalidAPIKey: true }));
      }
      reportServerFailure(error);
    },
  });
  const vexaClient = new ApiClient({
    fetch,
    baseUrl: vexaUrl,
    clientType: 'VEXA',
    onApiError: reportServerFailure,
    defaultHeaders: { 'X-Source-App': 'desktop/vexa' },
  });
  return {
    backendClient,
    vexaClient,
    /** Whether the service can be reached. */
    isOnline: async (apiKey?: string): Promise<boolean> =>
      backendClient.isSuccessResult(await backendClient.get('ping', { api_key: apiKey })),
  };
}

export type Api = ReturnType<typeof createApi>;
