import { Sample } from '../../../gallery/Sample';
import { Text } from './Text';

export default function TextStates() {
  return (['small', 'default', 'large'] as const).map((size) => (
    <Sample key={size} label={size}>
      <Text size={size}>The quick brown fox cites the lazy dog</Text>
      <Text size={size} bold>
        The quick brown fox cites the lazy dog
      </Text>
      <a href="#Text">Reflorium</a>
    </Sample>
  ));
}
