import { createContext, useContext } from 'react';

/** Through it a host asks floating boxes to place themselves anew, with the event "recalculateScrollPosition". */
export interface EventEmitter {
  on(event: string, handler: () => void): void;
  off(event: string, handler: () => void): void;
}

export const eventEmitterContext = createContext<EventEmitter | undefined>(undefined);
export const EventEmitterProvider = eventEmitterContext.Provider;
export const useEventEmitter = () => useContext(eventEmitterContext);
