import type { AttachmentRecord } from '@reflorium/shared';

/** The members of an attachment, in order, and what each holds. */
const descriptions: Readonly<Record<Exclude<keyof AttachmentRecord, 'hasUpdates'>, string>> = {
  _id: 'GUID of the attachment (text)',
  owner: "user id of the attachment's owner, copied from the record",
  deleted: 'flag of a deleted attachment that is still listed',
  filename: 'file name with extension',
  mimeType: 'MIME type of the file',
  source_filename:
    'name of the file as it was attached or downloaded; the value "[article_pdf].pdf" marks the article PDF that the system named itself',
  article_pdf: "1 when this attachment is the article's PDF, else 0",
  pub_id: 'GUID of the record the attachment belongs to',
  pub_trashed: '1 when that record is in the trash, else 0',
  filesize: 'size in bytes',
  md5: 'MD5 checksum of the content',
  md5s: 'list of MD5 checksums of the PDF written by the server',
  s3_md5: "MD5 checksum of the file when it was uploaded to the service's storage",
  s3_fingerprint: 'encoded JSON text with which the server compares files',
  description: 'description text',
  gdrive_id: 'id of the Google Drive copy of the file, when there is one',
  gdrive_needs_sync: '1 while the Google Drive copy still needs to be synced',
  gdrive_trashed: 'state of the Google Drive copy: trashed',
  gdrive_deleted: 'state of the Google Drive copy: deleted',
  subfolders: "list of folders in which the file is stored on Google Drive (the record's subfolders)",
  web_url: 'online address of the file',
  download_progress: 'progress of a running download',
  download_status: 'state of a download',
};

export const getFields = (): { name: string; description: string }[] =>
  Object.entries(descriptions).map(([name, description]) => ({ name, description }));
