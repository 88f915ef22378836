/** What its members mean in every type, whatever the type's fields say. */
export const inputNames = {
  id: 'source.mendeley_id',
  day: 'published.day',
  month: 'published.month',
  year: 'published.year',
  folder_uuids: 'folder_uuids',
  starred: 'source.starred',
  tags: 'tags',
};
