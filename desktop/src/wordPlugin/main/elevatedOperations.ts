import { type FileOperation, runFileOperations } from './fileOperations';

/** A process of its own with administrator rights. Its one argument says what to do. */
const operations: FileOperation[] = JSON.parse(Buffer.from(process.argv[2] ?? '', 'base64url').toString());
runFileOperations(operations).catch((error) => {
  console.error(error);
  process.exitCode = 1;
});
