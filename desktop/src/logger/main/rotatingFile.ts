import { closeSync, fstatSync, mkdirSync, openSync, renameSync, rmSync, writeSync } from 'node:fs';
import { dirname } from 'node:path';

export interface RotatingFileOptions {
  /** The path of the current file for 0, of older ones for 1 (the newest) and up. */
  path: (number: number) => string;
  maxBytes: number;
  /** All files together. */
  maxFiles: number;
}

/**
 * A file that grows by whole texts, and becomes an old one when it would grow too large. Each text is written at once:
 * what was logged last before an end is what matters most. Failures are swallowed, since there is no place to tell them.
 */
export class RotatingFile {
  private file: number | undefined;
  private size = 0;

  constructor(private readonly options: RotatingFileOptions) {}

  append(text: string): void {
    const bytes = Buffer.from(text);
    try {
      this.open();
      if (this.size > 0 && this.size + bytes.length > this.options.maxBytes) this.rotate();
      writeSync(this.file!, bytes);
      this.size += bytes.length;
    } catch {
      this.close();
    }
  }

  close(): void {
    if (this.file === undefined) return;
    closeSync(this.file);
    this.file = undefined;
  }

  private open(): void {
    if (this.file !== undefined) return;
    const path = this.options.path(0);
    mkdirSync(dirname(path), { recursive: true });
    this.file = openSync(path, 'a');
    this.size = fstatSync(this.file).size;
  }

  private rotate(): void {
    const { path, maxFiles } = this.options;
    this.close();
    try {
      rmSync(path(maxFiles - 1), { force: true });
      for (let number = maxFiles - 2; number >= 0; number--) moveIfPresent(path(number), path(number + 1));
      this.open();
    } catch {
      // A file that another program holds can't be moved. Go on in the current one, and try again a whole file later.
      this.open();
      this.size = 0;
    }
  }
}

function moveIfPresent(from: string, to: string): void {
  try {
    renameSync(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
}
