import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { styled } from '../../styleKit';
import { Button } from '../Button/Button';
import { AdvancedSearch } from './AdvancedSearch';
import type { SearchChip, SearchObject } from './searchObject';

const Box = styled.div`
  display: flex;
  width: 500px;
`;

const filters = [{ id: 'title', name: 'Title' }];
const thesis: SearchChip = {
  type: 'lookup',
  id: 'f1',
  field: 'folder',
  value: 'Thesis',
  icon: 'folder-filled',
};
const doNothing = () => {};

const describe = ({ searchQuery, queryFilters, lookupFilters, fieldFilters }: SearchObject) =>
  [...queryFilters, ...lookupFilters, ...fieldFilters]
    .map(({ field, value }) => `${field}(${value})`)
    .concat(searchQuery)
    .join(' ');

export default function AdvancedSearchStates() {
  const [query, setQuery] = useState('');
  const [chips, setChips] = useState<SearchChip[]>([]);
  const common = {
    charactersToTriggerSearch: 3,
    disableAutoFocus: true,
    onSearchQueryChange: doNothing,
    onSearchResultsClear: doNothing,
    onSearchTermsClear: doNothing,
  };
  return (
    <>
      <Sample label="phrases, Not, chips">
        <Box id="everything">
          <AdvancedSearch
            {...common}
            allowPhraseSearch
            allowNegativeSearch
            displayHint
            updatableChips
            filters={filters}
            chips={chips}
            placeholder="Search"
            onSearchQueryChange={(searchObject) => setQuery(describe(searchObject))}
            onSearchResultsClear={() => setQuery('')}
            onSearchTermsClear={() => setQuery('')}
          />
        </Box>
        <Button onClick={() => setChips([thesis])}>Search the folder</Button>
        <span id="query">{query}</span>
      </Sample>
      <Sample label="loading, disabled">
        <Box>
          <AdvancedSearch {...common} isLoading placeholder="Search" />
        </Box>
        <Box>
          <AdvancedSearch {...common} disabled placeholder="No document" />
        </Box>
      </Sample>
    </>
  );
}
