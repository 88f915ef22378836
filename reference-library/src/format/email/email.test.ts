import { expect, test } from 'vitest';
import { sharedLibrary } from '../..';

const { EMail } = sharedLibrary.format;

const article = {
  pubtype: 'RF_ARTICLE',
  journal: 'Nature',
  volume: '409',
  pages: '860-921',
  published: { year: '2001' },
  author: [{ last: 'Doe' }, { last: 'Roe' }],
};

test('Google Scholar', () => {
  const link = (title: string, address: string) =>
    `<h3><a href="http://s.org/url?x=1&amp;q=${address}&amp;sa=X&amp;scisig=Y">${title}</a></h3>`;
  const names = (text: string) => `<div><font size="-1" color="#006621">${text}</font></div>`;
  const mail = `From: Google Scholar Alerts <scholaralerts-noreply@google.com>\n\n<html><body>
    ${link('[PDF] A title', 'http://a.org/1')}${names('J Doe, K Roe…\u00a0- Nature…, 2001')}
    <font color="#222222">Text</font>
    ${link('A thing', 'http://a.org/2')}${names('J Doe, … - US Patent 1,234,567, 2010')}
    ${names('J Doe - More lines than works')}</body></html>`;
  expect(EMail.syncRead(mail)).toMatchObject([
    {
      pubtype: 'RF_ARTICLE',
      title: 'A title',
      author: [{ last: 'Doe' }, { last: 'Roe' }, { collective: 'others' }],
      journal: 'Nature',
      published: { year: '2001' },
      abstract: 'Text',
      url: ['http://a.org/1'],
      source: { format: 'Abstract Reader' },
    },
    {
      pubtype: 'RF_PATENT',
      patent_number: '1234567',
      published: { year: '2010' },
      author: [{ last: 'Doe' }, { collective: 'others' }],
    },
  ]);
  expect(EMail.doRead(mail)[1]?.patent_number).toBe('US1234567');
});

test('ResearchGate', () => {
  const work = (title: string, ...lines: string[]) =>
    `<table><tr><td><a href="http://a.org/1?pli=1"><span>${title} </span></a>${lines.map((line) => `<p>${line}</p>`).join('')}</td></tr></table>`;
  const mail = `From: ResearchGate <no-reply@researchgate.net>\n\n<table><tr><td>
    ${work('A long title...', 'Jane Doe, Kim Roe', 'Nature 2001; 409: 860-921.')}${work('B', 'Jane Doe', 'Lectures, 2001.')}${work('C')}</td></tr></table>`;
  const records = EMail.syncRead(mail);
  expect(records).toMatchObject([
    { ...article, title: 'A long title...', url: ['http://a.org/1'] },
    { title: 'B', journal: 'Lectures, 2001' },
  ]);
  expect(records[1]).not.toHaveProperty('published');
});

test('PubMed', () => {
  const work = (citation: string) =>
    `<table><tr><td><div><a href="http://a.org/1">A title.</a></div></td></tr><tr><td>Doe J, Roe K.</td></tr><tr><td>${citation}</td></tr></table>`;
  const mail = `From: My NCBI <efback@ncbi.nlm.nih.gov>\n\n${work('Nature. 2001 Feb 15;409(6822):860-921.')}${work('J Things. In press')}`;
  expect(EMail.syncRead(mail)).toMatchObject([
    { ...article, title: 'A title', url: ['http://a.org/1'] },
    { journal: 'J Things' },
  ]);
});

test('BioMed Central', () => {
  const mail = `Subject: BioMed Central Article Alert\n\n<table><tr><td><span class="xcitationtitle">A title</span>
    <span class="smalltext">x</span><span class="smalltext">Doe J, Roe K<br/>Nature 2001; 409: 860-921<br>(5 May)</span>
    <a href="http://a.org/1">Abstract</a></td></tr></table>`;
  expect(EMail.syncRead(mail)).toMatchObject([{ ...article, title: 'A title', url: ['http://a.org/1'] }]);
});

test('Web of Science', () => {
  const cells = [
    'Title: A title',
    'Authors: Doe, J; Roe, K',
    'Source: Nature 2001; 409: 860-921',
    'ISSN: 0028-0836',
    'Abstract: Text',
  ];
  const table = `<table><tr><td><table>${cells.map((cell) => `<tr><td>${cell}</td></tr>`).join('')}</table></td></tr></table>`;
  const mail = `Subject: Web of Science Alert\nFrom: noreply@isiknowledge.com\n\n${table}`;
  expect(EMail.syncRead(mail)).toMatchObject([
    { ...article, title: 'A title', issn: '0028-0836', abstract: 'Text' },
  ]);
  expect(EMail.syncRead(mail.replace('noreply@', 'someone@'))).toEqual([]);
});

test('EasyBib', () => {
  const data = {
    source: 'book',
    pubnonperiodical: { title: 'A+title', year: '2001', publisher: 'Press', city: 'Rome' },
    contributors: [
      { function: 'author', first: 'Jane', middle: 'P', last: 'Doe' },
      { function: 'editor', first: 'Kim', last: 'Roé' },
      { last: 'Nobody' },
    ],
  };
  const link = (text: string) => `<p><a href="http://a.org/form?data=${text}">x</a></p>`;
  const mail = `Subject: Your easybib.com Citation List\n\n${link('%7Bbroken')}<p><a>x</a></p>
    ${link(escape(JSON.stringify(data)))}`;
  expect(EMail.syncRead(mail)).toMatchObject([
    {
      pubtype: 'RF_BOOK',
      title: 'A title',
      published: { year: '2001' },
      publisher: 'Press',
      address: 'Rome',
      author: [{ last: 'Doe' }],
      editor: [{ last: 'Roé' }],
    },
  ]);
  expect([EMail.doRead('From: Jane'), EMail.doRead(undefined)]).toEqual([[], []]);
});
