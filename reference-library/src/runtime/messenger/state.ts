import type { ExtensionPort } from '../../browser';
import type { Events, LibraryObject } from '../classSystem';
import type { OutgoingMessage, PortMessage, Reply } from './message';

type Timer = ReturnType<typeof setTimeout>;

/** What a messenger keeps. */
export interface MessengerValues {
  /** Open ports by name. */
  ports: Map<string, ExtensionPort>;
  /** By port name; never set back. */
  portsTimesReconnected: Map<string, number>;
  persistentPorts: Set<string>;
  /** Who waits for which reply, and until when. */
  callbacks: Map<string, Reply>;
  timeouts: Map<string, Timer>;
  /** The echo that a port owes, and when it is given up. */
  receiptExpected: Map<string, string>;
  receiptTimeout: Map<string, Timer>;
  listening: boolean;
  listenForCallbacks: boolean;
  guid?: string;
  destroyed: boolean;
  loadingNotice: { timer?: Timer; shown?: unknown };
  postListener?: (event: MessageEvent) => void;
}

/** A messenger as its parts see it. Each of them is a file of functions beside this one. */
export interface MessengerState extends MessengerValues, LibraryObject, Pick<typeof Events, 'fire' | 'on'> {
  passSelfMessages: boolean;
  logMessages: boolean;
  disabled: boolean;

  getId(): string | undefined;
  sendMessage(message: OutgoingMessage): void;
  onMessage(message: PortMessage, port: ExtensionPort): void;
  _onMessage(message: unknown): void;
}
