import type { UploadProgress } from './abstractGoogleClient';

const shortestPause = 50;

/** Tells the percentages of an upload, not more often than people can read them. One that begins late tells none. */
export function followUpload(show: (percentage: number) => void): (event: UploadProgress) => void {
  let last = Number.NEGATIVE_INFINITY;
  let hasShown = false;
  return ({ lengthComputable, loaded, total }) => {
    const now = Date.now();
    if (!lengthComputable || now - last < shortestPause) return;
    last = now;
    const percentage = Math.round((loaded / total) * 100);
    if (!hasShown && percentage > 50) return;
    hasShown = true;
    show(percentage);
  };
}

export function describeUpload(number: number, total: number, percentage: number): string {
  if (total === 1) return `Uploading file to Google Drive${percentage ? ` (${percentage}%)` : ''}`;
  const share = percentage ? `, ${percentage}%` : '';
  return `Uploading files to Google Drive<br/>(${number} of ${total}${share})`;
}
