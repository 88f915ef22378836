import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { styled } from '../../styleKit';
import { Button } from '../Button/Button';
import { InfiniteScroller, type RowProps } from './InfiniteScroller';

const sentence = 'Citations keep their place while the list around them grows and shrinks. ';
const items = (count: number) =>
  Array.from({ length: count }, (_, index) => sentence.repeat(1 + ((index * 7) % 5)));

const Item = styled.div<{ $active: boolean }>`
  padding: 8px 12px;
  border-bottom: 1px solid rgba(128, 128, 128, 0.3);
  background: ${({ $active }) => ($active ? 'rgba(89, 152, 218, 0.3)' : 'none')};
`;

const Row = ({ active, index, item }: RowProps<string>) => (
  <Item $active={active} data-row={index}>
    <b>{index}</b> {item}
  </Item>
);

const nothing = () => Promise.resolve();

export default function InfiniteScrollerStates() {
  const [many] = useState(() => items(5000));
  const [loaded, setLoaded] = useState(10);
  const [requests, setRequests] = useState(0);
  const [selected, setSelected] = useState(0);
  const load = () => {
    setRequests((count) => count + 1);
    setTimeout(() => setLoaded((count) => count + 10), 300);
    return Promise.resolve();
  };
  return (
    <>
      <Sample label="5,000 rows">
        <div id="many" style={{ width: 500, height: 300 }}>
          <InfiniteScroller list={many} RowComponent={Row} onLoad={nothing} selectedItem={selected} />
        </div>
        <Button onClick={() => setSelected((selected + 1234) % 5000)}>Select another row</Button>
      </Sample>
      <Sample label="loads more">
        <div id="loading" style={{ width: 500 }}>
          <InfiniteScroller
            list={many.slice(0, loaded)}
            hasMore={loaded < 50}
            maxHeight={250}
            RowComponent={Row}
            onLoad={load}
          />
        </div>
        <span id="requests">
          {requests} requests, {loaded} rows
        </span>
      </Sample>
      <Sample label="two short rows">
        <div id="two" style={{ width: 500 }}>
          <InfiniteScroller list={['one', 'two']} maxHeight={400} RowComponent={Row} onLoad={nothing} />
        </div>
      </Sample>
      <Sample label="nothing, error, content">
        <div style={{ width: 250 }}>
          <InfiniteScroller list={[]} hasMore maxHeight={200} RowComponent={Row} onLoad={nothing} />
        </div>
        <div style={{ width: 250 }}>
          <InfiniteScroller list={many} error="Could not search" RowComponent={Row} onLoad={nothing} />
        </div>
        <div style={{ width: 250 }}>
          <InfiniteScroller
            list={many}
            error="Could not search"
            CustomMessageComponent={<i>Sign in first</i>}
            RowComponent={Row}
            onLoad={nothing}
          />
        </div>
      </Sample>
    </>
  );
}
