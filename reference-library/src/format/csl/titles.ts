import { emphasisToTags, mathToHtml, stripBracesMarkup } from '@reflorium/shared';

/** A pair of braces with none inside, and braces with a backslash before them, which are meant as such. */
const innermostGroups = /\\[{}]|\{((?:[^{}\\]|\\[^{}])*)\}/g;

/** A title as HTML. What stands in braces keeps its case in every style. */
export function titleToHtml(title: string): string {
  if (!/[{}\\$]/.test(title)) return title;
  const html = mathToHtml(emphasisToTags(title), (text) => text);
  return stripBracesMarkup(
    html.replace(innermostGroups, (group, content?: string) =>
      content === undefined ? group : `<span class="nocase">${content}</span>`,
    ),
  );
}
