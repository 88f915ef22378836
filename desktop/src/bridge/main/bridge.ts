import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent, WebContents } from 'electron';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { logger } from '../../logger/common/logger';
import type { WindowType } from '../../window/common/state';
import type { AnswerOf, ChannelName, NameOf, ValuesOf } from '../common/channels';

/** A page that may use channels. The web application's window may navigate, so it may ask for one thing only. */
export type PageKind = WindowType | 'WEB_APP';

const webAppChannels: ReadonlySet<string> = new Set<ChannelName>(['appGetVersionWithRFEnvSuffix']);

/** Takes what came over the channel, and which window sent it. */
export type Handler<Name extends ChannelName, Answer = AnswerOf<Name>> = (
  values: ValuesOf<Name>,
  from: PageKind,
) => Answer;

type Later<Value> = Value | PromiseLike<Value>;

/** The back end's side of the channels. Only pages that were admitted are heard. */
export interface Bridge {
  /** Called for each window before its page loads. */
  admitPage(page: WebContents, kind: PageKind): void;
  answer<Name extends NameOf<'query'>>(name: Name, handler: Handler<Name>): void;
  /** Gives the function that ends the listening. */
  listen<Name extends NameOf<'one-way'>>(name: Name, handler: Handler<Name, Later<unknown>>): () => void;
  /** Gives the function that takes the handler away. A channel has one at a time. */
  handle<Name extends NameOf<'request'>>(
    name: Name,
    handler: Handler<Name, Later<AnswerOf<Name>>>,
  ): () => void;
  /** Writes a line for each message on the queries and one-way channels that are served by now. */
  logMessages(except: readonly ChannelName[]): void;
}

export function createBridge(ipc: Pick<IpcMain, 'on' | 'off' | 'handle' | 'removeHandler'>): Bridge {
  const pages = new WeakMap<WebContents, PageKind>();
  const served = new Set<ChannelName>();

  /** The window that sent a message, or undefined when it may not use the channel. */
  function admitted(name: ChannelName, { sender }: IpcMainEvent | IpcMainInvokeEvent): PageKind | undefined {
    const kind = pages.get(sender);
    if (kind && (kind !== 'WEB_APP' || webAppChannels.has(name))) return kind;
    logger.log.warn(`[IPC] Refused ${name} from ${kind ?? 'an unknown page'}`);
    return undefined;
  }

  return {
    admitPage: (page, kind) => void pages.set(page, kind),

    answer(name, handler) {
      served.add(name);
      ipc.on(name, (event, ...values) => {
        const from = admitted(name, event);
        // The page stands still until it has an answer, so it gets one in any case.
        event.returnValue = from ? handler(values as ValuesOf<typeof name>, from) : null;
      });
    },

    listen(name, handler) {
      served.add(name);
      const listener = async (event: IpcMainEvent, ...values: unknown[]) => {
        const from = admitted(name, event);
        if (!from) return;
        try {
          await handler(values as ValuesOf<typeof name>, from);
        } catch (error) {
          // The page has gone on and hears nothing of it.
          logToBugsnag(error);
        }
      };
      ipc.on(name, listener);
      return () => void ipc.off(name, listener);
    },

    handle(name, handler) {
      ipc.handle(name, (event, ...values) => {
        const from = admitted(name, event);
        if (!from) throw new Error(`${name} is not for this page`);
        return handler(values as ValuesOf<typeof name>, from);
      });
      return () => ipc.removeHandler(name);
    },

    logMessages(except) {
      for (const name of served) {
        if (except.includes(name)) continue;
        ipc.on(name, () => logger.log.verbose('[IPC] Main received event from React:', name));
      }
    },
  };
}

/** Sends a message to a page. Nothing happens without one. */
export function pushTo<Name extends NameOf<'push'>>(
  page: Pick<WebContents, 'send'> | null,
  name: Name,
  ...values: ValuesOf<Name>
): void {
  page?.send(name, ...values);
}
