import { expect, test } from 'vitest';
import { compareContent } from './compareContent';

test('no version is replaced unless it lies behind the other', () => {
  // What the record says, the drive, this computer, both when they last agreed, the service; whether the record waits.
  const cases: [string, string, string, string, string, boolean, string][] = [
    ['1', '1', '1', '1', '', false, 'none'],
    ['1', '1', '', '', '', false, 'none'],
    ['1', '2', '', '', '', false, 'download'],
    ['1', '2', '1', '1', '', false, 'download'],
    ['2', '1', '2', '1', '', true, 'upload'],
    ['1', '1', '2', '1', '', true, 'upload'],
    ['2', '3', '2', '1', '2', true, 'keepBoth, waits'],
    ['2', '1', '2', '', '2', true, 'download'],
    ['2', '1', '2', '', '', true, 'keepBoth, waits'],
    // Both have come together, and the record does not know it yet.
    ['1', '2', '2', '1', '', true, 'none'],
    // Another computer has version 3 still to upload.
    ['3', '1', '1', '1', '', true, 'none, waits'],
    ['3', '2', '1', '1', '', true, 'download, waits'],
    ['3', '2', '', '', '', true, 'none, waits'],
    // There was a file here; it may only be out of reach.
    ['1', '2', '', '1', '', false, 'none'],
    ['3', '1', '', '1', '', true, 'none, waits'],
    ['3', '1', '2', '1', '', true, 'keepBoth, waits'],
    // Here is an old copy, of which the drive had the next two versions since.
    ['2', '3', '1', '1', '', false, 'download'],
  ];
  for (const [recorded, inDrive, here, agreed, atService, isWaiting, outcome] of cases) {
    const versions = { recorded, inDrive, here, agreed, atService, isWaiting };
    const { action, settles } = compareContent(versions);
    expect({ ...versions, outcome: action + (settles ? '' : ', waits') }).toEqual({ ...versions, outcome });
  }
});
