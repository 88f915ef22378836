import { AbstractReader } from '../reader';
import { screenAbstract } from './abstracts';
import { type Channel, getChannelInfo } from './channel';
import { cleanPub, doRead, hierarchy, mapIn, processText } from './read';
import type { Draft } from './rules';

const each =
  (step: (record: Draft, channel: Channel) => void) => (records: readonly Draft[], channel: Channel) => {
    for (const record of records) step(record, channel);
  };

export const RSS = AbstractReader.extend({
  _cleanPubs: each(cleanPub),
  _getChannelInfo: getChannelInfo,
  _processText: processText,
  _screenAbstract: each(screenAbstract),
  doRead,
  getName: () => 'RSS',
  hierarchy,
  mapIn,
});
