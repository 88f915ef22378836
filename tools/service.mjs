import { createServer } from 'node:net';
import { join } from 'node:path';
import { startOnlineService } from '../platform/dist/service/service.js';
import { root, servicePort } from './run.mjs';

/**
 * The online service of all programs that were started here. Each keeps a connection to the port beside the service's,
 * which ends with the last of them.
 */
const holders = new Set();
const end = () => holders.size === 0 && process.exit();
const door = createServer((holder) => {
  holders.add(holder);
  holder.on('error', () => {});
  holder.on('close', () => {
    holders.delete(holder);
    setTimeout(end, 1000);
  });
});
// An earlier start runs it already.
door.on('error', () => process.exit());
door.listen(servicePort + 1, '127.0.0.1', async () => {
  await startOnlineService({ port: servicePort, folder: join(root, 'platform/.cache/service') }).catch(() =>
    process.exit(1),
  );
  setTimeout(end, 60_000);
});
