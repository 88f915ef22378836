import { Sample } from '../../../../gallery/Sample';
import { StatusMessage } from './StatusMessage';

const message =
  'No references found <br /> Use <span>TAB</span> to search for articles and books online<img src=x onerror=alert(1)>';

export default function StatusMessageStates() {
  return (
    <>
      <Sample label="empty">
        <StatusMessage messageType="empty" height={225} message={message} />
      </Sample>
      <Sample label="idle">
        <StatusMessage messageType="idle" height={280} message="Search your library" />
      </Sample>
      <Sample label="error">
        <StatusMessage
          messageType="error"
          height={80}
          message="Error searching <citations> in your document."
        />
      </Sample>
      <Sample label="loading">
        <StatusMessage messageType="loading" height={280} />
      </Sample>
    </>
  );
}
