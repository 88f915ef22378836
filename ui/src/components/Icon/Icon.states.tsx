import { Sample } from '../../../gallery/Sample';
import { Icon, iconNames } from './Icon';

export default function IconStates() {
  return (
    <>
      {[16, 24].map((size) => (
        <Sample key={size} label={`${size} pixels`}>
          {iconNames.map((name) => (
            <span key={name} data-tip={name}>
              <Icon name={name} size={size} />
            </span>
          ))}
        </Sample>
      ))}
      <Sample label="with a colour">
        <Icon name="check-filled" size={24} color="#35A263" />
        <Icon name="google" size={24} color="#35A263" />
        <Icon name="reflorium-mark" width={50} height={60} color="#3B84D2" />
        <Icon name="reflorium-mark-dark" width={50} height={60} color="#3B84D2" />
      </Sample>
    </>
  );
}
