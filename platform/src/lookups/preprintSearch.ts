import type { Answer, Routes } from '../service/http';
import { findWorks, type Work, works } from '../service/works';
import { each, element, fullName, xml } from './markup';

const feed = (entries: string, total: number) =>
  xml(`<feed xmlns:opensearch="http://a9.com/-/spec/opensearch/1.1/" xmlns:arxiv="http://arxiv.org/schemas/atom" xmlns="http://www.w3.org/2005/Atom">
  <id>https://arxiv.org/api/0</id>
  <title>arXiv Query</title>
  <opensearch:totalResults>${total}</opensearch:totalResults>
  ${entries}
</feed>`);

const toEntry = (work: Work) => `<entry>
  ${element('id', `http://arxiv.org/abs/${work.arxivid}v2`)}
  ${element('title', work.title)}
  <summary>An abstract.</summary>
  <category term="cs.LG" scheme="http://arxiv.org/schemas/atom"/>
  <published>${work.published.year}-06-12T17:57:34Z</published>
  <arxiv:primary_category term="cs.CL"/>
  ${each(fullName(work), (name) => `<author>${element('name', name)}</author>`)}
</entry>`;

const malformed = (id: string): Answer => ({
  status: 400,
  body: feed(
    `<entry><id>https://arxiv.org/api/errors#incorrect_id_format_for_${encodeURIComponent(id)}</id>
    <title>Error</title>${element('summary', `incorrect id format for ${id}`)}</entry>`,
    1,
  ),
});

export const preprintRoutes: Routes = {
  'GET /preprintSearch/api/query'({ query }) {
    const id = query.get('id_list');
    if (id && !/^(?:\d{4}\.\d{4,5}|[a-z-]+\/\d{7})(?:v\d+)?$/.test(id)) return malformed(id);
    const words = (query.get('search_query') ?? '').replace(/all:/g, '').replaceAll(' AND ', ' ');
    const found = (
      id ? works.filter(({ arxivid }) => arxivid === id.replace(/v\d+$/, '')) : findWorks(words)
    ).filter(({ arxivid }) => arxivid);
    const start = Number(query.get('start') ?? 0);
    const page = found.slice(start, start + Number(query.get('max_results')));
    return { body: feed(each(page, toEntry), found.length) };
  },
};
