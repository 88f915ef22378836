import type { DialogState, SearchChannel } from './dialogState';

export const activeChannelSelector = ({ channels, activeChannel }: DialogState): SearchChannel | undefined =>
  channels[activeChannel];

export const channelListOpenSelector = ({ view, channelListOpen }: DialogState) =>
  view !== 'compact' || channelListOpen;

export const submitDialogSelector = ({ citations, isUpdatingCitation }: DialogState) =>
  citations.length > 0 || Boolean(isUpdatingCitation);
