import { recordedDesk } from '@reflorium/platform';
import { app } from 'electron';
import { expect, test, vi } from 'vitest';
import { makeProgramFolder } from '../../test/recordedProgram';

vi.spyOn(app, 'getAppPath').mockReturnValue(makeProgramFolder());

test('a second start that comes too early is answered when the program is up', async () => {
  const { ready } = await import('./main');
  app.emit('second-instance');
  await ready;
  await expect.poll(() => recordedDesk.frames[0]?.visible).toBe(true);
});
