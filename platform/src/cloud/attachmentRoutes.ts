import { createHash, randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type CloudAnswer, type CloudRoutes, readAll, readJson } from './cloudServer';
import type { StorageDrive } from './storageDrive';

/** An attachment as the service holds it. */
export interface StoredAttachment {
  _id?: string;
  created?: number;
  s3_md5?: string;
  gdrive_id?: string;
  [field: string]: unknown;
}

const refuse = (status: number, msg: string): CloudAnswer => ({ status, body: { error: { status, msg } } });

/** The service's attachments and the bucket with their files, which it lets programs post into. */
export function createAttachmentRoutes(
  folder: string,
  attachments: ReadonlyMap<string, StoredAttachment>,
  drive: StorageDrive,
): CloudRoutes {
  mkdirSync(folder, { recursive: true });
  /** What may be posted, by the permission's signature. */
  const permissions = new Map<string, string>();
  const pathOf = (id: string) => join(folder, encodeURIComponent(id));
  const md5Of = (id: string) =>
    existsSync(pathOf(id))
      ? createHash('md5')
          .update(readFileSync(pathOf(id)))
          .digest('hex')
      : undefined;

  return {
    'GET /api/attachments'({ query }) {
      const limit = Number(query.get('limit') ?? Number.POSITIVE_INFINITY);
      const found = [...attachments.values()].filter(
        ({ s3_md5 }) => query.get('s3Synced') !== 'false' || !s3_md5,
      );
      return { body: found.sort((a, b) => (b.created ?? 0) - (a.created ?? 0)).slice(0, limit) };
    },

    async 'PATCH /api/attachments/:id'(request) {
      const attachment = attachments.get(request.names.id!);
      if (!attachment) return refuse(404, 'No such attachment');
      Object.assign(attachment, (await readJson(request)).updates);
      return { status: 204 };
    },

    'POST /api/attachments/:id/file'({ names: { id = '' }, query, headers }) {
      if (!attachments.has(id)) return refuse(404, 'No such attachment');
      const known = query.get('client_md5')?.split(',') ?? [];
      if (known.includes(md5Of(id) ?? '-')) return { status: 204 };
      const signature = randomBytes(9).toString('base64url');
      permissions.set(signature, id);
      const fields = { key: `attachments/${id}`, policy: 'one file', signature };
      return { body: { upload_data: { url: `http://${headers.host}/bucket`, fields } } };
    },

    async 'POST /bucket'(request) {
      const type = request.headers['content-type'] ?? '';
      const form = await new Response(new Uint8Array(await readAll(request)), {
        headers: { 'Content-Type': type },
      }).formData();
      const id = permissions.get(String(form.get('signature')));
      const file = form.get('file');
      const inOrder = [...form.keys()].join() === 'key,policy,signature,file';
      if (!id || !inOrder || !(file instanceof Blob)) return { status: 403 };
      writeFileSync(pathOf(id), Buffer.from(await file.arrayBuffer()));
      return { status: 204 };
    },

    'GET /api/attachments/:id/file'({ names: { id = '' }, query }) {
      if (!attachments.has(id)) return { status: 404 };
      const md5 = md5Of(id);
      if (!md5) return { status: 412 };
      return query.get('client_md5')?.split(',').includes(md5) ? { status: 304 } : { file: pathOf(id) };
    },

    'POST /api/attachments/:id/forceSync'({ names: { id = '' } }) {
      const attachment = attachments.get(id);
      if (!attachment?.gdrive_id) return refuse(400, 'The file is in no drive');
      writeFileSync(pathOf(id), drive.read(attachment.gdrive_id));
      attachment.s3_md5 = md5Of(id)!;
      return { body: { success: true } };
    },

    'GET /api/attachments/:id/image/:number': ({ names: { id, number }, headers }) =>
      attachments.has(id!)
        ? { body: { url: `http://${headers.host}/images/${id}/${number}.png` } }
        : refuse(404, 'None'),
  };
}
