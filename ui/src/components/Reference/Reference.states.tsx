import type { Pub } from '@reflorium/shared';
import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { styled } from '../../styleKit';
import { Reference } from './Reference';
import { createReferenceTexts, ReferenceTextsProvider } from './referenceTexts';

const texts = createReferenceTexts(
  {
    library: {
      Snippets: {
        createSnippets: ({ abstract = '' }, { searchTerms = '' }) =>
          abstract.includes(searchTerms) ? [{ type: 'Abstract', text: `... ${abstract}` }] : [],
      },
    },
  },
  { getPubTypeName: () => 'Article' },
);

const Box = styled.div`
  width: 500px;
`;

const paper: Pub = {
  pubtype: 'RF_ARTICLE',
  title: 'Mating in <i>Drosophila melanogaster</i> at 25 °C, and CO<sub>2</sub>',
  author: 'Bridges Morgan Muller Sturtevant Stern Lewis Benzer Rubin Hartl Nüsslein'
    .split(' ')
    .map((last) => ({ last, first: 'A' })),
  journal: 'Genetics',
  published: { year: '1916' },
  gs_cited_by_count: 0,
  abstract: 'Flies mate in vials of glass.',
};

export default function ReferenceStates() {
  const [starred, setStarred] = useState(0);
  return (
    <ReferenceTextsProvider value={texts}>
      <Sample label="found, shortened">
        <Box>
          <Reference
            reference={paper}
            searchTerms="Drosophila Stern mate"
            maxAuthors={8}
            cutAuthorsPosition="middle"
            showExpandButton
            showSnippets
          />
        </Box>
      </Sample>
      <Sample label="type, star, end cut">
        <Box>
          <Reference
            reference={{ ...paper, starred }}
            maxAuthors={3}
            showType
            onStarClick={() => setStarred(1 - starred)}
          />
        </Box>
      </Sample>
      <Sample label="nothing known">
        <Reference reference={{ pubtype: 'RF_BOOK' }} />
        <Reference reference={{ pubtype: 'RF_BOOK' }} locale="de" />
      </Sample>
    </ReferenceTextsProvider>
  );
}
