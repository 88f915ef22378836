import type { AttachmentRecord } from '@reflorium/shared';

export const isDeleted = ({ deleted }: AttachmentRecord): boolean =>
  [1, '1', true].includes(deleted as number);

export const isBeingDownloaded = ({ download_status }: AttachmentRecord): boolean =>
  download_status === 'running';
