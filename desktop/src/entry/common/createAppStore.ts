import { configureStore, type Middleware, type Store, type ThunkDispatch } from '@reduxjs/toolkit';
import { rfEnv } from '../../environment/common/environment';
import type { PlatformId } from '../../localSettings/common/getDefaultSettings';
import type { AppAction } from './actions';
import { createRootReducer, type RootState } from './rootReducer';

/** A function that is dispatched: it runs in the process that dispatched it and never crosses to another. */
export type AppThunk<Result = void> = (dispatch: AppDispatch, getState: () => RootState) => Result;
export type AppDispatch = ThunkDispatch<RootState, undefined, AppAction>;
export type AppMiddleware = Middleware<unknown, RootState, AppDispatch>;

export type AppStore = Store<RootState, AppAction> & { dispatch: AppDispatch };

export interface AppStoreOptions {
  platform: PlatformId;
  /** Outermost first; functions are run as thunks before any of them. */
  middleware: readonly AppMiddleware[];
  /** Reports what can't be copied between processes. Takes time, so only tests ask for it. */
  checkPlainData?: boolean;
}

/** The store of the back end or of a page. */
export function createAppStore({ platform, middleware, checkPlainData = false }: AppStoreOptions): AppStore {
  return configureStore({
    reducer: createRootReducer(platform),
    devTools: rfEnv === 'development',
    middleware: (getDefaultMiddleware) =>
      getDefaultMiddleware({
        immutableCheck: checkPlainData,
        serializableCheck: checkPlainData,
        actionCreatorCheck: checkPlainData,
      }).concat(...middleware),
  });
}
