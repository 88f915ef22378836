import { Sample } from '../../../gallery/Sample';
import { Scroller } from './Scroller';

const lines = (count: number) =>
  Array.from({ length: count }, (_, index) => <div key={index}>Line {index + 1} of a text that scrolls</div>);

export default function ScrollerStates() {
  return (
    <>
      <Sample label="as high as its content">
        <div id="short" style={{ width: 250 }}>
          <Scroller maxHeight={220}>
            <div style={{ height: 100 }}>{lines(4)}</div>
          </Scroller>
        </div>
        <div id="long" style={{ width: 250 }}>
          <Scroller maxHeight={220}>{lines(60)}</Scroller>
        </div>
      </Sample>
      <Sample label="fills its frame">
        <div id="framed" style={{ width: 250, height: 120 }}>
          <Scroller>
            <div style={{ width: 500 }}>
              {lines(20)}
              <div id="nested" style={{ width: 200 }}>
                <Scroller maxHeight={60}>{lines(20)}</Scroller>
              </div>
            </div>
          </Scroller>
        </div>
      </Sample>
    </>
  );
}
