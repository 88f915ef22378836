import { useState } from 'react';
import { Sample } from '../../gallery/Sample';
import { byShade, styled, uiConstants } from '../styleKit';
import { Reorder } from './Reorder';
import { ReorderItem, ReorderRest } from './ReorderItem';
import { moveItem } from './reordering';

const { light, dark } = uiConstants.colors;

const Chip = styled.div`
  padding: 3px 8px;
  border-radius: 4px;
  background: ${byShade(light.blue[100], dark.blue[400])};
  color: ${byShade(light.blue[900], dark.blue[900])};
`;

const Ghost = styled.div`
  box-sizing: border-box;
  height: 100%;
  border: 1px dashed ${byShade(light.gray[500], dark.gray[300])};
  border-radius: 4px;
`;

const Chips = styled(Reorder)`
  display: flex;
  flex-wrap: wrap;
  width: 500px;
  margin: 0 -2.5px;
`;

const ChipItem = styled(ReorderItem)`
  margin: 2.5px;
`;

const Rest = styled(ReorderRest)`
  flex: 1;
`;

const Rows = styled(Reorder)`
  width: 300px;
`;

const Row = styled.div`
  padding: 10px;
  border-radius: 4px;
  background: ${byShade(light.gray[200], dark.gray[500])};
`;

const RowItem = styled(ReorderItem)`
  padding: 5px 0;
`;

const authors = ['Darwin 1859', 'Wallace 1858', 'Huxley and Owen 1863', 'Mendel 1866', 'Haldane 1932'];

export default function ReorderStates() {
  const [chips, setChips] = useState(authors);
  const [rows, setRows] = useState(['All articles', 'All books', 'PubMed', 'Preprints']);
  const [ends, setEnds] = useState<boolean[]>([]);
  return (
    <>
      <Sample label="chips, by half">
        <Chips
          direction="horizontal"
          threshold={0.5}
          inset={2.5}
          onMove={(from, to) => setChips((now) => moveItem(now, from, to))}
          onEnd={(moved) => setEnds((now) => [...now, moved])}
          renderCopy={(id) => <Chip>{id}</Chip>}
        >
          {chips.map((name, index) => (
            <ChipItem key={name} id={name} index={index} ghost={<Ghost />}>
              <Chip>{name}</Chip>
            </ChipItem>
          ))}
          <Rest lastIndex={chips.length - 1} />
        </Chips>
        <span id="ends">{ends.join(' ')}</span>
      </Sample>
      <Sample label="rows, by a quarter">
        <Rows
          direction="vertical"
          threshold={0.25}
          rise={20}
          onMove={(from, to) => setRows((now) => moveItem(now, from, to))}
          renderCopy={(id) => <Row>{id}</Row>}
        >
          {rows.map((name, index) => (
            <RowItem key={name} id={name} index={index}>
              <Row>{name}</Row>
            </RowItem>
          ))}
        </Rows>
      </Sample>
    </>
  );
}
