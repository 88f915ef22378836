import { Sample } from '../../../gallery/Sample';
import { styled } from '../../styleKit';
import { MiddleEllipsis } from './MiddleEllipsis';

const path = '/Users/ada/Documents/Thesis/Chapters/The structure of citations, final version.docx';

const Padded = styled(MiddleEllipsis)`
  padding: 0 10px;
`;

export default function MiddleEllipsisStates() {
  return (
    <>
      {[600, 300, 120].map((width) => (
        <Sample key={width} label={`${width} pixels`}>
          <div style={{ width }}>
            <MiddleEllipsis text={path} />
          </div>
        </Sample>
      ))}
      <Sample label="more padding than room">
        <div style={{ width: 8 }}>
          <Padded text={path} />
        </div>
      </Sample>
    </>
  );
}
