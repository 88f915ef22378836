import { Sample } from '../../../gallery/Sample';
import { Loader } from './Loader';

export default function LoaderStates() {
  return (
    <>
      <Sample label="endless">
        <Loader />
        <Loader size="medium" />
        <Loader size="small" />
        <Loader size="smallest" />
      </Sample>
      <Sample label="progress 0, 30, 30 + 20, 100">
        <Loader percent={0} />
        <Loader percent={30} />
        <Loader percent={30} percentNotDone={20} notDoneColor="#F0BC33" />
        <Loader percent={100} />
        <Loader size="smallest" percent={60} />
      </Sample>
    </>
  );
}
