import { defineAction } from '../../store/common/defineAction';
import type { AuthSession } from './state';

export const loginStartAction = defineAction('LOGIN_START');
export const loginCancelAction = defineAction('LOGIN_CANCEL');
export const loginAnonymousAction = defineAction('LOGIN_ANONYMOUS');
export const loginFinishAction = defineAction('LOGIN_FINISH');
export const loginSuccessAction = defineAction('LOGIN_SUCCESS', (session: AuthSession) => ({ session }));
export const logoutStartAction = defineAction(
  'LOGOUT_START',
  (options: { invalidAPIKey?: boolean } = {}) => options,
);
export const logoutSuccessAction = defineAction('LOGOUT_SUCCESS');
