import { expect, test } from 'vitest';
import { sharedLibrary } from '../..';

const { PubMedXML } = sharedLibrary.format;

const read = (xml: string, options?: Record<string, unknown>) =>
  PubMedXML.syncRead(`<PubmedArticleSet>${xml}</PubmedArticleSet>`, options);

const article = (inArticle: string, inCitation = '', inData = '') =>
  `<PubmedArticle><MedlineCitation><PMID>7</PMID><Article>${inArticle}</Article>${inCitation}</MedlineCitation>
  <PubmedData>${inData}</PubmedData></PubmedArticle>`;

const whole = article(
  `<Journal><ISSN>1234-5679</ISSN><JournalIssue><Volume>3</Volume><PubDate><Year>2005</Year></PubDate></JournalIssue></Journal>
  <ArticleTitle>Growth of <i>E. coli</i> .</ArticleTitle><ELocationID EIdType="doi" ValidYN="N">10.1/wrong</ELocationID>
  <ELocationID EIdType="doi" ValidYN="Y">10.1/a</ELocationID>
  <Abstract><AbstractText Label="AIMS">Less.</AbstractText><AbstractText>More.</AbstractText></Abstract>
  <AuthorList><Author ValidYN="N"><LastName>Wrong</LastName></Author>
  <Author><LastName>Doe</LastName><ForeName>Jane</ForeName><Identifier Source="ORCID">https://orcid.org/0000-0001</Identifier>
  <AffiliationInfo><Affiliation>Here</Affiliation></AffiliationInfo></Author>
  <Author><CollectiveName>The Group</CollectiveName></Author></AuthorList>
  <PublicationTypeList><PublicationType>Journal Article</PublicationType><PublicationType>Review</PublicationType></PublicationTypeList>
  <ArticleDate><Year>2005</Year><Month>03</Month><Day>14</Day></ArticleDate>`,
  `<MedlineJournalInfo><MedlineTA>J Things</MedlineTA><NlmUniqueID>55</NlmUniqueID><ISSNLinking>2049-3630</ISSNLinking></MedlineJournalInfo>
  <CommentsCorrectionsList><CommentsCorrections RefType="Cites"><PMID>1</PMID></CommentsCorrections>
  <CommentsCorrections RefType="CommentIn"><PMID>2</PMID></CommentsCorrections></CommentsCorrectionsList>
  <OtherID Source="NLM">PMC123 [Available on 01/01/06]</OtherID>`,
  '<ReferenceList><Reference><ArticleIdList><ArticleId IdType="doi">10.1/cited</ArticleId></ArticleIdList></Reference></ReferenceList>',
);

test('an article is read without the works that it cites', () => {
  const [record] = read(whole);
  expect(record).toMatchObject({
    pubtype: 'RF_ARTICLE',
    kind: 'Review',
    title: 'Growth of E. coli',
    journal: 'J Things',
    issn: '1234-5679',
    issn_alt: '2049-3630',
    doi: '10.1/a',
    pmid: '7',
    pmc: 'PMC123',
    published: { year: '2005', month: '3', day: '14' },
    abstract: 'AIMS: Less. More.',
    affiliation: 'Here',
    author: [{ last: 'Doe', orcid: '0000-0001' }, { collective: 'The Group' }],
    xref: [{ type: 'CommentIn', pmid: '2' }],
    source: { format: 'Abstract Reader' },
  });
  expect([record?.author?.length, record?.author?.[0]?.affiliation]).toEqual([2, undefined]);
  expect(record).not.toHaveProperty('refs');
  expect(record).not.toHaveProperty('nlmid');
  const [more] = read(whole, { refs: false, nlmid: 0, affiliation: undefined });
  expect(more).toMatchObject({ refs: [{ pmid: '1' }], nlmid: '55', author: [{ affiliation: 'Here' }, {}] });
  expect(more).not.toHaveProperty('affiliation');
});

test.each([
  ['<Year>2001</Year><Season>Spring</Season>', { year: '2001', season: 'Spring' }],
  ['<Year>2001</Year><Month>Feb</Month><Season>Spring</Season>', { year: '2001', month: '2' }],
  ['<MedlineDate>2004 Nov-Dec</MedlineDate>', { year: '2004', month: '11' }],
])('%s', (date, published) => {
  const issue = `<Journal><JournalIssue><PubDate>${date}</PubDate></JournalIssue></Journal>`;
  const online = '<ArticleDate><Year>2000</Year><Month>01</Month><Day>14</Day></ArticleDate>';
  expect(read(article(issue + online))[0]?.published).toEqual(published);
});

test.each([
  [
    'bioRxiv',
    ['Journal Article', 'Preprint'],
    { pubtype: 'RF_PREPRINT', journalfull: 'bioRxiv: the preprint server for biology' },
  ],
  ['Cell', ['Review', 'Retracted Publication'], { pubtype: 'RF_ARTICLE', kind: 'Research Article' }],
  ['Cell', ['News', 'Comment'], { kind: 'Commentary' }],
])('%s, %s', (journal, types, expected) => {
  const list = types.map((type) => `<PublicationType>${type}</PublicationType>`).join('');
  const info = `<MedlineJournalInfo><MedlineTA>${journal}</MedlineTA></MedlineJournalInfo>`;
  expect(read(article(`<PublicationTypeList>${list}</PublicationTypeList>`, info))[0]).toMatchObject(
    expected,
  );
});

test('a chapter has its own authors, and a book the year in which it came out', () => {
  const person = (name: string) => `<Author><LastName>${name}</LastName></Author>`;
  const book = (inDocument: string) => `<PubmedBookArticle><BookDocument><ArticleIdList>
    <ArticleId IdType="bookaccession">NBK5</ArticleId></ArticleIdList><Book><BookTitle>The Book.</BookTitle><PubDate><Year>2009</Year></PubDate>
    <AuthorList Type="authors">${person('Doe')}</AuthorList></Book>${inDocument}</BookDocument>
    <PubmedBookData><History><PubMedPubDate PubStatus="pubmed"><Year>2011</Year></PubMedPubDate></History></PubmedBookData></PubmedBookArticle>`;
  const chapter = `<ArticleTitle>'One'</ArticleTitle><AuthorList Type="authors">${person('Roe')}</AuthorList>`;
  const records = read(`${book('') + book(chapter)}<PubmedArticle/>`);
  const link = expect.stringMatching(/\/books\/NBK5\/$/);
  expect(records).toMatchObject([
    {
      pubtype: 'RF_BOOK',
      title: 'The Book',
      author: [{ last: 'Doe' }],
      published: { year: '2009' },
      url: [link],
    },
    {
      pubtype: 'RF_BOOK_CHAPTER',
      title: 'One',
      booktitle: 'The Book',
      author: [{ last: 'Roe' }],
      url: [link],
    },
  ]);
  expect(records[0]).not.toHaveProperty('booktitle');
  expect([read(''), PubMedXML.doRead(undefined)]).toEqual([[], []]);
});
