import { Sample } from '../../../gallery/Sample';
import { MiddleEllipsis } from './MiddleEllipsis';

const path = '/Users/ada/Documents/Thesis/Chapters/The structure of citations, final version.docx';

export default function MiddleEllipsisStates() {
  return [600, 300, 120, 8].map((width) => (
    <Sample key={width} label={`${width} pixels`}>
      <div style={{ width }}>
        <MiddleEllipsis text={path} />
      </div>
    </Sample>
  ));
}
