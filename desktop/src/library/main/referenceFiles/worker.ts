import { answerQuestions } from '../../../thread/main/answerQuestions';
import { createReferenceFileAnswers } from './questions';

/** The worker thread that reads reference files. */
answerQuestions(createReferenceFileAnswers());
