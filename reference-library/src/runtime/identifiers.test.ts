import { expect, test } from 'vitest';
import * as ids from './identifiers';

test('ISBNs are recognised by their check digit, in both ranges, without printed music', () => {
  expect(ids.isISBN10('0-8044-2957-x')).toBe(true);
  expect(ids.isISBN10('0-8044-2957-1')).toBe(false);
  expect(ids.isISBN13('978-0-306-40615-7')).toBe(true);
  expect(ids.isISBN13('979-10-90636-07-1')).toBe(true);
  expect(ids.isISBN13('979-0-2600-0043-8')).toBe(false);
  expect(ids.isISBN13(9780306406157)).toBe(false);
});

test('ISBNs of a text', () => {
  const text = 'ISBN 0-306-40615-2 (print), 9780306406157, 123';
  expect(ids.extractISBNs(text)).toEqual(['0-306-40615-2', '9780306406157']);
  expect(ids.extractISBNs(text, { convert: true, unique: true })).toEqual(['9780306406157']);
  expect(ids.extractISBNs(5)).toEqual([]);
  expect(ids.isbn10To13('0-306-40615-2')).toBe('');
});

test('bare identifiers get the prefix of their search', () => {
  const cases: Record<string, string> = {
    '“10.1000/xyz(1)”': 'doi:10.1000/xyz(1',
    '12345678': 'pmid:12345678',
    '123456789': '123456789',
    '1234567890': 'isbn:1234567890',
    'see PMC123': 'pmc:see PMC123',
    '2101.00001': 'arxivid:2101.00001',
    'PMID:1': 'PMID:1',
    The: '',
    'soil carbon.': 'soil carbon',
  };
  for (const [query, normal] of Object.entries(cases)) expect(ids.normalizeIdsForSearch(query)).toBe(normal);
});

test('languages by code, region and name', () => {
  const cases: [unknown, string][] = [
    [' English ', 'en'],
    ['eng', 'en'],
    ['en-US', 'en'],
    ['ger', 'de'],
    ['deu', 'de'],
    ['Français', 'fr'],
    ['ndebele, south', 'nr'],
    ['constructor', ''],
    ['pt_BR', ''],
    ['ia', ''],
    [5, ''],
  ];
  for (const [value, code] of cases) expect(ids.normalizeLanguage(value)).toBe(code);
});

test('letters fold to their plain form and back to all their forms', () => {
  expect(ids.replaceDiacritics('Dvořák Ærøskøbing ſtraße Œ 9')).toBe('Dvorak AEroskobing strase Œ 9');
  for (const [letter, plain] of ids.diacriticsMap()) expect(ids.replaceDiacritics(letter)).toBe(plain);
  const pattern = new RegExp(`^${ids.addAllDiacritics('Muller')}$`);
  expect(pattern.test('Müller')).toBe(true);
  expect(pattern.test('Möller')).toBe(false);
});
