import type { WordDocument } from '../docx/WordDocument';
import { KeptText, type WireRecord } from '../wireXml';

/** How many letters of references go into one request, and how many of one citation. */
const dataLength = 200_000;
const pieceLength = 60_000;

/** Another program's data is JSON as it stands in the document, of which each blank counts. */
const asSent = (data: string) => (data.startsWith('{') ? new KeptText(data) : data);

/** A piece of what a citation holds, which is too long for one request. Positions count from 1. */
export function describePiece(
  clusterId: string,
  data: string,
  start: number,
  forConversion: boolean,
): WireRecord {
  // A sign of two units can't be parted.
  const isParted = /[\ud800-\udbff]/.test(data[start + pieceLength - 2] ?? '');
  const next = start + pieceLength - (isParted ? 1 : 0);
  return {
    sendDataPartial: {
      clusterId,
      firstPart: start === 1 ? '1' : '0',
      forConversion: forConversion ? '1' : '0',
      nextPartStartPosition: next > data.length ? '0' : String(next),
      partialData: data.slice(start - 1, next - 1),
    },
  };
}

/** What the citations hold that the program asks for, or as much of it as goes into one request. */
export function describeData(
  document: WordDocument,
  clusterIds: readonly string[],
  forConversion: boolean,
): WireRecord {
  const byId = new Map(document.citations.map((one) => [one.clusterId, one.data]));
  const [firstId = ''] = clusterIds;
  const first = byId.get(firstId) ?? '';
  if (first.length > pieceLength) return describePiece(firstId, first, 1, forConversion);
  let length = 0;
  const rfCluster = clusterIds
    // The program would wait for a citation that is deleted meanwhile.
    .map((clusterId) => ({ clusterId, data: byId.get(clusterId) ?? '' }))
    .filter(({ data }) => {
      length += data.length;
      return data.length <= pieceLength && length <= dataLength;
    })
    .map(({ clusterId, data }) => ({ clusterId, json: asSent(data) }));
  return { sendData: { rfCluster } };
}
